/*
 * Gives a fresh `RowKeys` two successive lists and checks the keys of the second; keys count up
 * from 1, so the expected numbers show which rows kept theirs.
 */
import { expect, test } from "vitest";
import { RowKeys } from "./index.ts";

/**
 * Objects match by identity, so a new `{ name: "b" }` is another row than `b`.
 */
const [a, b, c] = [{ name: "a" }, { name: "b" }, { name: "c" }];

test.for<[change: string, rows: readonly unknown[], next: readonly unknown[], keys: readonly number[]]>([
  ["a removed row takes its key along", [a, b, c], [b, c], [2, 3]],
  ["a moved row keeps its key", [a, b, c], [c, a, b], [3, 1, 2]],
  ["an edited row keeps its key", [a, b, c], [a, { name: "B" }, c], [1, 2, 3]],
  ["an added row gets a new key", [a, c], [a, b, c], [1, 3, 2]],
  ["rows that are read anew with one less are new", [a, b], [{ name: "b" }], [3]],
  ["a text that is edited to equal another one", ["x", "y"], ["y", "y"], [1, 2]],
  ["one of several equal texts", ["", "x", ""], ["", "x"], [1, 2]],
])("%s", ([, rows, next, keys]) => {
  const rowKeys = new RowKeys<unknown>();
  rowKeys.of(rows);
  expect(rowKeys.of(next)).toEqual(keys);
});

test("of equal rows the removed one takes its key along if the list says which it is", () => {
  const rowKeys = new RowKeys<string>();
  rowKeys.of(["", "", "x"]);
  // Without this call the result would be [1, 3], as the first empty text matches by place.
  rowKeys.remove(0);
  expect(rowKeys.of(["", "x"])).toEqual([2, 3]);
});
