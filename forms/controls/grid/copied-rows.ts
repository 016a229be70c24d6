import { copiedNumber, copyTable } from "#base/copied-table";
import type { ReadOnlyRow } from "#forms/protocol";
import { isNumericCell, processDisplayText } from "./cell-text.ts";
import { getCell, getCellDefinition, hasPermanentControl } from "./cells.ts";
import { getHeaderColumns } from "./columns.ts";
import type { Grid } from "./grid.ts";

/** In a shadow root, some browsers keep a selection of its own. */
type SelectableRoot = Node & { getSelection?(): Selection | null };

/** Copies the rows that a selection of text reaches as a table. Browsers would begin a line for each cell. */
export function copyRows(grid: Grid, rows: readonly ReadOnlyRow[], event: ClipboardEvent): void {
  const table = event.currentTarget as HTMLElement;
  const root: SelectableRoot = table.getRootNode();
  const selection = root.getSelection?.() ?? document.getSelection();
  const elements = table.querySelectorAll(".kzr-table-rows > .kzr-table-row");
  const marked = rows.filter((_, index) => elements[index] && selection?.containsNode(elements[index], true));
  // A nested grid has copied its own.
  if (marked.length < 2 || event.defaultPrevented) return;
  const columns = getHeaderColumns(grid.config).filter((column) => !hasPermanentControl(column));
  const textsOf = (row: ReadOnlyRow) =>
    columns.map((column) => {
      const cell = getCell(row, column);
      const definition = getCellDefinition(column, cell);
      const text = processDisplayText(grid, cell, definition);
      return isNumericCell(definition) ? copiedNumber(text) : text.replace(/\s*\n\s*/g, ", ");
    });
  copyTable(event, marked.map(textsOf));
  event.preventDefault();
}
