/*
 * Turns a filter of a query into a test for a row. A filter comes as separate fields or as one
 * expression, which is first taken apart into the same fields, so both pass the same checks. The
 * test compares the cell with each of the filter's values, and the operator judges the resulting
 * signs.
 */
import { type Fields, malformed, optionalList, refuseUnknown, requireText } from "#sandbox/kernel";
import type { DataType, Row, Value } from "./data-models.ts";

/** Numbers by size, texts by the alphabet, null first. */
export function compare(a: Value = null, b: Value = null): number {
  // A null against 5 gives 0 - 1 = -1, and two nulls give 0.
  if (a === null || b === null) return Number(a !== null) - Number(b !== null);
  return typeof a === "number" && typeof b === "number" ? a - b : String(a).localeCompare(String(b), "en");
}

/** Each judges how a cell compares with the filter's values. `count` is the number of values, if it is fixed. */
const operators = new Map<string, { count?: number; holds(orders: number[]): boolean }>([
  ["=", { count: 1, holds: ([order]) => order === 0 }],
  ["!=", { count: 1, holds: ([order]) => order !== 0 }],
  ["<", { count: 1, holds: ([order = 0]) => order < 0 }],
  ["<=", { count: 1, holds: ([order = 0]) => order <= 0 }],
  [">", { count: 1, holds: ([order = 0]) => order > 0 }],
  [">=", { count: 1, holds: ([order = 0]) => order >= 0 }],
  ["between", { count: 2, holds: ([from = 0, to = 0]) => from >= 0 && to <= 0 }],
  ["in", { holds: (orders) => orders.includes(0) }],
  ["not in", { holds: (orders) => !orders.includes(0) }],
]);

/**
 * Takes `[CREDITLIMIT] >= 50000` or `[COUNTRY] = "Spain"`. "between", "in" and "not in" have no
 * such form, and a quoted text can't contain a double quote.
 */
const COMPARISON = /^\[(\w+)\]\s*(!=|[<>]=?|=)\s*(?:"([^"]*)"|(-?\d+(?:\.\d+)?))$/;

/** An empty cell passes no filter. `typeOf` refuses an unknown column. */
export function readFilter(given: Fields, typeOf: (column: string) => DataType): (row: Row) => boolean {
  const fields = "expression" in given ? readExpression(given) : given;
  refuseUnknown(fields, ["columnName", "operator", "value"]);
  const [column, name] = [requireText(fields, "columnName"), requireText(fields, "operator")];
  const operator = operators.get(name);
  if (!operator) throw malformed(`operator must be one of ${[...operators.keys()].join(", ")}`);
  const values = optionalList(fields, "value");
  // "in" and "not in" have no fixed count, so the length is compared with itself and passes.
  if (values.length !== (operator.count ?? values.length))
    throw malformed(`The operator ${name} takes a list of ${operator.count}`);
  const kind = typeOf(column) === "string" ? "string" : "number";
  if (!values.every((value): value is Value => typeof value === kind))
    throw malformed(`${column} can only be compared with a ${kind}`);
  // For "between" 10 and 20, a cell of 15 gives the orders 5 and -5 and passes, as do both ends.
  // The null check comes first, or an empty cell would pass "!=" and "not in".
  return (row) => row[column] !== null && operator.holds(values.map((value) => compare(row[column], value)));
}

function readExpression(fields: Fields): Fields {
  refuseUnknown(fields, ["expression"]);
  const [, columnName, operator, text, number] =
    COMPARISON.exec(requireText(fields, "expression").trim()) ?? [];
  if (!columnName)
    throw malformed('The sandbox reads an expression of one comparison, such as [COUNTRY] < "Spain"');
  // `??` and not `||`, so that a comparison with an empty text keeps it. The value is a list, as
  // in a filter given by fields.
  return { columnName, operator, value: [text ?? Number(number)] };
}
