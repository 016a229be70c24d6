import type { HtmlEditor } from "#richtext/core";
import { createDivElement } from "./elements.ts";

/** All sizes are in pixels. */
export interface ElementResizerOptions {
  handleSize?: number;
  handleColor?: string;
  minWidth?: number;
  minHeight?: number;
  maxWidth?: number;
  maxHeight?: number;
  /** Its subscribers hear nothing during a drag, and hear of the new size once at the end. */
  editor?: HtmlEditor;
  onResizeStart?: () => void;
  /** Called after the element's size was set. */
  onResize?: (width: number, height: number, event: MouseEvent) => void;
  onResizeEnd?: () => void;
}

/** A handle at an element's bottom right corner that sets its inline width and height. */
export class ElementResizer {
  readonly #handle = createDivElement("resize-handle");
  #drag: AbortController | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly options: ElementResizerOptions = {},
  ) {
    const { handleSize = 10, handleColor = "blue" } = options;
    const size = `${handleSize}px`;
    const look = { position: "absolute", right: "0", bottom: "0", cursor: "se-resize" };
    Object.assign(this.#handle.style, look, { width: size, height: size, background: handleColor });
    this.#handle.contentEditable = "false";
    this.#handle.addEventListener("mousedown", (event) => this.#start(event));
    element.querySelector(":scope > .resize-handle")?.remove();
    // Beside other inline styles it would be stored, and a mere click would change the document.
    if (getComputedStyle(element).position !== "relative") element.style.position = "relative";
    element.append(this.#handle);
  }

  /** Ends a drag without `onResizeEnd`. The element keeps its size. */
  destroy(): void {
    this.#drag?.abort();
    this.#handle.remove();
  }

  #start(press: MouseEvent): void {
    const { element, options } = this;
    const { minWidth = 50, minHeight = 50, maxWidth = Infinity, maxHeight = Infinity, editor } = options;
    const start = element.getBoundingClientRect();
    press.preventDefault();
    this.#drag?.abort();
    const drag = new AbortController();
    this.#drag = drag;
    editor?.disableObserver();
    drag.signal.addEventListener("abort", () => editor?.enableObserver());
    options.onResizeStart?.();

    const move = (event: MouseEvent) => {
      const width = Math.min(Math.max(start.width + event.clientX - press.clientX, minWidth), maxWidth);
      const height = Math.min(Math.max(start.height + event.clientY - press.clientY, minHeight), maxHeight);
      Object.assign(element.style, { width: `${width}px`, height: `${height}px` });
      options.onResize?.(width, height, event);
    };
    const end = () => {
      drag.abort();
      options.onResizeEnd?.();
      editor?.handleContentChange();
    };
    element.ownerDocument.addEventListener("mousemove", move, { signal: drag.signal });
    element.ownerDocument.addEventListener("mouseup", end, { signal: drag.signal });
  }
}
