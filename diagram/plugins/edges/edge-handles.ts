import type { Editor } from "#diagram/editor";
import type { Edge } from "#diagram/shapes";
import { dragDocker, dragNewBend, dragSegment } from "./drag-edges.ts";
import { type Handle, handlesOf } from "./handle.ts";
import { pressHandleKey } from "./handle-keys.ts";

/** Shows the handles of one edge. They work by pointer and, with the focus, by arrow keys, Delete and Enter. */
export class EdgeHandles {
  readonly #editor: Editor;
  readonly #element = document.createElement("div");
  #edge: Edge | undefined;
  #handles: readonly Handle[] = [];

  constructor(editor: Editor) {
    this.#editor = editor;
    editor.view.overlay.append(this.#element);
    this.#element.addEventListener("pointerdown", (event) => this.#press(event));
    this.#element.addEventListener("keydown", (event) => this.#pressKey(event));
  }

  get edge(): Edge | undefined {
    return this.#edge;
  }

  /**
   * Reuses the buttons, so that the focus stays.
   *
   * @param tabIndex -1 for handles that show only on hover
   */
  show(edge: Edge | undefined, tabIndex: 0 | -1 = 0): void {
    this.#edge = edge;
    this.#handles = edge ? handlesOf(edge) : [];
    while (this.#element.childElementCount > this.#handles.length) this.#element.lastElementChild?.remove();
    for (const [index, handle] of this.#handles.entries()) {
      const button =
        this.#element.children[index] ?? this.#element.appendChild(document.createElement("button"));
      if (!(button instanceof HTMLButtonElement)) continue;
      button.tabIndex = tabIndex;
      describe(button, handle);
      // A double click on the middle of a line names the edge, as elsewhere on it.
      if (edge && handle.kind === "segment") button.dataset.partOf = edge.resourceId;
      else delete button.dataset.partOf;
    }
  }

  #handleOf({ target }: Event): Handle | undefined {
    return this.#handles[[...this.#element.children].indexOf(target as Element)];
  }

  #press(event: PointerEvent): void {
    const [edge, handle] = [this.#edge, this.#handleOf(event)];
    if (!edge || !handle || event.button !== 0) return;
    const { kind, index, axis } = handle;
    event.preventDefault();
    if (kind !== "segment") dragDocker(this.#editor, event, edge, index);
    else if (axis && !event.altKey) dragSegment(this.#editor, event, edge, index);
    else dragNewBend(this.#editor, event, edge);
  }

  #pressKey(event: KeyboardEvent): void {
    const [edge, handle] = [this.#edge, this.#handleOf(event)];
    if (!edge || !handle || !pressHandleKey(this.#editor, edge, handle, event)) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Enter") this.#focus("bend", handle.index);
  }

  #focus(kind: Handle["kind"], index: number): void {
    const at = this.#handles.findIndex((handle) => handle.kind === kind && handle.index === index);
    const button = this.#element.children[at];
    if (button instanceof HTMLElement) button.focus({ preventScroll: true });
  }
}

const names = { end: "End", bend: "Bend point", segment: "Segment" };

function describe(button: HTMLButtonElement, { kind, index, place, axis, isLoose = false }: Handle): void {
  button.type = "button";
  button.className = `edge-handle ${kind}${axis ? ` along-${axis}` : ""}`;
  button.classList.toggle("loose", isLoose);
  button.title = isLoose ? "Not connected" : "";
  button.ariaLabel = `${names[kind]} ${index}${isLoose ? ", not connected" : ""}`;
  button.style.left = `calc(var(--zoom) * ${place.x}px)`;
  button.style.top = `calc(var(--zoom) * ${place.y}px)`;
}
