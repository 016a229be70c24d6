import type { HtmlEditor } from "#richtext/core";
import { markStyleScope } from "#richtext/styles";
import { createDivElement } from "#richtext/ui";
import { ViewportWidthTable } from "./viewports.ts";

/**
 * A strip on the content area's right edge that drags its width. It lies over the content, not in it, where the caret,
 * Select All and loading a document would run into it.
 */
export class WidthHandle {
  readonly #element = markStyleScope(createDivElement("html-editor-responsive-resize-handle"));
  readonly #observer = new ResizeObserver(() => this.#place());
  #drag: AbortController | undefined;

  constructor(
    private readonly editor: HtmlEditor,
    private readonly onResize: (width: number) => void,
  ) {
    this.#element.title = editor.t("Resize editor width");
    // What hangs over a frame's edge would give it a scroll bar.
    if (editor.getMode() === "iframe") this.#element.style.translate = "-100%";
    this.#element.addEventListener("mousedown", (event) => this.#startResize(event));
    editor.getContainer().before(this.#element);
    this.#observer.observe(editor.getContainer());
  }

  destroy(): void {
    this.#drag?.abort();
    this.#observer.disconnect();
    this.#element.remove();
  }

  /** It takes no room. */
  #place(): void {
    const { offsetWidth, offsetHeight } = this.editor.getContainer();
    const box = { left: `${offsetWidth}px`, height: `${offsetHeight}px`, marginBottom: `${-offsetHeight}px` };
    Object.assign(this.#element.style, box);
  }

  #startResize(press: MouseEvent): void {
    press.preventDefault();
    this.#drag?.abort();
    const drag = new AbortController();
    this.#drag = drag;
    const { signal } = drag;
    const { offsetWidth: startWidth, ownerDocument, style } = this.editor.getContainer();
    const { transition } = style;
    style.transition = "none";
    ownerDocument.body.style.cursor = "ew-resize";
    signal.addEventListener("abort", () => {
      style.transition = transition;
      ownerDocument.body.style.cursor = "";
    });
    const { mobile: min, ultraWide: max } = ViewportWidthTable;
    const move = ({ clientX }: MouseEvent) =>
      this.onResize(Math.min(Math.max(startWidth + clientX - press.clientX, min), max));
    ownerDocument.addEventListener("mousemove", move, { signal });
    ownerDocument.addEventListener("mouseup", () => drag.abort(), { signal });
  }
}
