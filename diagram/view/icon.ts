import { svgNamespace } from "#diagram/core";
import { icons } from "#diagram/stencilsets";

/** An icon of a stencil or a tool. A name that a host's own stencil set made up gives an empty one. */
export function drawIcon(name: string | undefined, color = "currentColor"): SVGSVGElement {
  const svg = document.createElementNS(svgNamespace, "svg");
  const path = document.createElementNS(svgNamespace, "path");
  const paths: Record<string, string> = icons;
  path.setAttribute("d", (name && paths[name]) || "");
  svg.setAttribute("viewBox", "0 0 256 256");
  svg.setAttribute("fill", color);
  svg.setAttribute("aria-hidden", "true");
  svg.append(path);
  return svg;
}
