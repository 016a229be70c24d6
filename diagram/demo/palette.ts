/*
 * Turns a stencil set into collapsible sections of buttons. `fillPalette` makes one section per
 * group, `entry` makes each button and ties it to the `NewShapes` it was given, and `icon` draws
 * the glyphs for both.
 */
import type { Stencil, StencilSet } from "#diagram/core";
import type { NewShapes } from "#diagram/plugins";
import { bpmnGroupIcons, type IconName, icons, textOf } from "#diagram/stencilsets";

/** The stencils of a set by group, to be dragged onto the canvas or added by Enter. */
export function fillPalette(host: HTMLElement, { stencils, root }: StencilSet, shapes: NewShapes): void {
  // The set drops repeated groups and keeps them in order of first appearance. A stencil with two
  // groups gets a button in both sections.
  const groups = new Set(stencils.flatMap((stencil) => stencil.groups));
  for (const group of groups) {
    const section = document.createElement("details");
    const title = document.createElement("summary");
    title.append(icon(bpmnGroupIcons[group]), group);
    // Details elements that share a name close one another, so at most one section is open.
    section.name = "palette";
    section.open = group === "Activities";
    section.append(
      title,
      ...stencils
        .filter((stencil) => stencil !== root && stencil.groups.includes(group))
        .map((stencil) => entry(stencil, shapes)),
    );
    host.append(section);
  }
}

function entry(stencil: Stencil, shapes: NewShapes): HTMLElement {
  const button = document.createElement("button");
  button.className = "entry";
  button.dataset.stencil = stencil.localId;
  button.title = textOf(stencil.description);
  button.append(icon(stencil.icon as IconName, stencil.iconColor), textOf(stencil.title));
  button.addEventListener("pointerdown", (event) => shapes.drag(stencil, event));
  // The pointer's own click ends its gesture.
  button.addEventListener("click", (event) => event.detail === 0 && shapes.add(stencil));
  return button;
}

function icon(name: IconName | undefined, color = "currentColor"): SVGSVGElement {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.setAttribute("viewBox", "0 0 256 256");
  svg.setAttribute("fill", color);
  const path = document.createElementNS(svg.namespaceURI, "path");
  // Without a name the path stays empty, so the icon takes up its place but shows nothing.
  path.setAttribute("d", name ? icons[name] : "");
  svg.append(path);
  return svg;
}
