/*
 * Checks how a stored list is read and written back, with "fields" as the wrapper's member. In the
 * table, `[]` stands for no rows and `undefined` for a value that can't be read.
 */
import { expect, test } from "vitest";
import { readRows, writeRows } from "./stored-list.ts";

const rows = [{ name: "a" }];

test.each([
  [{ fields: rows }, rows],
  [JSON.stringify({ fields: rows }), rows],
  [{ fields: JSON.stringify(rows) }, rows],
  [rows, rows],
  ["", []],
  [null, []],
  [{ fields: null }, []],
  ['{"fields": [', undefined],
  [{ fields: "[broken" }, undefined],
  [{ fields: ["a"] }, undefined],
])("%j is read as %j", (value, expected) => {
  expect(readRows(value, "fields")).toEqual(expected);
});

test("writing keeps the wrapper's other members, and gives null without rows", () => {
  // The wrapper is JSON text here, but the written value is an object.
  const value = JSON.stringify({ fields: [], version: 2 });
  expect(writeRows(rows, value, "fields")).toEqual({ fields: rows, version: 2 });
  expect(writeRows([], value, "fields")).toBeNull();
});
