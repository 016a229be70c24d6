/**
 * Names the data types of attributes and sorts them into five ways to compare, by which filters
 * and sorting choose their comparison.
 */
export const DATA_TYPES = [
  "string",
  "integer",
  "id",
  "date",
  "boolean",
  "double",
  "decimal",
  "currency",
  "numeric",
  "bigint",
  "localdate",
  "user",
] as const;

export type DataType = (typeof DATA_TYPES)[number];

/** How values of a data type compare. */
export type ComparisonKind = "text" | "number" | "boolean" | "time" | "day";

/**
 * The Record type demands an entry here for each type added to DATA_TYPES.
 */
const NATURES: Record<DataType, ComparisonKind> = {
  string: "text",
  id: "text",
  user: "text",
  integer: "number",
  double: "number",
  decimal: "number",
  currency: "number",
  numeric: "number",
  bigint: "number",
  boolean: "boolean",
  date: "time",
  localdate: "day",
};

export function comparisonKindOf(dataType: DataType): ComparisonKind {
  return NATURES[dataType];
}
