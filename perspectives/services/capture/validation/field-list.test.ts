/*
 * These tests change small lists of values and compare the results as text or as whole nodes. They
 * check that table columns keep equal lengths and cells stay in their rows, that places reported
 * by the widget are converted, and that values follow changes of their definitions. The functions
 * return new lists, so the cases can share one fixture.
 */
import { expect, test } from "vitest";
import { changeDefinition, defaultColumn, defaultField } from "./definitions.ts";
import {
  deleteRows,
  type FieldList,
  fromWidget,
  insertRows,
  mergeCompletedRows,
  updateValue,
} from "./field-list.ts";

const node = (name: string, isArray: boolean, ...values: string[]) => ({
  name,
  isArray,
  data: values.map((value, arrayIndex) => ({ arrayIndex, value, pageId: 1, locationRect: null })),
});

/** The second column is shorter, as a service may send it. */
const nodes = [node("total", false, "9"), node("a", true, "a0", "a1", "a2"), node("b", true, "b0")];

const rectangle = { left: 254, top: 127, width: 254, height: 254 };
/**
 * A found row with a cell for column a only. Its `row` of 7 has no effect: mergeCompletedRows
 * places rows by their order, starting at `rowIndex`.
 */
const cell = (value: string) => [{ column: "a", row: 7, value, pageIndex: 1, rectangle }];
/**
 * Shows empty cells as "-", so that padding is visible in the expected texts.
 */
const textOf = (list: FieldList) => list.map(({ data }) => data.map(({ value }) => value || "-").join(" "));

// Changed lists pad column b to three rows first, hence "b0 - - -" after one insert. Where nothing
// is to be done, the list comes back untouched and b keeps its single cell.
test.each<[string, FieldList, string[]]>([
  ["insert before the last row", insertRows(nodes, 2, 1), ["9", "a0 a1 - a2", "b0 - - -"]],
  ["insert at a negative index", insertRows(nodes, -1, 2), ["9", "a0 a1 a2 - -", "b0 - - - -"]],
  ["delete", deleteRows(nodes, 0, 2), ["9", "a2", "-"]],
  ["delete at a negative index", deleteRows(nodes, -1, 1), ["9", "a0 a1 a2", "b0"]],
  [
    "set a cell past a column's end",
    updateValue(nodes, { name: "b", row: 2 }, { value: "x" }),
    ["9", "a0 a1 a2", "b0 - x"],
  ],
  [
    "set an unknown field",
    updateValue(nodes, { name: "c", row: -1 }, { value: "x" }),
    ["9", "a0 a1 a2", "b0 - -", "x"],
  ],
  [
    "complete",
    mergeCompletedRows(nodes, { rowIndex: 2, resultRows: [cell("x"), cell("y")] }),
    ["9", "a0 a1 x y", "b0 - - -"],
  ],
  [
    "complete without a find",
    mergeCompletedRows(nodes, { rowIndex: 1, resultRows: [] }),
    ["9", "a0 a1 a2", "b0"],
  ],
])("cells stay in their rows: %s", (_, changed, expected) => {
  expect(textOf(changed)).toEqual(expected);
  // Moved cells are renumbered: after the first deletion, a2 goes from index 2 to 0.
  for (const { data } of changed) expect(data.map(({ arrayIndex }) => arrayIndex)).toEqual([...data.keys()]);
});

test("a value of the widget has its place in pixels, or none", () => {
  const place = { name: "total", row: -1 };
  // The number 0 must become "0" and not an empty value. Page index 1 becomes page id 2.
  const picked = updateValue(nodes, place, fromWidget({ value: 0, pageIndex: 1, rectangle }));
  expect(textOf(picked)[0]).toBe("0");
  expect(picked[0]?.data).toMatchObject([
    { pageId: 2, locationRect: { left: 96, top: 48, width: 96, height: 96 } },
  ]);
  // An empty rectangle clears the place picked before; leaving out the rectangle would keep it.
  const nowhere = fromWidget({ value: "1", rectangle: { left: 0, top: 0, width: 0, height: 0 } });
  expect(updateValue(picked, place, nowhere)[0]?.data).toMatchObject([{ value: "1", locationRect: null }]);
});

test("values follow their definitions", () => {
  const arrayFields = ["a", "b"].map((name) => defaultColumn("items", name));
  const values = { nodes, scalarFields: [defaultField("total")], arrayFields, otherTables: [] };
  const renamed = changeDefinition(values, "scalarFields", 0, { name: "sum" });
  const removed = changeDefinition(renamed, "arrayFields", 1);
  // The new column takes its table name from the remaining column, and gets three empty cells to
  // match a.
  const added = changeDefinition(removed, "arrayFields", -1, { name: "c" });
  expect(added.nodes).toEqual([node("sum", false, "9"), nodes[1], node("c", true, "", "", "")]);
  expect(added.arrayFields.map(({ name, tableName }) => `${tableName}.${name}`)).toEqual([
    "items.a",
    "items.c",
  ]);
});
