/** Where a cell stands in its table. A merged one covers several rows or columns. */
export interface CellArea {
  cell: HTMLElement;
  row: number;
  column: number;
  rows: number;
  columns: number;
}

/** For each row of a table, and each column in it, the area that lies there. */
export type TableGrid = (CellArea | undefined)[][];

/** As in HTML, each cell takes the next columns of its row that no cell from above covers. */
export function layOutCells(rows: HTMLElement[][]): TableGrid {
  const grid: TableGrid = rows.map(() => []);
  for (const [row, cells] of rows.entries()) {
    const places = grid[row] ?? [];
    let column = 0;
    for (const cell of cells) {
      const { columns, rows: wanted } = spansOf(cell);
      const isTaken = (place: number) => places.slice(place, place + columns).some(Boolean);
      while (isTaken(column)) column++;
      const area = { cell, row, column, rows: Math.min(wanted, rows.length - row), columns };
      for (const covered of grid.slice(row, row + area.rows)) {
        for (let place = 0; place < columns; place++) covered[column + place] = area;
      }
      column += columns;
    }
  }
  return grid;
}

/** A text for each column of each row. Where a merged cell only reaches to, it is empty. */
export function textsByColumn(rows: HTMLElement[][], textOf: (cell: HTMLElement) => string): string[][] {
  return layOutCells(rows).map((places, row) =>
    Array.from(places, (area, column) =>
      area?.row === row && area.column === column ? textOf(area.cell) : "",
    ),
  );
}

/** Of a cell of an HTML table, or of one that records them as data. */
function spansOf(cell: HTMLElement): { columns: number; rows: number } {
  if ("colSpan" in cell && "rowSpan" in cell) {
    // 0 reaches to the last row.
    return { columns: Number(cell.colSpan), rows: Number(cell.rowSpan) || Number.POSITIVE_INFINITY };
  }
  return { columns: Number(cell.dataset.colspan) || 1, rows: Number(cell.dataset.rowspan) || 1 };
}
