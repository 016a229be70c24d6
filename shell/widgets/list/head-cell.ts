import type { ReactNode } from "react";

export interface FilterChoice {
  val: string;
  label: string;
}

/** A column of a list. Keys that a list leaves out count as off. */
export interface HeadCell<Row = never> {
  /** Field of the row, and the attribute's name in filters. */
  id: string;
  label: string;
  /** Where the attribute lives: "" for the row itself, "properties", or "traits.<trait>.<instance>". */
  jsonPrefix?: string;
  numeric?: boolean;
  /** The least decimal digits of a numeric value. */
  digits?: number;
  date?: boolean;
  /** The service filters moments by days in UTC, and the filter says so. */
  utcDays?: boolean;
  boolean?: boolean;
  /** The attribute holds a list of values. */
  repeating?: boolean;
  /** Set in the code font: paths, ids, types and other names that the service gives. */
  code?: boolean;
  disablePadding?: boolean;
  /** The widest that the column may grow, in pixels. */
  maxWidth?: number;
  /** Gets as much room as the first column, whose names tell the rows apart. */
  isName?: boolean;
  /** Hidden first when the list is narrow. */
  secondary?: boolean;
  /** Draws the cell in place of the value's text. */
  renderItem?(row: Row): ReactNode;

  sorting?: boolean;
  /** By what the service sorts, where that isn't `id`. */
  sortBy?: string;
  filter?: boolean;
  filterOperators?: readonly string[];
  /** Fixed choices in place of free text. */
  filterValues?: readonly FilterChoice[];
  /** "checkBox": several of the fixed choices can be ticked at once. */
  filterType?: "checkBox";
  /** Several conditions can be joined with "and" and "or". */
  filterMulti?: boolean;
  /** A function that a condition may apply to the attribute, such as "lower". */
  filterFunc?: string;
}

/** One condition of a list filter. Alternatives share a row: their parts are joined by "|". */
export interface FilterRow {
  column: string;
  jsonPrefix?: string;
  /** Every alternative after the first starts with "and_" or "or_", such as "gt|and_lt". */
  operator: string;
  filter: string;
  fieldFunction?: string;
  /** Position in the filters of a custom search; -1 for a new one. */
  index?: number;
  brackets?: "(" | ")" | "" | null;
  joinOp?: "and" | "or";
}

/** Whether a filter belongs to a column. */
export const isFilterOf = (cell: Pick<HeadCell, "id" | "jsonPrefix">, row: FilterRow): boolean =>
  cell.id === row.column && (cell.jsonPrefix || "") === (row.jsonPrefix || "");
