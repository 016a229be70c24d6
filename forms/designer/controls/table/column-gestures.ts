/** Moves and resizes a table's columns by their headers, with the pointer and the keyboard. */
import { inlineKey } from "#base/keys";
import type { DesignControl } from "#forms/definition";
import { type ColumnWidth, moveColumnBorder } from "../../layout/index.ts";
import type { DesignTimeElement } from "../base/design-time-element.ts";
import { getTableParts, isShown, recordColumnWidths, toColumnWidth } from "../edits/columns.ts";
import { recordOrder } from "../edits/panes.ts";

/** Pixels from a header's edge within which a press resizes. */
const edgeWidth = 15;
/** Pixels of movement before a press becomes a move. */
const dragThreshold = 3;

/**
 * What the gestures need from the table: its rendered headers in display order, and a way to focus
 * one by its column's id.
 */
interface Table extends DesignTimeElement {
  readonly columnHeaders: HTMLElement[];
  focusOnHeader(columnId: string): void;
}

/**
 * Holds the state of a running gesture, which the table reads while rendering. The handlers change
 * that state and then ask the table to update; the design itself changes only when a gesture is
 * completed or an arrow key resizes.
 */
export class ColumnGestures {
  /** During a resize, the widths to show in place of the stored ones. */
  widths: ColumnWidth[] | undefined;
  /** During a move: the column, the one under the pointer, and the pointer's distance from the row's left edge. */
  move: { id: string; targetId: string | undefined; left: number } | undefined;
  /** The column whose width the arrow keys change. */
  editingId: string | undefined;

  constructor(private readonly table: Table) {}

  /**
   * The handlers are arrow functions in fields, so they keep `this` when the table's template
   * passes them on as listeners. This one marks what a press at the pointer's place would do, and
   * leaves the mark alone while a gesture runs.
   */
  readonly showColumnResizer = (event: PointerEvent): void => {
    const header = getHeader(event);
    if (header && !this.widths && !this.move)
      header.dataset.operation = this.#getBorder(event, header) < 0 ? "move" : "resize";
  };

  readonly selectColumnHeader = (down: PointerEvent): void => {
    const header = getHeader(down);
    const row = header?.parentElement;
    if (!header || !row || down.button !== 0) return;
    // Decided once at the press: an index of 0 or more makes the whole gesture a resize, and -1
    // makes it a move.
    const border = this.#getBorder(down, header);
    // Every step starts again from these widths with the total distance, so small steps do not add
    // up to an error.
    const start = this.#shownColumns.map(toColumnWidth);
    const drag = new AbortController();
    const { signal } = drag;
    const follow = ({ clientX }: PointerEvent) => {
      const distance = clientX - down.clientX;
      if (border >= 0) {
        // Pixels become a percentage of the row: 40 pixels in a row of 800 are 5. When no new
        // widths come back, the last ones stay.
        this.widths =
          moveColumnBorder(start, border, (100 * distance * this.#direction) / row.clientWidth) ??
          this.widths;
      } else if (this.move || Math.abs(distance) > dragThreshold) {
        // Once a move has begun, it goes on even if the pointer returns to within the threshold.
        this.#dragColumnHeader(idOf(header), row, clientX);
      }
      this.table.update();
    };
    const end = ({ type }: PointerEvent) => {
      // Only a release of the pointer applies the gesture; a cancelled one is dropped.
      drag.abort();
      void this.#deselectColumnHeader(type === "pointerup");
    };
    // Listening on the document keeps the gesture going when the pointer leaves the header.
    document.addEventListener("pointermove", follow, { signal });
    document.addEventListener("pointerup", end, { signal });
    document.addEventListener("pointercancel", end, { signal });
  };

  /**
   * Enter and space switch width editing on or off for the focused header, while Tab and Escape
   * end it. Arrow keys resize the column being edited, and otherwise move the focus to the
   * neighbouring header. Any other key passes through untouched.
   */
  readonly selectKeyDownColumnHeader = (event: KeyboardEvent): void => {
    const header = getHeader(event);
    if (!header) return;
    const key = inlineKey(event);
    const step = key === "ArrowRight" ? 1 : key === "ArrowLeft" ? -1 : 0;
    const id = idOf(header);
    if (key === "Enter" || key === " ") this.editingId = this.editingId === id ? undefined : id;
    else if (key === "Tab" || key === "Escape") this.editingId = undefined;
    else if (step === 0) return;
    else if (this.editingId === id) void this.#resizeByKey(id, step);
    else
      this.table.focusOnHeader(
        idOf(this.table.columnHeaders[this.table.columnHeaders.indexOf(header) + step]),
      );
    // Tab keeps its default action, so the focus can leave the header.
    if (key !== "Tab") event.preventDefault();
    if (key !== "Tab") event.stopPropagation();
    this.table.update();
  };

  get #helper() {
    return this.table.context.itemManagerHelper;
  }

  get #direction(): number {
    return this.table.matches(":dir(rtl)") ? -1 : 1;
  }

  /** The delete column keeps its width and its place at the end. */
  get #shownColumns(): DesignControl[] {
    return getTableParts(this.#helper, this.table.config).columns.filter(isShown);
  }

  /** The index of the column before the border that the pointer is near, or -1. */
  #getBorder({ clientX }: PointerEvent, header: HTMLElement): number {
    const columns = this.#shownColumns;
    const index = columns.findIndex(({ id }) => id === idOf(header));
    const { left, right } = header.getBoundingClientRect();
    // Distances from the edges where the column starts and ends in reading direction, so the test
    // below holds for both directions.
    const [fromStart, fromEnd] =
      this.#direction === 1 ? [clientX - left, right - clientX] : [right - clientX, clientX - left];
    // The last column has no border after it, and the first none before it. For the middle one of
    // three columns, with a header from 100 to 200 in left-to-right text, x = 190 gives 1, x = 110
    // gives 0 and x = 150 gives -1. The delete column is not in the list, so it always gives -1.
    if (fromEnd <= edgeWidth && index >= 0 && index < columns.length - 1) return index;
    return fromStart <= edgeWidth && index > 0 ? index - 1 : -1;
  }

  #dragColumnHeader(id: string, row: HTMLElement, clientX: number): void {
    const target = this.table.columnHeaders.find((header) => {
      const { left, right } = header.getBoundingClientRect();
      // The right edge is excluded, so a pointer on the edge that two headers share hits only the
      // second.
      return clientX >= left && clientX < right;
    });
    const left = Math.max(0, Math.min(clientX - row.getBoundingClientRect().left, row.clientWidth));
    this.move = { id, targetId: target && idOf(target), left };
  }

  async #deselectColumnHeader(applies: boolean): Promise<void> {
    const { widths, move } = this;
    const helper = this.#helper;
    // The state is cleared before anything is recorded, and also when the gesture does not apply,
    // so the table stops showing the temporary widths or the ghost. The copies above keep what is
    // to be recorded.
    this.widths = this.move = undefined;
    void this.table.requestUpdate();
    if (!applies) return;
    if (widths) return recordColumnWidths(helper, widths, helper.beginTransaction());
    // Hidden columns are included here, unlike during a resize, because the recorded order covers
    // them too.
    const { columns } = getTableParts(helper, this.table.config);
    const from = columns.findIndex(({ id }) => id === move?.id);
    const to = columns.findIndex(({ id }) => id === move?.targetId);
    if (from < 0 || to < 0) return;
    // The inner call runs first and takes the column out, so it ends at the target's former index:
    // moving A onto C in A, B, C, D gives B, C, A, D.
    columns.splice(to, 0, ...columns.splice(from, 1));
    await recordOrder(helper, columns, 0, helper.beginTransaction());
  }

  /**
   * Each press moves the border after the column by one percent of the row and is a transaction of
   * its own.
   */
  async #resizeByKey(id: string, step: number): Promise<void> {
    const before = this.#shownColumns.map(toColumnWidth);
    const index = before.findIndex((column) => column.id === id);
    const widths = moveColumnBorder(before, index, step);
    if (widths) await recordColumnWidths(this.#helper, widths, this.#helper.beginTransaction());
  }
}

const idOf = (header: HTMLElement | undefined): string => header?.dataset.elementId ?? "";

/**
 * Events start inside a header, often on its label, so this climbs to the enclosing header. It
 * gives null for a place in the row outside the headers.
 */
const getHeader = ({ target }: Event): HTMLElement | null =>
  (target as Element).closest(".kzrd-table-column");
