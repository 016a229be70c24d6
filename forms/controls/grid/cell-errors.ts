import { ROW_ID } from "#forms/protocol";
import { ERRORS_CHANGED_EVENT, type ErrorsChangedDetail } from "../core/index.ts";
import { getCell, hasPermanentControl } from "./cells.ts";
import { type Column, idOf, isVisible } from "./columns.ts";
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

  /** The first row with an error, and its column. */
  findFirst(): [key: string, column: Column] | undefined {
    for (const [key, column] of this.#list()) return [key, column];
    return undefined;
  }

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
    return new Map(
      [...this.#list()].map(([key, column, count]) => [`${idOf(column)}_${this.rows.pathOf(key)}`, count]),
    );
  }

  *#list(): Generator<[key: string, column: Column, errorCount: number]> {
    const { grid, rows, selection } = this;
    const columns = grid.config.columns.filter((column) => isVisible(column) && !hasPermanentControl(column));
    for (const row of rows.all) {
      const key = row[ROW_ID];
      if (selection.getEditors(key)) continue;
      for (const column of columns) {
        const count = getCell(row, column).errors?.errorCollection.length;
        if (count) yield [key, column, count];
      }
    }
  }

  #dispatch(detail: ErrorsChangedDetail): void {
    this.grid.connectedAncestor?.dispatchEvent(
      new CustomEvent(ERRORS_CHANGED_EVENT, { detail, bubbles: true, composed: true }),
    );
  }
}
