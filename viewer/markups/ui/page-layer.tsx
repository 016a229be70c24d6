/*
 * Draws a page's markups in stacked layers and takes the pointer events over them. Stored markups
 * are first overlaid with the preview of a running drag, then split into those that zoom with the
 * page and those that are drawn anew for each scale. The draft, the selection frame, the selection
 * box, the text editor and the popover lie on top. Drawing and selection state is shared by all
 * pages, so each layer takes only the part that belongs to its own page. Much of the code keeps
 * object identities stable, since the memoised renderers depend on them.
 */
import { type PointerEvent, useEffect, useMemo, useRef, useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { pageKey, rotatedSize, worldToDevice } from "#viewer/services";
import { app, ui } from "#viewer/store";
import { type PageLayerProps, useDispatch, useSelector } from "#viewer/ui";
import { cornersOf, mapPoints } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { pathData } from "../render/svg-node.ts";
import { drawing } from "../state/drawing.ts";
import { markups, selectPageMarkups } from "../state/markups.ts";
import { clearSelection, selection } from "../state/selection.ts";
import { toolOf } from "../tools/registry.ts";
import { markupOfTarget } from "../tools/selection-tool.ts";
import { Byline, useMarkupName } from "./labels.tsx";
import { MarkupRenderer } from "./markup-renderer.tsx";
import { usePagePointer } from "./page-pointer.ts";
import { SelectionFrame } from "./selection-frame.tsx";
import { TextEditor } from "./text-editor.tsx";

/** The markups of one page, with the selection and what is being drawn. */
export function PageLayer(page: PageLayerProps) {
  const { pid, index, world, rotation, scale, backgroundColor, worldToDeviceMatrix } = page;
  const dispatch = useDispatch();
  const layer = useRef<HTMLDivElement>(null);
  // The selection box is in page units. It is drawn in the SVG without the zoom transform, so its
  // corners go through worldToDeviceMatrix first.
  const { band, handlers } = usePagePointer(page);
  // The shallow comparison keeps the previous array while its markups are the same records.
  // Without it, a selector that builds a new array would make the memos below run again on each
  // store change.
  const stored = useSelector(useShallow((state) => selectPageMarkups(state, page)));
  const markupsById = useSelector((state) => markups.select(state).byId);
  const rasters = useSelector((state) => markups.select(state).rasters);
  const tool = useSelector((state) => drawing.select(state).toolData?.tool);
  // A draft on another page gives undefined here, so drawing there doesn't render this layer
  // again.
  const draft = useSelector((state) => {
    const { draftMarkup } = drawing.select(state);
    return draftMarkup?.pid === pid && draftMarkup.index === index ? draftMarkup : undefined;
  });
  // Undefined unless the selection is on this page, which then leaves the preview, the ids and the
  // edited markup empty as well.
  const own = useSelector((state) =>
    selection.select(state).pageKey === pageKey(page) ? selection.select(state) : undefined,
  );
  const { preview, ids, textMarkupId } = own ?? {};
  // Only markups with a preview are swapped. The others keep their identity, so their renderers
  // skip the work during a drag.
  const shown = useMemo(() => stored.map((markup) => preview?.[markup.id] ?? markup), [stored, preview]);
  // Taken from the shown markups, so the frame follows the preview. The order is that of drawing
  // and not of selecting.
  const selected = useMemo(() => (ids ? shown.filter(({ id }) => ids.includes(id)) : []), [shown, ids]);
  const edited = selected.find(({ id }) => id === textMarkupId);

  // Markups are drawn at one pixel per page unit, and a transform zooms them, so a zoom redraws few.
  const view = useMemo(
    () => ({
      world,
      worldToDeviceMatrix: worldToDevice(world, 1, rotation),
      backgroundColor,
      markupsById,
      rasters,
    }),
    [world, rotation, backgroundColor, markupsById, rasters],
  );
  // These get the current scale as scaleFactor and are drawn again on each zoom, in an SVG above
  // the scaled markups.
  const screenSized = useMemo(() => shown.filter(({ type }) => toolOf(type).isScreenSized), [shown]);
  // The scale is no dependency, so a zoom hands React the same element and it skips the whole
  // group. The markup being edited is drawn with empty text, or its words would show twice, here
  // and in the text editor.
  const scaled = useMemo(() => {
    const renderers = shown
      .filter(({ type }) => !toolOf(type).isScreenSized)
      .map((markup) => (
        <MarkupRenderer
          key={markup.id}
          {...view}
          markup={markup === edited ? { ...markup, text: "" } : markup}
        />
      ));
    return <g>{renderers}</g>;
  }, [shown, view, edited]);

  // While text is being selected, a press beside the markups goes to the page below this layer.
  const selectsText = useSelector((state) => ui.select(state).pointerMode === "select");
  // Such a press never reaches this layer's own handlers, so the parent element is listened to
  // instead. Presses inside the layer are left to those handlers.
  useEffect(() => {
    const element = layer.current;
    if (!selectsText || !element) return;
    const listener = ({ target }: Event) => !element.contains(target as Node) && dispatch(clearSelection());
    element.parentElement?.addEventListener("pointerdown", listener);
    return () => element.parentElement?.removeEventListener("pointerdown", listener);
  }, [selectsText, dispatch]);

  const showsPopover = useSelector((state) => app.select(state).featureOptions.showMarkupPopover);
  // Holds the record itself. The popover shows only while the page still has that very record, so
  // editing or deleting the markup hides it.
  const [hover, setHover] = useState<Hover>();
  // A pressed button rules the popover out, so none appears in the middle of a drag. The place is
  // counted from the layer's corner: with the pointer at 340 and the layer at 300, left is 40.
  // Moving onto anything that isn't a markup clears it.
  function onPointerOver({ target, buttons, nativeEvent }: PointerEvent) {
    const targetId = showsPopover && buttons === 0 && target instanceof SVGElement && target.id;
    const markup = targetId && markupOfTarget(targetId, markupsById);
    const { left = 0, top = 0 } = (markup && layer.current?.getBoundingClientRect()) || {};
    setHover(
      markup ? { markup, left: nativeEvent.clientX - left, top: nativeEvent.clientY - top } : undefined,
    );
  }

  // The SVGs are laid out in unscaled page units and zoomed by the transform alone, so at scale 2
  // a line of 100 units covers 200 pixels.
  const zoomed = { ...rotatedSize(world, rotation), transform: `scale(${scale})` };
  return (
    <div
      ref={layer}
      className="qv-ny-markup-layer"
      data-tool={tool}
      {...handlers}
      onPointerOver={onPointerOver}
      onPointerLeave={() => setHover(undefined)}
    >
      <svg className="qv-ny-markups" style={zoomed} aria-hidden>
        {scaled}
      </svg>
      <svg className="qv-ny-markups" style={zoomed} aria-hidden>
        <g>
          {screenSized.map((markup) => (
            <MarkupRenderer key={markup.id} {...view} markup={markup} scaleFactor={scale} />
          ))}
        </g>
        {draft && (
          <g opacity={draft.type === "redaction" ? 0.5 : 1}>
            <MarkupRenderer {...view} markup={draft} scaleFactor={scale} />
          </g>
        )}
      </svg>
      <svg className="qv-ny-markup-selection" aria-hidden>
        <SelectionFrame page={page} markups={selected} />
        {draft?.type === "text" && <SelectionFrame page={page} markups={[draft]} />}
        {band && (
          <path
            className="qv-ny-markup-band"
            d={pathData(mapPoints(worldToDeviceMatrix, cornersOf({ ll: band[0], ur: band[1] })), true)}
          />
        )}
      </svg>
      {edited && <TextEditor key={edited.id} markup={edited} worldToDeviceMatrix={worldToDeviceMatrix} />}
      {hover && !edited && stored.includes(hover.markup) && <Popover {...hover} />}
    </div>
  );
}

/**
 * The distances are in pixels from the layer's upper left corner.
 */
interface Hover {
  markup: Markup;
  left: number;
  top: number;
}

function Popover({ markup, left, top }: Hover) {
  return (
    <div role="tooltip" className="qv-ny-markup-popover" style={{ left, top }}>
      <b>{useMarkupName()(markup)}</b>
      <Byline markup={markup} />
    </div>
  );
}
