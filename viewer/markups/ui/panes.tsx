import type { ReactNode } from "react";
import { setPointerMode } from "#viewer/store";
import {
  type LayoutComponentProps,
  TextInput,
  useSelector,
  useViewerShortcuts,
  useViewerStore,
} from "#viewer/ui";
import { activateSelection, drawing, endDrawing, releaseDrawing } from "../state/drawing.ts";
import { saveMarkups } from "../state/saving.ts";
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

export const RasterPane = ({ id, layoutKey }: LayoutComponentProps) => (
  <ToolPane id={id}>
    <Palettes layoutKey={layoutKey} />
    <RasterList search="" />
  </ToolPane>
);

/** Its palettes are the tools for making a stamp. */
export function StampPane({ id, layoutKey, component }: LayoutComponentProps) {
  const { intl, dispatch } = useViewerStore();
  const hasRasters = component === "StampRasterPane";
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

/** The keyboard shortcuts and the modals. A handler that gives false leaves the key to others. */
export function Host() {
  const { dispatch, getState } = useViewerStore();
  const hasSelection = () => selection.select(getState()).ids.length > 0;
  useViewerShortcuts({
    save: () => dispatch(saveMarkups()),
    deleteSelection: () => hasSelection() && dispatch(deleteSelected()),
    activate() {
      const { pid = "", index = 0, points } = drawing.select(getState()).draftMarkup ?? {};
      const point = points?.at(-2);
      return point ? dispatch(releaseDrawing({ pid, pageIndex: index, point, forceEnd: true })) : false;
    },
    // Each press steps back once: from the draft, the selection, the drawing tool, the selection tool.
    cancel() {
      const { draftMarkup, toolData } = drawing.select(getState());
      if (draftMarkup) return dispatch(endDrawing());
      if (hasSelection()) return dispatch(clearSelection());
      if (!toolData) return false;
      return dispatch(
        toolData.tool === "selection" ? setPointerMode({ mode: "select" }) : activateSelection(),
      );
    },
  });
  return <TakeoffModal />;
}
