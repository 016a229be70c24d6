import type { DesignerContext } from "../services/index.ts";
import { CanvasSelection } from "./selection.ts";

/** Connects the pointer and the keyboard to the canvas. */
export class CanvasGestures {
  readonly selection: CanvasSelection;

  constructor(private readonly context: DesignerContext) {
    this.selection = new CanvasSelection(context);
  }

  addEventListeners(designer: HTMLElement, signal: AbortSignal): void {
    designer.addEventListener("click", (event) => this.selection.setFocusOnElement(event), { signal });
    designer.addEventListener("keyup", (event) => this.selection.keyUpCanvas(event), { signal });
    this.context.itemManagerHelper.addHooks({ designChanged: () => this.selection.prune() }, signal);
  }
}
