/** The widths of a table's columns, as percentages of its header. */

export interface ColumnWidth {
  id: string;
  width: number;
}

/** A column is always wider than this. */
const minWidth = 1;

/** Each new column gets an equal share of `total`; the others share the rest in their present proportions. */
export function calculateColumnWidths(
  columns: readonly ColumnWidth[],
  newIds: readonly string[],
  total: number,
): ColumnWidth[] {
  const share = total / columns.length;
  const kept = columns.filter(({ id, width }) => width > 0 && !newIds.includes(id));
  const scale = (share * kept.length) / kept.reduce((sum, { width }) => sum + width, 0);
  return columns.map((column) => ({
    ...column,
    width: kept.includes(column) ? column.width * scale : share,
  }));
}

/** The other columns, after the neighbors of `id` have shared its width. */
export function removeColumn(columns: readonly ColumnWidth[], id: string): ColumnWidth[] {
  const index = columns.findIndex((column) => column.id === id);
  const removed = columns[index];
  if (!removed) return [...columns];
  const neighbors = columns.filter((_, other) => Math.abs(other - index) === 1);
  const gain = removed.width / neighbors.length;
  return columns
    .toSpliced(index, 1)
    .map((column) => (neighbors.includes(column) ? { ...column, width: column.width + gain } : column));
}

/** Moves the border after the column `index`. Nothing without a next column, or when one would get too narrow. */
export function moveColumnBorder(
  columns: readonly ColumnWidth[],
  index: number,
  distance: number,
): ColumnWidth[] | undefined {
  const [before, after] = [columns[index], columns[index + 1]];
  if (!before || !after || Math.min(before.width + distance, after.width - distance) <= minWidth)
    return undefined;
  return columns
    .with(index, { ...before, width: before.width + distance })
    .with(index + 1, { ...after, width: after.width - distance });
}
