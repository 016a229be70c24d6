import { expect, test } from "vitest";
import {
  buildFilterRows,
  conditionsOf,
  type FilterCondition,
  newCondition,
  withConditions,
} from "./filter-condition.ts";

const name = { id: "name", label: "Name", jsonPrefix: "" };

const condition = (
  operator: string,
  value: string,
  index = -1,
  join: FilterCondition["join"] = "and",
): FilterCondition => ({ join, operator, value, fieldFunction: "", index });

test("a new condition finds parts of a text, wherever the list can", () => {
  expect(newCondition({ ...name, filterOperators: ["eq", "like"] }).operator).toBe("like");
  expect(newCondition({ ...name, filterOperators: ["lt", "eq", "gt"] }).operator).toBe("lt");
});

test("a list gets one row with all conditions that have a value", () => {
  expect(buildFilterRows(name, [condition("like", "ab")])).toMatchObject([
    { column: "name", operator: "like", filter: "ab", index: -1 },
  ]);
  const several = [condition("like", ""), condition("eq", "b", -1, "or"), condition("ne", "c")];
  expect(buildFilterRows(name, several)).toMatchObject([{ operator: "eq|and_ne", filter: "b|c" }]);
  expect(buildFilterRows({ ...name, boolean: true }, [condition("eq", "")])).toMatchObject([
    { filter: "false" },
  ]);
});

test("a custom search gets a row a condition, in brackets where new ones joined", () => {
  expect(buildFilterRows(name, [condition("gt", "1", 4), condition("lt", "2", -1, "or")])).toMatchObject([
    { operator: "gt", filter: "1", index: 4, brackets: "(", joinOp: "and" },
    { operator: "lt", filter: "2", index: -1, brackets: ")", joinOp: "or" },
  ]);
  const known = [condition("gt", "1", 4), condition("", "", 5), condition("lt", "2", 6, "or")];
  expect(buildFilterRows(name, known)).toMatchObject([
    { operator: "gt", index: 4, brackets: null },
    { operator: "", filter: "", index: 5, brackets: null },
    { operator: "lt", index: 6, brackets: null, joinOp: "or" },
  ]);
});

test("conditions read back as they were set, and leave the filters of other columns alone", () => {
  const other = { column: "size", operator: "gt", filter: "1" };
  const conditions = [
    { join: "and", operator: "like", value: "a", fieldFunction: "lower", index: -1 },
    { join: "or", operator: "eq", value: "b|c", fieldFunction: "", index: -1 },
  ] as const;
  const filters = withConditions([other], name, conditions);
  expect(filters).toHaveLength(2);
  expect(conditionsOf(name, filters)).toEqual(conditions);
  expect(withConditions(filters, name, [{ ...conditions[0], value: "" }])).toEqual([other]);
  const single = withConditions([], name, [{ ...conditions[0], value: "a|b" }]);
  expect(conditionsOf(name, single)[0]?.value).toBe("a|b");
});

test("a filter of a custom search that is taken away keeps its place, so that the search can drop it", () => {
  const filters = [{ column: "name", operator: "eq", filter: "a", index: 2 }];
  const gone = conditionsOf(name, filters).map((one) => ({ ...one, operator: "" }));
  expect(withConditions(filters, name, gone)).toMatchObject([{ operator: "", index: 2 }]);
});
