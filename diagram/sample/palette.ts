/*
 * Fills a palette with one collapsible section per stencil group, each holding a button for every
 * stencil of that group except the root. The buttons pass their stencil to the `NewShapes`
 * service, which does the dragging and adding.
 */
import type { Stencil, StencilSet } from "#diagram/core";
import type { NewShapes } from "#diagram/plugins";
import { bpmnGroupIcons, textOf } from "#diagram/stencilsets";
import { drawIcon } from "#diagram/view";

/** The stencils of a set by group, to be dragged onto the canvas or added by Enter. */
export function fillPalette(host: HTMLElement, { stencils, root }: StencilSet, shapes: NewShapes): void {
  const groups = new Set(stencils.flatMap((stencil) => stencil.groups));
  for (const group of groups) {
    const section = document.createElement("details");
    const title = document.createElement("summary");
    title.append(drawIcon(bpmnGroupIcons[group]), group);
    // Sections that share a name are exclusive in the browser: opening one closes the other.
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
  button.dataset.stencil = stencil.idWithoutNs;
  button.title = textOf(stencil.description);
  button.append(drawIcon(stencil.icon, stencil.iconColor), textOf(stencil.title));
  button.addEventListener("pointerdown", (event) => shapes.drag(stencil, event));
  // Enter on a focused button also arrives as a click, so this serves the keyboard too.
  button.addEventListener("click", () => shapes.add(stencil));
  return button;
}
