import { textsByColumn } from "#richtext/html";
import { areasOf, cellOf, cellsOf, gridOf, rowsOf, tableOf } from "./structure.ts";

/**
 * The selected cells of a table with merged cells, with a tab for each column. The browser puts every cell of such a
 * table on a line of its own. Undefined for any other selection.
 */
export function textOfMergedCells(range: Range): string | undefined {
  const table = cellOf(range.commonAncestorContainer) ? null : tableOf(range.commonAncestorContainer);
  if (!areasOf(gridOf(table)).some(({ rows, columns }) => rows > 1 || columns > 1)) return undefined;
  const selectedText = (cell: HTMLElement) => {
    const part = range.cloneRange();
    if (!cell.contains(range.startContainer)) part.setStart(cell, 0);
    if (!cell.contains(range.endContainer)) part.setEnd(cell, cell.childNodes.length);
    return part.toString();
  };
  const rows = rowsOf(table).map((row) => cellsOf(row).filter((cell) => range.intersectsNode(cell)));
  return textsByColumn(
    rows.filter((cells) => cells.length > 0),
    selectedText,
  )
    .map((texts) => texts.join("\t"))
    .join("\n");
}
