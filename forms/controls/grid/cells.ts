/** The cells of a row, and what rules have said of them. */
import { isRecord } from "#base/json";
import type { CellData, ReadOnlyRow } from "#forms/protocol";
import { type Column, cellKeyOf } from "./columns.ts";

/** A host that builds cells itself may add these members. */
export interface Cell extends CellData {
  dataType?: string;
  repeating?: boolean;
  placeholder?: string;
  tooltip?: string;
}

const emptyCell: Cell = { value: "", text: "", class: "" };

/** These controls work without selecting their row first. */
const permanentTypes = new Set(["table", "richtext-editor", "image-button", "row-dragger"]);

/** Whether the column shows its control in every row, not only in the selected one. */
export const hasPermanentControl = ({ controlData }: Column): boolean =>
  permanentTypes.has(controlData.type ?? "");

export function getCell(row: ReadOnlyRow, column: Column): Cell {
  const cell = row[cellKeyOf(column)];
  return isRecord(cell) ? (cell as Cell) : emptyCell;
}

/** A copy of the row in which the column's cell has these changes. */
export function withCell(row: ReadOnlyRow, column: Column, changes: Partial<Cell>): ReadOnlyRow {
  return { ...row, [cellKeyOf(column)]: { ...getCell(row, column), ...changes } };
}

export const hasMarker = (cell: Cell, marker: string): boolean => cell.class?.includes(marker) === true;

/** The cell's classes with or without a marker. Other markers stay. */
export function toggleMarker(cell: Cell, marker: string, isSet: boolean): string {
  const others = (cell.class ?? "").split(" ").filter((name) => name && name !== marker);
  return (isSet ? [...others, marker] : others).join(" ");
}

/** The column's definition with what the cell says of its control. */
export function getCellDefinition({ controlData }: Column, cell: Cell): Column["controlData"] {
  const { type, dataType, repeating, additionalPropertyChanges } = cell;
  if (!type && !dataType && repeating === undefined && !additionalPropertyChanges) return controlData;
  return {
    ...controlData,
    ...(repeating !== undefined && { repeating }),
    ...additionalPropertyChanges,
    ...(type && { type }),
    ...(dataType && { dataType }),
    id: controlData.id,
  };
}
