import { expect, test } from "vitest";
import type { FilterRow, HeadCell } from "#shell/widgets";
import { buildCmsFilterExpression } from "./filter-expression.ts";

const expression = (cell: Partial<HeadCell>, row: Partial<FilterRow>) =>
  buildCmsFilterExpression(
    [{ column: "a", operator: "eq", filter: "", jsonPrefix: cell.jsonPrefix, ...row }],
    [{ id: "a", label: "", ...cell }],
  );

test.each<[string, Partial<HeadCell>, Partial<FilterRow>]>([
  ["a like '%25ab%25'", {}, { operator: "like", filter: "ab" }],
  ["a like 'a%25'", {}, { operator: "like", filter: "a%" }],
  ["a eq 'O''Brien'", {}, { filter: "O'Brien" }],
  ["a eq 'x%7Cy%20%26'", {}, { filter: "x|y &" }],
  ["lower(a) eq 'x'", {}, { filter: "x", fieldFunction: "lower" }],
  [
    "(a gt date('2024-01-01') and a lt date('2024-02-01'))",
    { date: true },
    { operator: "gt|and_lt", filter: "2024-01-01|2024-02-01" },
  ],
  ["a contains('x')", { repeating: true }, { operator: "contains", filter: "x" }],
  [
    "a contains(date('2024-01-01'))",
    { repeating: true, date: true },
    { operator: "contains", filter: "2024-01-01" },
  ],
  ["a gt 10", { numeric: true }, { operator: "gt", filter: "10" }],
  ["a gt '1%20or%20b%20eq%201'", { numeric: true }, { operator: "gt", filter: "1 or b eq 1" }],
  ["(a eq 'x' or a eq 'y')", { filterType: "checkBox" }, { filter: "x|y" }],
  ["traits.t1.a eq 'v'", { jsonPrefix: "traits.t1.i1" }, { filter: "v" }],
  ["(a eq 'x')", {}, { operator: "eq|and_", filter: "x|y" }],
  ["", {}, { operator: "" }],
  ["", {}, { column: "unknown" }],
])("%s", (expected, cell, row) => {
  expect(expression(cell, row)).toBe(expected);
});

test("rows are joined, and the same column of another trait stays apart", () => {
  const cells: HeadCell[] = [
    { id: "a", label: "" },
    { id: "a", label: "", jsonPrefix: "traits.t.i", numeric: true },
  ];
  const rows: FilterRow[] = [
    { column: "a", operator: "eq", filter: "1" },
    { column: "a", operator: "", filter: "" },
    { column: "a", operator: "eq", filter: "1", jsonPrefix: "traits.t.i" },
  ];
  expect(buildCmsFilterExpression(rows, cells)).toBe("a eq '1' and traits.t.a eq 1");
});
