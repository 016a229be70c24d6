import type { Modeler } from "./modeler.ts";

/** Between the diagram and the edge of its picture, in canvas units. */
const margin = 10;

/** Fills an element with the whole diagram while the page is printed, since the editor shows only a part of it. */
export function drawOnPaper(paper: HTMLElement, modeler: Modeler): void {
  const { signal } = modeler;
  const clear = () => paper.replaceChildren();
  const draw = () => {
    const drawing = modeler.getEditor()?.view.getSVGRepresentation();
    if (!drawing) return;
    paper.replaceChildren(drawing);
    const { x, y, width, height } = drawing.getBBox();
    const size = [width + 2 * margin, height + 2 * margin];
    drawing.setAttribute("viewBox", [x - margin, y - margin, ...size].join(" "));
    drawing.setAttribute("width", `${size[0]}`);
    drawing.removeAttribute("height");
  };
  window.addEventListener("beforeprint", draw, { signal });
  window.addEventListener("afterprint", clear, { signal });
  signal.addEventListener("abort", clear);
}
