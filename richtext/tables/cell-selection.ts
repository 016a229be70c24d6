import { keepBlanksAt } from "#richtext/core";
import { closestElement, hasContent, textsByColumn } from "#richtext/html";
import { createBreakElement } from "#richtext/ui";
import { areasOf, cellOf, cellsOf, gridOf, rowsOf, tableOf } from "./structure.ts";

/** If the range leaves a cell or enters one, deletes its content but no cell of that table, collapses it and returns true. */
export function deleteAcrossCells(range: Range): boolean {
  const { startContainer, endContainer, commonAncestorContainer } = range;
  const [startTable, endTable] = [startContainer, endContainer]
    .map(cellOf)
    .map((cell) => (cell?.contains(commonAncestorContainer) ? null : tableOf(cell)));
  if (!startTable && !endTable) return false;
  const outside = range.cloneRange();
  if (startTable) outside.setStartAfter(startTable);
  if (endTable) outside.setEndBefore(endTable);
  const cells = [...new Set([startTable, endTable])].flatMap((table) => cellsOf(table));
  for (const cell of cells.filter((other) => range.intersectsNode(other))) {
    const part = range.cloneRange();
    if (!cell.contains(startContainer)) part.setStart(cell, 0);
    if (!cell.contains(endContainer)) part.setEnd(cell, cell.childNodes.length);
    part.deleteContents();
    keepBlanksAt(part);
  }
  outside.deleteContents();
  for (const end of [startContainer, endContainer]) {
    const line = cellOf(end)
      ? null
      : closestElement(end, ".html-editor :is(div, p, li, h1, h2, h3, h4, h5, h6)");
    if (line && !hasContent(line) && !line.querySelector("br")) line.append(createBreakElement());
  }
  range.collapse(true);
  return true;
}

/** Beside a table, such a line can be deleted. */
export function isInEmptyLine({ startContainer }: Range): boolean {
  const line = closestElement(startContainer, "div, p");
  return !cellOf(startContainer) && line !== null && !hasContent(line);
}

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
