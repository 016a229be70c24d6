import { CONFIG, svgNamespace } from "#diagram/core";

/** One bit for each column: 0 none, 1 the first, 2 the second, 3 both. */
type HighlightState = 0 | 1 | 2 | 3;

/** Two bands below the shapes, which show the column of a form that a drop would go into. */
export class ColumnHighlights {
  /** While it is off, the state can't change. */
  colHighlightEnabled = false;
  readonly element = document.createElementNS(svgNamespace, "svg");

  constructor() {
    this.element.id = "underlay-container";
    this.element.append(
      band(0, CONFIG.FORM_ROW_WIDTH + 35),
      band(CONFIG.FORM_ROW_WIDTH + 35, CONFIG.FORM_ROW_WIDTH + 25),
    );
  }

  setHightlightState(state: HighlightState): void {
    if (!this.colHighlightEnabled) return;
    for (const [index, column] of [...this.element.children].entries()) {
      column.setAttribute("visibility", state & (1 << index) ? "visible" : "hidden");
    }
  }

  setHightlightStateBasedOnX(x: number): void {
    this.setHightlightState(x > CONFIG.FORM_ROW_WIDTH + 30 ? 2 : 1);
  }
}

function band(x: number, width: number): SVGRectElement {
  const rect = document.createElementNS(svgNamespace, "rect");
  const attributes = { x, width, height: "100%", fill: "#fff6d5", visibility: "hidden" };
  for (const [name, value] of Object.entries(attributes)) rect.setAttribute(name, `${value}`);
  return rect;
}
