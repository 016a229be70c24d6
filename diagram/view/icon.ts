import { type Stencil, svgNamespace } from "#diagram/core";
import { icons } from "#diagram/stencilsets";

/** The name of a stencil's icon. A host's stencil may name none of ours, and then gets a general one. */
export const iconOf = ({ icon, type }: Stencil): string =>
  icon !== undefined && Object.hasOwn(icons, icon) ? icon : { node: "task", edge: "sequenceflow" }[type];

/** An unknown name gives an empty icon. */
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
