/*
 * Plays the head of the result list: filterRows turns conditions into rows, a test changes the
 * rows, and takeHeaderFilters works them back into the conditions. The outcome is compared as
 * readable text, which shows words and brackets at once. A row points to its condition by index,
 * so the order of the rows matters only for neighbours on the same column.
 */
import { expect, test } from "vitest";
import type { FilterRow } from "#shell/widgets";
import { filterRows, headCell, takeHeaderFilters } from "./header-filters.ts";
import { readableRequest } from "./search-address.ts";
import { emptySearch, nameColumn, type SearchColumn, type SearchFilter } from "./search-config.ts";
import { buildFilter } from "./search-filter.ts";

const size: SearchColumn = { ...nameColumn, id: "size", type: "integer", search_name: "cms_any.size_i" };
const columns = [nameColumn, size];

/**
 * The extra fields come last, so that a case can set its own word and brackets over those of
 * buildFilter.
 */
const filter = (column: SearchColumn, operator: string, value: string, more = {}): SearchFilter => ({
  ...buildFilter(column, { operator, value, fieldFunction: "" }),
  ...more,
});

const like = (value: string, more = {}) => filter(nameColumn, "like", value, more);
const small = filter(size, "lt", "5");

/**
 * An index of -1 marks a row as new: it matches no condition that was shown, so newPart builds one
 * from it.
 */
const row = (changes: Partial<FilterRow>): FilterRow => ({
  column: "name",
  jsonPrefix: "",
  operator: "eq",
  filter: "",
  fieldFunction: "",
  index: -1,
  ...changes,
});

const expression = (filterArray: readonly SearchFilter[]) =>
  readableRequest({ ...emptySearch, filterArray }).slice("/ ".length);

test("two alternatives from the head become two conditions in brackets", () => {
  // Operators and values are split at "|" and paired by position; the prefix "or_" becomes the
  // word before the second condition.
  const added = takeHeaderFilters({ filterArray: [], headCells: columns }, [
    row({ operator: "eq|or_eq", filter: "a|b" }),
  ]);
  expect(added).toMatchObject([
    { value: "a", brackets: "(" },
    { value: "b", brackets: ")", joinOp: "or" },
  ]);
});

/**
 * The brackets matter: without them "and" would bind "b" to the size first.
 */
const orPair = [like("a", { brackets: "(" }), like("b", { joinOp: "or", brackets: ")" }), small];

// An empty operator removes the condition at that index, while no rows at all clear everything. A
// changed value keeps its place even when its row moves to the end. In the last case "b" was
// joined by "and" but its row says "or", so it is taken out and put beside "a", the row before it
// on the same column.
test.each<[string, SearchFilter[], (rows: FilterRow[]) => FilterRow[], string]>([
  ["nothing changes", orPair, (rows) => rows, "(name like '%a%' or name like '%b%') and size lt 5"],
  ["all filters are cleared", orPair, () => [], ""],
  [
    "another value",
    orPair,
    ([a, ...others]) => [...others, { ...row({}), ...a, filter: "c" }],
    "(name like '%c%' or name like '%b%') and size lt 5",
  ],
  [
    "one of two goes, and its brackets with it",
    orPair,
    ([, ...others]) => [row({ operator: "", index: 0 }), ...others],
    "name like '%b%' and size lt 5",
  ],
  [
    "a filter on another column narrows what was found",
    [like("a"), like("b", { joinOp: "or" })],
    (rows) => [...rows, row({ column: "size", operator: "gt", filter: "9" })],
    "(name like '%a%' or name like '%b%') and size gt 9",
  ],
  [
    "a second condition on a column stands beside the first",
    [like("a"), small],
    ([a, other]) => [
      { ...row({}), ...other },
      { ...row({}), ...a, joinOp: "and" },
      row({ operator: "like", filter: "b", joinOp: "or" }),
    ],
    "(name like '%a%' or name like '%b%') and size lt 5",
  ],
  [
    "two conditions get another word between them",
    [like("a"), small, like("b")],
    ([a, other, b]) => [
      { ...row({}), ...other },
      { ...row({}), ...a },
      { ...row({}), ...b, joinOp: "or" },
    ],
    "(name like '%a%' or name like '%b%') and size lt 5",
  ],
])("%s", (_, filterArray, change, expected) => {
  const next = takeHeaderFilters({ filterArray, headCells: columns }, change(filterRows(filterArray)));
  expect(expression(next)).toBe(expected);
});

test("what was changed since the head was drawn stays", () => {
  // The head still shows "a", but the search has "new" by now. Clearing index 0 looks for the text
  // of "a", finds it nowhere and removes nothing; going by position alone would delete "new".
  // Index 1 still matches, so the size goes.
  const shown = [like("a"), small];
  const filterArray = [like("new"), small];
  const rows = [row({ operator: "", index: 0 }), row({ column: "size", operator: "", index: 1 })];
  expect(expression(takeHeaderFilters({ filterArray, headCells: columns }, rows, shown))).toBe(
    "name like '%new%'",
  );
});

test.each([
  [false, ["all", "", ""]],
  [true, ["lower", "lower", ""]],
])("with full text %s the head offers the functions %j", (ftSearch, expected) => {
  // The three columns are a plain text, a repeating one and a number, in the order of the expected
  // functions. Full text changes what the first two get, but not the number.
  const functions = [nameColumn, { ...nameColumn, repeating: true }, size].map(
    (column) => headCell(column, ftSearch).filterFunc,
  );
  expect(functions).toEqual(expected);
});
