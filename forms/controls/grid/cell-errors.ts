import { ROW_ID } from "#forms/protocol";
import { ERRORS_CHANGED_EVENT, type ErrorsChangedDetail } from "../core/index.ts";
import { getCell, hasPermanentControl } from "./cells.ts";
import { idOf, isVisible } from "./columns.ts";
import type { GridControl } from "./grid-control.ts";
import type { RowSelection } from "./row-selection.ts";
import type { RowStore } from "./row-store.ts";

/**
 * Tells the containers around a grid of the errors in cells that have no control to do so, such as for the count on
 * a tab. Rows on other pages and outside the filter count too.
 */
export class CellErrors {
  /** The number of errors, by the id that the cell's control would have. */
  #reported = new Map<string, number>();

  constructor(
    private readonly grid: GridControl,
    private readonly rows: RowStore,
    private readonly selection: RowSelection,
  ) {}

  /** Reports what has changed since the last call. A grid that has left the page has no errors. */
  report(): void {
    const previous = this.#reported;
    const current = this.grid.isConnected ? this.#count() : new Map<string, number>();
    this.#reported = current;
    for (const id of previous.keys()) {
      if (!current.has(id)) this.#dispatch({ id, errorCount: 0, operation: "errorsCleared" });
    }
    for (const [id, errorCount] of current) {
      if (previous.get(id) !== errorCount) this.#dispatch({ id, errorCount, operation: "errorsRaised" });
    }
  }

  #count(): Map<string, number> {
    const { grid, rows, selection } = this;
    const columns = grid.config.columns.filter((column) => isVisible(column) && !hasPermanentControl(column));
    const counts = new Map<string, number>();
    for (const row of rows.all) {
      if (selection.getEditors(row[ROW_ID])) continue;
      for (const column of columns) {
        const count = getCell(row, column).errors?.errorCollection.length;
        if (count) counts.set(`${idOf(column)}_${rows.pathOf(row[ROW_ID])}`, count);
      }
    }
    return counts;
  }

  #dispatch(detail: ErrorsChangedDetail): void {
    this.grid.connectedAncestor?.dispatchEvent(
      new CustomEvent(ERRORS_CHANGED_EVENT, { detail, bubbles: true, composed: true }),
    );
  }
}
