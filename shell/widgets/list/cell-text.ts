import { formatDateTimes } from "#base/date";
import { listText } from "#base/intl";
import { memberOf } from "#base/json";
import type { HeadCell } from "./head-cell.ts";

/** The value of a row's attribute, wherever the column says that it lives. */
export function cellValue(row: object, { id, jsonPrefix }: Pick<HeadCell, "id" | "jsonPrefix">): unknown {
  const path = jsonPrefix ? [...jsonPrefix.split("."), id] : [id];
  return path.reduce<unknown>(memberOf, row);
}

function singleText(value: unknown, { numeric, digits = 0, date }: HeadCell): string {
  if (value === undefined || value === null || value === "") return "";
  if (date) return formatDateTimes(value, false);
  if (numeric && typeof value === "number") {
    // A rate of 0.001 mustn't read as 0.00. Beyond ten digits, only the rounding of a calculation is left.
    return value.toLocaleString(undefined, { minimumFractionDigits: digits, maximumFractionDigits: 10 });
  }
  if (typeof value === "boolean") return value ? "True" : "False";
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

export function cellText(row: object, cell: HeadCell): string {
  const value = cellValue(row, cell);
  return Array.isArray(value) ? listText(value.map((one) => singleText(one, cell))) : singleText(value, cell);
}
