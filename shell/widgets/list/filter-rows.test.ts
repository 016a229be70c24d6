/*
 * Checks how filters are turned into rows and back. One half runs `buildFilterRows` for a list and
 * for a custom search, the other sends conditions through `withConditions` and reads them again
 * with `conditionsOf`.
 */
import { expect, test } from "vitest";
import { conditionsOf, withConditions } from "./filter-condition.ts";
import { buildFilterRows } from "./filter-rows.ts";
import type { FilterRow } from "./head-cell.ts";

const name = { id: "name", label: "Name", jsonPrefix: "" };

/**
 * Returns what `buildFilterRows` hands to its apply callback. This relies on the callback running
 * before the function returns; otherwise the result would be the initial empty array.
 */
function built(operators: string, values: string, position: number | string, cell: object = {}): FilterRow[] {
  let rows: FilterRow[] = [];
  buildFilterRows(
    { ...name, ...cell },
    operators,
    values,
    "",
    position,
    (result) => {
      rows = result;
    },
    () => {},
  );
  return rows;
}

test("a list gets one row with all alternatives that have a value", () => {
  expect(built("like", "ab", -1)).toMatchObject([
    { column: "name", operator: "like", filter: "ab", index: -1 },
  ]);
  // The first alternative has no value and drops out. "or_eq" then comes first and loses its
  // prefix, which leaves "eq|and_ne" with "b|c".
  expect(built("like|or_eq|and_ne", "|b|c", -1)).toMatchObject([{ operator: "eq|and_ne", filter: "b|c" }]);
  expect(built("eq", "", -1, { boolean: true })).toMatchObject([{ filter: "false" }]);
});

test("a custom search gets a row an alternative, in brackets where new ones joined", () => {
  // One position for two alternatives: the first keeps index 4, the second is new and gets -1, and
  // brackets hold them together.
  expect(built("gt|or_lt", "1|2", 4)).toMatchObject([
    { operator: "gt", filter: "1", index: 4, brackets: "(", joinOp: "and" },
    { operator: "lt", filter: "2", index: -1, brackets: ")", joinOp: "or" },
  ]);
  // Three positions for three alternatives, so nothing joined and no brackets are set. The emptied
  // middle one still yields a row, at index 5.
  expect(built("gt|and_|or_lt", "1||2", "4|5|6")).toMatchObject([
    { operator: "gt", index: 4, brackets: null },
    { operator: "", filter: "", index: 5, brackets: null },
    { operator: "lt", index: 6, brackets: null, joinOp: "or" },
  ]);
});

test("conditions read back as they were set, and leave the filters of other columns alone", () => {
  const other = { column: "size", operator: "gt", filter: "1" };
  const conditions = [
    { join: "and", operator: "like", value: "a", fieldFunction: "lower", index: -1 },
    { join: "or", operator: "eq", value: "b", fieldFunction: "", index: -1 },
  ] as const;
  const filters = withConditions([other], name, conditions);
  expect(filters).toHaveLength(2);
  expect(conditionsOf(name, filters)).toEqual(conditions);
  // Without a value, the condition goes away and only the other column's row remains.
  expect(withConditions(filters, name, [{ ...conditions[0], value: "" }])).toEqual([other]);
  // A "|" inside the value of a single condition must not be taken for a separator.
  const single = withConditions([], name, [{ ...conditions[0], value: "a|b" }]);
  expect(conditionsOf(name, single)[0]?.value).toBe("a|b");
});

test("a filter of a custom search that is taken away keeps its place, so that the search can drop it", () => {
  const filters = [{ column: "name", operator: "eq", filter: "a", index: 2 }];
  const gone = conditionsOf(name, filters).map((one) => ({ ...one, operator: "" }));
  expect(withConditions(filters, name, gone)).toMatchObject([{ operator: "", index: 2 }]);
});
