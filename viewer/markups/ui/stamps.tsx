/*
 * Lets the user pick, edit, delete and make stamp templates. The list loads the templates when the
 * store marks them as out of date, filters them by category and search text, and makes a clicked
 * one the active tool. The editor shows the stamp in the making: its name, category and size live
 * in the stamp state as typed text, while its parts are the draft markups drawn on the page.
 * Beginning, saving and deleting go through actions that get the whole store, and simple edits are
 * dispatched directly.
 */
import { CaretDownIcon, CaretRightIcon, PencilSimpleIcon } from "@phosphor-icons/react";
import { useEffect, useMemo, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { typedNumber, writeDigits } from "#base/number";
import { standardPage, worldToDevice } from "#viewer/services";
import { selectPageList } from "#viewer/store";
import { Button, Checkbox, Field, IconButton, TextInput, useSelector, useViewerStore } from "#viewer/ui";
import { boxAround, mapPoints, sizeOf } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { activateTool, drawing } from "../state/drawing.ts";
import { markups, selectDraftMarkups } from "../state/markups.ts";
import * as actions from "../state/stamps.ts";
import { stamps } from "../state/stamps.ts";
import { outlineOf } from "../tools/registry.ts";
import { MarkupIcon, useMarkupName } from "./labels.tsx";
import { MarkupRenderer } from "./markup-renderer.tsx";
import { DeleteButton, LoadFailure, Section } from "./pane-parts.tsx";

/** The stamp templates. A click on one makes it the tool. */
export function StampList({ search }: { search: string }) {
  const store = useViewerStore();
  const { intl, dispatch } = store;
  const { byId, filters, stampListDirty } = useSelector(stamps.select);
  // Without a page there is nothing to place or draw a stamp on, so those buttons are disabled.
  // Deleting a template remains possible.
  const hasPages = useSelector((state) => selectPageList(state).length > 0);
  const activeId = useSelector((state) => drawing.select(state).toolData?.stamp?.id);
  // Set when loading fails, and undefined otherwise.
  const [problem, setProblem] = useState<string>();
  useEffect(() => {
    // A failure sets `problem`, which keeps this effect from loading again in a loop. The retry
    // button clears it, and since it is a dependency the effect then runs once more.
    if (stampListDirty && !problem) void actions.loadStamps(store).then(setProblem);
  }, [store, stampListDirty, problem]);

  const all = Object.values(byId);
  // Stamps without a category are gathered under the empty string, which sorts first and gets a
  // label of its own. With a single category there is nothing to filter, so no checkboxes are
  // shown.
  const categories = [...new Set(all.map(({ stampCategoryName = "" }) => stampCategoryName))].sort();
  const shown = all.filter(
    ({ stampName = "", stampCategoryName = "" }) =>
      filters[stampCategoryName]?.checked && stampName.toLowerCase().includes(search.toLowerCase()),
  );
  return (
    <Section title={intl.formatMessage("stamps.title")}>
      {categories.length > 1 && (
        <div className="qv-ny-markup-row qv-ny-markup-flags">
          {categories.map((category) => (
            <Checkbox
              key={category}
              label={category || intl.formatMessage("stamps.noCategory")}
              checked={filters[category]?.checked ?? true}
              onChange={(checked) =>
                dispatch(
                  actions.setFilters({
                    filters: { ...filters, [category]: { checked, indeterminate: false } },
                  }),
                )
              }
            />
          ))}
        </div>
      )}
      {problem && <LoadFailure message="stamps.loadFailed" onRetry={() => setProblem(undefined)} />}
      {shown.length === 0 && !problem && (
        <p className="qv-ny-markup-hint">
          {intl.formatMessage(stampListDirty ? "stamps.loading" : "stamps.empty")}
        </p>
      )}
      {shown.map((stamp) => (
        <div key={stamp.id} className="qv-ny-markup-entry">
          <button
            type="button"
            className="qv-ny-markup-tile"
            aria-pressed={stamp.id === activeId}
            disabled={!hasPages}
            onClick={() => dispatch(activateTool({ toolData: { tool: "stamp", stamp } }))}
          >
            <StampPreview stamp={stamp} />
            <span>{stamp.stampName}</span>
          </button>
          <IconButton
            icon={<PencilSimpleIcon />}
            tooltip={intl.formatMessage("stamps.edit")}
            disabled={!hasPages}
            onClick={() => actions.beginStamp(store, stamp)}
          />
          <DeleteButton
            id={stamp.id}
            label={intl.formatMessage("stamps.delete")}
            question={intl.formatMessage("stamps.deleteQuestion", { name: stamp.stampName ?? "" })}
            onDelete={() => actions.deleteStamp(store, stamp)}
          />
        </div>
      ))}
      <Button primary={false} disabled={!hasPages} onClick={() => actions.beginStamp(store)}>
        {intl.formatMessage("stamps.new")}
      </Button>
    </Section>
  );
}

function StampPreview({ stamp }: { stamp: Markup }) {
  const rasters = useSelector((state) => markups.select(state).rasters);
  // A stamp that carries no extents is drawn as if on a standard page.
  const world = stamp.stampExtents ?? standardPage;
  // Keeps the same matrix object for as long as the extents are the same object, so the renderer
  // is not handed a new one each time.
  const matrix = useMemo(() => worldToDevice(world, 1, 0), [world]);
  // The box is measured after mapping, since the view box is in the same coordinates as the drawn
  // markup. It crops the preview to the stamp, wherever on its page that lies.
  const box = boxAround(mapPoints(matrix, outlineOf(stamp)));
  const { width, height } = sizeOf(box);
  // Leaves room for strokes that reach past the outline. It is added on every side, so a box of
  // 100 by 40 gets a view of 112 by 52.
  const margin = 6;
  return (
    <svg
      viewBox={[box.ll.x - margin, box.ll.y - margin, width + 2 * margin, height + 2 * margin].join(" ")}
      aria-hidden
    >
      <MarkupRenderer markup={stamp} world={world} worldToDeviceMatrix={matrix} rasters={rasters} />
    </svg>
  );
}

/** The stamp in the making. What the user draws on the page meanwhile belongs to it. */
export function StampEditor() {
  const store = useViewerStore();
  const { intl, dispatch } = store;
  const editing = useSelector(stamps.select);
  // The parts are ordinary drafts in the markup state, so drawing on the page adds rows here
  // without any action from the editor.
  const parts = useSelector(selectDraftMarkups);
  const isSaving = useSelector((state) => markups.select(state).isSaving);
  // Compared by its fields, so an equal width and height cause no new render even if they come in
  // a new object.
  const drawn = useSelector(useShallow(actions.selectDrawnSize));
  // Each entry holds a property name, the action that stores its text and, for the two sides, the
  // size as drawn. That size is shown as the placeholder, in inches with two decimals, while the
  // field is empty.
  const fields = [
    ["stampName", (stampName: string) => actions.setStampName({ stampName })],
    ["stampCategoryName", (stampCategoryName: string) => actions.setStampCategoryName({ stampCategoryName })],
    ["stampWidth", (stampWidth: string) => actions.setStampWidth({ stampWidth }), drawn.width],
    ["stampHeight", (stampHeight: string) => actions.setStampHeight({ stampHeight }), drawn.height],
  ] as const;
  // An empty side is valid, as a size does not have to be typed. Otherwise it must be above 0 and
  // below 100 inches: "99.5" passes, "0" and "100" do not. Text that yields no number counts as 0
  // and fails as well.
  const hasValidSize = [editing.stampWidth, editing.stampHeight].every(
    (side) => !side || isSideLength(typedNumber(side)),
  );
  // Saving needs at least one part, a name that is not blank, valid sides and no save already
  // under way. Cancelling just switches the editing state off, upon which the pane shows the list
  // again.
  return (
    <Section title={intl.formatMessage(editing.isEditStamp ? "stamps.edit" : "stamps.new")}>
      <p className="qv-ny-markup-hint">{intl.formatMessage("hint.stampEditor")}</p>
      <div className="qv-ny-markup-fields">
        {fields.map(([name, action, inches]) => (
          <Field key={name} label={intl.formatMessage(`property.${name}`)}>
            <TextInput
              value={editing[name]}
              placeholder={inches === undefined ? undefined : writeDigits(inches.toFixed(2), { decimals: 2 })}
              onChange={({ target }) => dispatch(action(target.value))}
            />
          </Field>
        ))}
      </div>
      {parts.map((part) => (
        <PartRow key={part.id} part={part} />
      ))}
      <div className="qv-ny-markup-row qv-ny-markup-actions">
        <Button
          disabled={isSaving || parts.length === 0 || !editing.stampName.trim() || !hasValidSize}
          onClick={() => actions.saveStamp(store)}
        >
          {intl.formatMessage("stamps.save")}
        </Button>
        <Button
          primary={false}
          onClick={() => dispatch(actions.setAddingEditingActive({ addingEditingActive: false }))}
        >
          {intl.formatMessage("markups.cancel")}
        </Button>
      </div>
    </Section>
  );
}

/** In inches. */
const isSideLength = (length = 0): boolean => length > 0 && length < 100;

/**
 * One part of the stamp in the making. A part that holds markups of its own also gets a button
 * that shows their names.
 */
function PartRow({ part }: { part: Markup }) {
  const { intl, dispatch } = useViewerStore();
  const nameOf = useMarkupName();
  // Both are looked up by the part's id and live in the store, so they outlast the row itself.
  const { expanded, selected } = useSelector((state) => stamps.select(state).stampMarkupList);
  const { id } = part;
  // A click passes the command key on as `ctrlKey`, so it works on a Mac as the control key does
  // elsewhere.
  return (
    <div>
      <div className="qv-ny-markup-entry">
        <button
          type="button"
          className="qv-ny-markup-tile"
          aria-pressed={Boolean(selected[id])}
          onClick={({ ctrlKey, metaKey }) =>
            dispatch(actions.toggleSelected({ id, event: { ctrlKey: ctrlKey || metaKey } }))
          }
        >
          <MarkupIcon markup={part} />
          <span>{nameOf(part)}</span>
        </button>
        {part.markups && (
          <IconButton
            icon={expanded[id] ? <CaretDownIcon /> : <CaretRightIcon />}
            tooltip={intl.formatMessage("stamps.showParts")}
            emphasis={Boolean(expanded[id])}
            onClick={() => dispatch(actions.toggleExpanded({ id }))}
          />
        )}
      </div>
      {expanded[id] && <p className="qv-ny-markup-hint">{part.markups?.map(nameOf).join(", ")}</p>}
    </div>
  );
}
