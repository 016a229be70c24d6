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
export type Nature = "text" | "number" | "boolean" | "time" | "day";

const NATURES: Record<DataType, Nature> = {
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

export function natureOf(dataType: DataType): Nature {
  return NATURES[dataType];
}
