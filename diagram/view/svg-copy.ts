import { CONFIG, svgNamespace } from "#diagram/core";
import type { Diagram } from "#diagram/shapes";
import { Drawings } from "./drawings.ts";
import type { TextMeter } from "./text-meter.ts";

const xlinkNamespace = "http://www.w3.org/1999/xlink";

/** Right of and below the shapes, in canvas units. */
const margin = 50;

/** The group that holds all drawings, with the defaults that their texts inherit. */
export function canvasGroup(): SVGGElement {
  const group = document.createElementNS(svgNamespace, "g");
  group.setAttribute("font-family", '"IBM Plex Sans", Verdana, sans-serif');
  group.setAttribute("font-size", `${CONFIG.LABEL_DEFAULT_LINE_HEIGHT}`);
  group.setAttribute("stroke", "none");
  // Text then keeps its layout at every zoom, which saves most of the work of zooming.
  group.setAttribute("text-rendering", "geometricPrecision");
  return group;
}

/** Draws every shape anew, since the page may hold only those in view, and with marks on them. */
export function copyAsSvg(diagram: Diagram, meter: TextMeter, escapeText: boolean): SVGSVGElement {
  const drawings = new Drawings(diagram, meter);
  drawings.showAll();
  const group = canvasGroup();
  group.append(drawings.element);
  const svg = document.createElementNS(svgNamespace, "svg");
  svg.id = diagram.canvas.resourceId;
  svg.append(drawings.definitions, group);

  const boxes = Array.from(diagram.canvas.getChildShapes(true), (shape) => shape.absoluteBounds);
  const extent = (side: "right" | "bottom") => boxes.reduce((most, box) => Math.max(most, box[side]), 0);
  svg.setAttribute("width", `${extent("right") + margin}`);
  svg.setAttribute("height", `${extent("bottom") + margin}`);

  for (const hidden of svg.querySelectorAll('[visibility="hidden"], g.overview')) hidden.remove();
  if (escapeText) {
    for (const line of svg.querySelectorAll("tspan")) line.textContent = escapeMarkup(line.textContent);
  }
  for (const image of svg.querySelectorAll("image")) {
    const href = image.getAttributeNS(xlinkNamespace, "href");
    if (href)
      image.setAttributeNS(xlinkNamespace, "xlink:href", URL.parse(href, document.baseURI)?.href ?? href);
  }
  for (const link of svg.querySelectorAll("a")) {
    const href = link.getAttributeNS(xlinkNamespace, "href");
    link.setAttributeNS(xlinkNamespace, "xlink:href", escapeMarkup(href));
  }
  return svg;
}

const escapeMarkup = (text: string | null): string =>
  (text ?? "").replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");
