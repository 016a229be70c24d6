/*
 * Shows a popup with a grid of squares and hands the chosen table size to a callback. Pointer and
 * arrow keys both go through `#choose`, which stores the size and highlights it, and a click,
 * Enter or the space bar picks what is stored. The popup is built once and reused, so `#size`
 * outlives each opening, while the callback is replaced by every `show`.
 */
import { arrowSteps } from "#base/keys";
import type { HtmlEditor } from "#richtext/core";
import { createDivElement, EditorPopup } from "#richtext/ui";
import { createCheckbox } from "./dialog.ts";
import type { TableSize } from "./table-builder.ts";

/** Rows and columns of the largest table on offer. */
const gridSize = 10;

/** Picks a table's size from a grid, by pointer or arrow keys. The choices carry over to the next opening. */
export class InsertTablePopup {
  readonly #popup: EditorPopup;
  readonly #grid = createDivElement("table-size-grid");
  readonly #label = createDivElement("mt-2 text-center text-sm text-gray-600", "0 x 0");
  /**
   * 0 rows mean that nothing has been chosen yet.
   */
  readonly #size: TableSize = { rows: 0, cols: 0, hasHeader: false };
  #onPick: ((size: TableSize) => void) | undefined;

  constructor(editor: HtmlEditor) {
    const content = createDivElement("p-4");
    content.append(this.#createOptions(editor.t("Include header row")), this.#grid, this.#label);
    this.#fillGrid(editor.t("Table size"));
    this.#label.role = "status";
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Insert Table"),
      className: "table-popup",
      items: [{ type: "custom", id: "table-content", content }],
      buttons: [{ label: editor.t("Cancel"), onClick: () => this.#popup.hide() }],
    });
  }

  show(onPick: (size: TableSize) => void): void {
    this.#onPick = onPick;
    this.#popup.show();
    // Must follow showing the popup, as a hidden element can't take the focus that the arrow keys
    // need.
    this.#grid.focus();
  }

  destroy(): void {
    this.#popup.destroy();
    this.#onPick = undefined;
  }

  #createOptions(label: string): HTMLElement {
    const { element, box, text } = createCheckbox(label, false, (checked) => {
      this.#size.hasHeader = checked;
    });
    box.id = "tableHeader";
    box.classList.add("table-option-checkbox");
    text.classList.add("table-option-label");
    const options = createDivElement("table-options mb-4");
    options.append(element);
    return options;
  }

  #fillGrid(name: string): void {
    const grid = Object.assign(this.#grid, { tabIndex: 0, role: "application", ariaLabel: name });
    for (let index = 0; index < gridSize ** 2; index++) {
      const square = grid.appendChild(createDivElement("grid-cell"));
      square.addEventListener("mousemove", () => this.#choose(...sizeAt(index)));
    }
    // Clears only the display. `#size` keeps the last choice, from which the arrow keys go on.
    grid.addEventListener("mouseleave", () => this.#highlight(0, 0));
    grid.addEventListener("click", () => this.#pick());
    grid.addEventListener("keydown", (event) => this.#handleKey(event));
  }

  /**
   * From 0 x 0, the first arrow key gives 1 x 1, as both counts are raised to at least 1. At 10, a
   * further step stays at 10. Other keys return before `preventDefault`, so Tab still leaves the
   * grid.
   */
  #handleKey(event: KeyboardEvent): void {
    const step = arrowSteps[event.key];
    const clamp = (count: number) => Math.min(Math.max(count, 1), gridSize);
    if (step) this.#choose(clamp(this.#size.rows + step.y), clamp(this.#size.cols + step.x));
    else if (event.key === "Enter" || event.key === " ") this.#pick();
    else return;
    event.preventDefault();
  }

  #choose(rows: number, cols: number): void {
    // Changes the object in place, which keeps `hasHeader`.
    Object.assign(this.#size, { rows, cols });
    this.#highlight(rows, cols);
  }

  #highlight(rows: number, cols: number): void {
    for (const [index, square] of [...this.#grid.children].entries()) {
      const [row, column] = sizeAt(index);
      // Marks the rectangle from the top left corner: 2 x 3 selects 6 squares.
      square.classList.toggle("selected", row <= rows && column <= cols);
    }
    this.#label.textContent = `${rows} x ${cols}`;
  }

  #pick(): void {
    // Without a choice, the popup stays open.
    if (this.#size.rows === 0) return;
    this.#popup.hide();
    // Passes a copy, because later choices change `#size` itself.
    this.#onPick?.({ ...this.#size });
  }
}

/**
 * Squares run row by row and sizes count from 1, so index 23 is 3 rows by 4 columns.
 */
function sizeAt(index: number): [rows: number, cols: number] {
  return [Math.floor(index / gridSize) + 1, (index % gridSize) + 1];
}
