import { add, CONFIG, svgNamespace } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { getMagnets } from "#diagram/shapes";
import type { DockTarget } from "./dock-target.ts";

const highlightId = "validDockedShape";

/** Marks the shape under an edge's end as a valid or invalid target, and shows its magnets. */
export class DockMarks {
  readonly #editor: Editor;
  readonly #magnets = document.createElementNS(svgNamespace, "path");
  #target: DockTarget | undefined;

  constructor(editor: Editor) {
    this.#editor = editor;
    this.#magnets.setAttribute("class", "magnets");
    editor.view.marks.append(this.#magnets);
  }

  show(target: DockTarget | undefined): void {
    if (target?.shape === this.#target?.shape && target?.accepts === this.#target?.accepts) return;
    this.#target = target;
    const editor = this.#editor;
    if (!target) editor.handleEvents({ type: "highlight.hideHighlight", highlightId });
    else {
      const color = target.accepts ? CONFIG.SELECTION_VALID_COLOR : CONFIG.SELECTION_INVALID_COLOR;
      editor.handleEvents({ type: "highlight.showHighlight", highlightId, elements: [target.shape], color });
    }
    const magnets = target?.accepts
      ? getMagnets(target.shape).map((at) => add(target.shape.absoluteXY, at))
      : [];
    this.#magnets.setAttribute("d", magnets.map(({ x, y }) => `M${x} ${y}h0`).join(""));
  }

  remove(): void {
    this.show(undefined);
    this.#magnets.remove();
  }
}
