/*
 * Builds the markup panes that a layout can show, and a host for the shortcuts and modals that
 * belong to no single pane. Each pane puts its content into the same frame, between the select and
 * save buttons and the inspector, and hands its layout key to the palettes. Nearly everything
 * shown is read from the store and every change is dispatched to it, so the panes keep no state of
 * their own. The shortcut handlers read the store when a key is pressed, not when the host
 * renders.
 */
import type { ReactNode } from "react";
import { type Action, closeModalVisible, modals, setPointerMode } from "#viewer/store";
import {
  Button,
  type LayoutComponentProps,
  ShadowModal,
  TextInput,
  useSelector,
  useViewerShortcuts,
  useViewerStore,
} from "#viewer/ui";
import { activateSelection, drawing, endDrawing, releaseDrawing } from "../state/drawing.ts";
import { selectDeletedElsewhere, takeStored } from "../state/markups.ts";
import { restoreModal, saveMarkups, startSave } from "../state/saving.ts";
import { clearSelection, deleteSelected, selection } from "../state/selection.ts";
import {
  isStampEditingActive,
  setSearchValueStamp,
  setSearchValueStampRaster,
  stamps,
} from "../state/stamps.ts";
import { Inspector } from "./inspector.tsx";
import { Palettes, palette, SaveButton, ToolButton } from "./palettes.tsx";
import { Pane } from "./pane-parts.tsx";
import { RasterList } from "./rasters.tsx";
import { StampEditor, StampList } from "./stamps.tsx";
import { TakeoffList, TakeoffModal } from "./takeoffs.tsx";

// What a pane offers when the layout has no entry for it.
const shapes = palette(
  "shapes",
  "rectangle ellipse line polyline polygon arc sketch closedSketch cloudRectangle cloudPolygon crossout scratchout",
);
const annotations = palette(
  "annotations",
  "text changemark highlight textHighlight textUnderline textStrike",
);
const redactions = palette("redactions", "redaction redactionArea peekRectangle");
const takeoffs = palette(
  "takeoff",
  "takeoffLine takeoffPolyline takeoffRectangle takeoffPolygon takeoffEllipse takeoffCount",
);
/**
 * Offered while a stamp is edited, for drawing its parts. It shares the group name "annotations"
 * with the palette above but holds other tools.
 */
const stampParts = palette("annotations", "text rectangle ellipse line polygon sketch highlight");

export const SelectButton = () => <ToolButton tool="selection" />;

/** Every pane can select and save, whatever the toolbar has. */
function ToolPane({ id, children }: { id: string; children: ReactNode }) {
  return (
    <Pane id={id}>
      <div className="qv-ny-markup-bar">
        <SelectButton />
        <SaveButton />
      </div>
      {children}
      <Inspector />
    </Pane>
  );
}

export const MarkupPane = ({ id, layoutKey }: LayoutComponentProps) => (
  <ToolPane id={id}>
    <Palettes layoutKey={layoutKey} fallback={[annotations, shapes, redactions]} />
  </ToolPane>
);

export const TakeoffPane = ({ id, layoutKey }: LayoutComponentProps) => (
  <ToolPane id={id}>
    <Palettes layoutKey={layoutKey} fallback={[takeoffs]} />
    <TakeoffList />
  </ToolPane>
);

/**
 * No fallback tools are given here. The empty search lets all recent images through, since every
 * string includes the empty one.
 */
export const RasterPane = ({ id, layoutKey }: LayoutComponentProps) => (
  <ToolPane id={id}>
    <Palettes layoutKey={layoutKey} />
    <RasterList search="" />
  </ToolPane>
);

/** Its palettes are the tools for making a stamp. */
export function StampPane({ id, layoutKey, component }: LayoutComponentProps) {
  const { intl, dispatch } = useViewerStore();
  // One component serves two kinds of pane. The name from the layout decides whether images are
  // listed and which of the two search texts applies.
  const hasRasters = component === "StampRasterPane";
  // The editor takes the place of the search field. The image list then gets an empty search, or
  // it would stay filtered by a text that the user can no longer see.
  const isEditing = useSelector(isStampEditingActive);
  const search = useSelector(
    (state) => stamps.select(state)[hasRasters ? "searchValueStampRaster" : "searchValueStamp"],
  );
  const setSearch = (value: string) =>
    hasRasters
      ? setSearchValueStampRaster({ searchValueStampRaster: value })
      : setSearchValueStamp({ searchValueStamp: value });
  const label = intl.formatMessage("stamps.search");
  return (
    <ToolPane id={id}>
      {isEditing ? (
        <>
          <StampEditor />
          <Palettes layoutKey={layoutKey} fallback={[stampParts]} />
        </>
      ) : (
        <>
          <div className="qv-ny-markup-section">
            <TextInput
              ariaLabel={label}
              placeholder={label}
              value={search}
              onChange={({ target }) => dispatch(setSearch(target.value))}
            />
          </div>
          <StampList search={search} />
        </>
      )}
      {hasRasters && <RasterList search={isEditing ? "" : search} />}
    </ToolPane>
  );
}

/** Asks about markups that somebody else has deleted while they were changed here. */
function RestoreModal() {
  const { intl, dispatch, getState } = useViewerStore();
  const isOpen = useSelector((state) => modals.select(state)[restoreModal]);
  // Selecting the count and not the list gives a plain number, which compares by value, so store
  // changes that leave it the same cause no new render.
  const count = useSelector((state) => selectDeletedElsewhere(state).length);
  // The modal can still be marked open when no such markup is left, and then there is nothing to
  // ask.
  if (!isOpen || count === 0) return null;
  // The question is closed before the answer is dispatched, so that a modal opened by the answer
  // is not closed along with it.
  function answer(action: Action) {
    dispatch(closeModalVisible());
    dispatch(action);
  }
  return (
    <ShadowModal
      title={intl.formatMessage("restore.title")}
      actions={
        <>
          <Button
            primary={false}
            onClick={() => answer(takeStored({ markups: selectDeletedElsewhere(getState()) }))}
          >
            {intl.formatMessage("restore.delete")}
          </Button>
          <Button onClick={() => answer(startSave({ restores: true }))}>
            {intl.formatMessage("restore.restore")}
          </Button>
        </>
      }
    >
      <p>{intl.formatMessage("restore.question", { count })}</p>
    </ShadowModal>
  );
}

/** The keyboard shortcuts and the modals. A handler that gives false leaves the key to others. */
export function Host() {
  const { dispatch, getState } = useViewerStore();
  // Reads the state at the time of the call, so a handler sees the current selection.
  const hasSelection = () => selection.select(getState()).ids.length > 0;
  useViewerShortcuts({
    save: () => dispatch(saveMarkups()),
    // With nothing selected this gives false, and the key is left to others.
    deleteSelection: () => hasSelection() && dispatch(deleteSelected()),
    activate() {
      const { pid = "", index = 0, points } = drawing.select(getState()).draftMarkup ?? {};
      // Ends the draft at its last point but one: for points A, B and C it passes B. With no
      // draft, or fewer than two points, `at(-2)` is undefined and the key is left to others.
      const point = points?.at(-2);
      return point ? dispatch(releaseDrawing({ pid, pageIndex: index, point, forceEnd: true })) : false;
    },
    // Each press steps back once: from the draft, the selection, the drawing tool, the selection tool.
    cancel() {
      const { draftMarkup, toolData } = drawing.select(getState());
      if (draftMarkup) return dispatch(endDrawing());
      if (hasSelection()) return dispatch(clearSelection());
      // Without a draft, a selection or a tool there is nothing to step back from.
      if (!toolData) return false;
      return dispatch(
        toolData.tool === "selection" ? setPointerMode({ mode: "select" }) : activateSelection(),
      );
    },
  });
  return (
    <>
      <TakeoffModal />
      <RestoreModal />
    </>
  );
}
