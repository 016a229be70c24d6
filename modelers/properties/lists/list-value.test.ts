/*
 * Checks how `merge` combines a draft with a list that others changed after it was opened.
 */
import { expect, test } from "vitest";
import type { JsonRecord } from "#base/json";
import { listValue } from "./list-value.ts";

const row = (name: string, value = 0): JsonRecord => ({ name, value });
const { merge } = listValue({ noun: "row" });

// `undefined` means that the merge is refused: both sides changed row "a", or the stored rows
// differ only in order.
test.for<[change: string, edit: (rows: JsonRecord[]) => JsonRecord[], stored: JsonRecord[], merged: unknown]>(
  [
    [
      "a row added by each",
      (rows) => [...rows, row("c")],
      [row("a"), row("b"), row("d")],
      ["a0", "b0", "c0", "d0"],
    ],
    [
      "two rows, one by each",
      ([a, b]) => [a, { ...b, value: 1 }] as JsonRecord[],
      [row("a", 2), row("b")],
      ["a2", "b1"],
    ],
    ["a row that others removed", (rows) => [...rows, row("c")], [row("b")], ["b0", "c0"]],
    ["the same row", ([a, b]) => [{ ...a, value: 1 }, b] as JsonRecord[], [row("a", 2), row("b")], undefined],
    ["the order", (rows) => [...rows, row("c")], [row("b"), row("a")], undefined],
  ],
)("a list that others change while it is edited: %s", ([, edit, stored, merged]) => {
  // The edits must reuse these objects, since `merge` looks for untouched rows by identity, not by
  // content.
  const items = [row("a"), row("b")];
  const draft = { items: edit(items), selected: -1 };
  const result = merge(draft, { items, selected: -1 }, { items: stored, selected: -1 });
  // Joins name and value, so "a2" is row "a" with the value 2.
  expect(result?.items.map(({ name, value }) => `${name}${value}`)).toEqual(merged);
});
