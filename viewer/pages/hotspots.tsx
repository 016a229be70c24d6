/*
 * Connects the hotspots in a page's SVG with the store and shows their details in a popover.
 * `wireHotspots` attaches the pointer listeners, which put the hovered hotspot into the store or
 * follow its link. `HotspotPopover` reads that hotspot back and looks up its text in the page's
 * records, by an id whose meaning depends on the hotspot's kind.
 */
import { classNames } from "#base/class-names";
import type { Point } from "#base/matrix";
import { stripAllTags } from "#base/sanitize";
import { openInNewWindow, type PageRef } from "#viewer/services";
import {
  goToPage,
  hideHotspot,
  type PageHotspots,
  type ShownHotspot,
  selectPage,
  selectPagePosition,
  showHotspot,
  svg,
  type ViewerStore,
} from "#viewer/store";
import type { MessageFormatter } from "#viewer/texts";
import { loadedMarkupFeatures, useIntl, useSelector } from "#viewer/ui";

const linkTypes = { address: [1], page: [2, 5] };

/** Makes the hotspots of a page's drawing answer the pointer. Returns the clean-up. */
export function wireHotspots(
  drawing: SVGSVGElement,
  records: PageHotspots,
  page: PageRef,
  store: ViewerStore,
): () => void {
  const { dispatch, getState } = store;
  // One signal for the listeners of all hotspots, so a single abort removes them.
  const wiring = new AbortController();

  // An address opens in a new window. For a page link, `uri` is a page index in the same
  // publication: "4" is looked up as index 4, and a negative position, for a page that isn't
  // found, leaves the view where it is.
  function follow({ type, uri }: PageHotspots["links"][string]) {
    if (linkTypes.address.includes(type)) return openInNewWindow(uri);
    const position = selectPagePosition(getState(), { pid: page.pid, index: Number.parseInt(uri, 10) });
    if (linkTypes.page.includes(type) && position >= 0) dispatch(goToPage({ position, scroll: true }));
  }

  for (const { id, referenceId } of records.hotspots) {
    const element = drawing.getElementById(id);
    if (!(element instanceof SVGElement)) continue;
    const link = records.links[referenceId];
    const kind = link
      ? "wytlink"
      : records.redlineMetadata[referenceId]
        ? "wytRedlineElementMetadata"
        : "attributelist";
    // The label and the address of a link can tell what is redacted in its text.
    const isRedacted = () =>
      loadedMarkupFeatures.get(store)?.coversPartOf(getState(), page, areaOf(element, drawing));
    // Redaction is checked at each event, since the markups can change after the wiring. Leaving
    // is exempt, so that a popover already open closes even if its hotspot has been covered
    // meanwhile.
    const on = (type: "mouseenter" | "mouseleave" | "click", handle: (event: MouseEvent) => void) => {
      const listener = (event: MouseEvent) => {
        event.stopPropagation();
        if (type === "mouseleave" || !isRedacted()) handle(event);
      };
      element.addEventListener(type, listener, { signal: wiring.signal });
    };
    element.setAttribute("data-wyt-hotSpotRefId", referenceId);
    on("mouseenter", ({ offsetX: x, offsetY: y }) =>
      dispatch(showHotspot({ hotspot: { page, id: referenceId, position: { x, y }, kind } })),
    );
    on("mouseleave", () => dispatch(hideHotspot()));
    // Attribute lists answer hovering but get neither the link style nor a click listener.
    if (kind === "attributelist") continue;
    element.classList.add("qv-SvgPage-link");
    on("click", () => link && follow(link));
  }
  return () => wiring.abort();
}

/** Opposite corners of an element's box, in world units. */
function areaOf(element: SVGElement, drawing: SVGSVGElement): Point[] {
  // Turns screen pixels into the drawing's units, then flips y, because world units count upwards
  // from the bottom. With a view box of "0 0 600 800", a corner at y 100 gets y 700.
  const toDrawing = drawing.getScreenCTM()?.inverse();
  const { left, top, right, bottom } = element.getBoundingClientRect();
  const { x: leftEdge, y: topEdge, height } = drawing.viewBox.baseVal;
  return [new DOMPoint(left, top), new DOMPoint(right, bottom)]
    .map((corner) => corner.matrixTransform(toDrawing))
    .map(({ x, y }) => ({ x: x - leftEdge, y: topEdge + height - y }));
}

export function HotspotPopover() {
  const intl = useIntl();
  const shown = useSelector((state) => svg.select(state).shownHotspot);
  const records = useSelector((state) => shown && selectPage(state, shown.page)?.hotspots);
  const text = shown && records ? linesOf(shown, records, intl).join("\n") : "";
  return (
    <div className={classNames("qv-ny-HotSpotPopovers", text && "qv-ny-HotSpotPopovers-visible")}>{text}</div>
  );
}

/**
 * The kind tells which record table the id belongs to. An id without a record gives no visible
 * text, and the popover then stays hidden.
 */
function linesOf({ id, kind }: ShownHotspot, records: PageHotspots, intl: MessageFormatter): string[] {
  if (kind === "attributelist") return records.attributeLists[id] ?? [];
  if (kind === "wytlink") return stripAllTags(records.links[id]?.label).split(/\r\n|\r|\n/);
  const metadata = records.redlineMetadata[id];
  if (!metadata) return [];
  // `packedTime` counts seconds, while `Date` takes milliseconds.
  const dateTimeString = new Date(metadata.packedTime * 1000).toLocaleString();
  return [
    intl.formatMessage("redlineElementMetadataAuthor", { author: metadata.author }),
    intl.formatMessage("redlineElementMetadataLocalTime", { dateTimeString }),
  ];
}
