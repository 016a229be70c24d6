/** Areas of a responsive grid. */

/** Rows and columns count from 1. The two `End` members are spans, as a design stores them. */
export interface GridReference {
  gridRowStart: number;
  gridColumnStart: number;
  gridRowEnd: number;
  gridColumnEnd: number;
}

/** The area that one control covers. */
export interface Placement extends GridReference {
  id: string;
}

export const lastRow = (area: GridReference): number => area.gridRowStart + area.gridRowEnd - 1;

export const lastColumn = (area: GridReference): number => area.gridColumnStart + area.gridColumnEnd - 1;

/** The last row that any of the areas covers; 0 without areas. */
export const countRows = (areas: readonly GridReference[]): number => Math.max(0, ...areas.map(lastRow));

export function overlaps(a: GridReference, b: GridReference): boolean {
  return (
    a.gridRowStart <= lastRow(b) &&
    b.gridRowStart <= lastRow(a) &&
    a.gridColumnStart <= lastColumn(b) &&
    b.gridColumnStart <= lastColumn(a)
  );
}

export function isSameArea(a: GridReference, b: GridReference): boolean {
  return willItFitSpace(a, b) && willItFitSpace(b, a);
}

export function willItFitSpace(area: GridReference, space: GridReference): boolean {
  return (
    area.gridRowStart >= space.gridRowStart &&
    area.gridColumnStart >= space.gridColumnStart &&
    lastRow(area) <= lastRow(space) &&
    lastColumn(area) <= lastColumn(space)
  );
}

export function isInsideGrid(area: GridReference, columns: number): boolean {
  return area.gridRowStart >= 1 && area.gridColumnStart >= 1 && lastColumn(area) <= columns;
}

export function shift<Area extends GridReference>(area: Area, rows: number, columns: number): Area {
  return { ...area, gridRowStart: area.gridRowStart + rows, gridColumnStart: area.gridColumnStart + columns };
}

/** The smallest area that holds all of `areas`, of which there is at least one. */
export function getBounds(areas: readonly GridReference[]): GridReference {
  const gridRowStart = Math.min(...areas.map((area) => area.gridRowStart));
  const gridColumnStart = Math.min(...areas.map((area) => area.gridColumnStart));
  return {
    gridRowStart,
    gridColumnStart,
    gridRowEnd: Math.max(...areas.map(lastRow)) - gridRowStart + 1,
    gridColumnEnd: Math.max(...areas.map(lastColumn)) - gridColumnStart + 1,
  };
}

/** Moves an area into the grid. It gets narrower only when it is wider than the grid. */
export function keepControlWithinBoundariesOfParent<Area extends GridReference>(
  area: Area,
  columns: number,
): Area {
  const gridColumnEnd = Math.max(1, Math.min(area.gridColumnEnd, columns));
  return {
    ...area,
    gridRowStart: Math.max(1, area.gridRowStart),
    gridColumnStart: Math.max(1, Math.min(area.gridColumnStart, columns - gridColumnEnd + 1)),
    gridRowEnd: Math.max(1, area.gridRowEnd),
    gridColumnEnd,
  };
}

/** Compares for reading order: by row, then by column. */
export function byPosition(a: GridReference, b: GridReference): number {
  return a.gridRowStart - b.gridRowStart || a.gridColumnStart - b.gridColumnStart;
}
