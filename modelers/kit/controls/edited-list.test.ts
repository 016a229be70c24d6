/*
 * Checks the list functions on lists written as text: `a [b] c` is three items with the second
 * selected. `list` parses the text, the function under test changes the result, and `write` turns
 * it back, so that one string comparison covers items and selection.
 */
import { describe, expect, test } from "vitest";
import {
  addItem,
  type EditedList,
  moveItem,
  orderOf,
  removeItem,
  replaceItem,
  sortItems,
} from "./edited-list.ts";

/** The selected entry stands in brackets. */
const list = (text: string): EditedList<string> => {
  // Without the filter, an empty text would give one empty item, because `"".split(" ")` is
  // `[""]`.
  const parts = text.split(" ").filter(Boolean);
  return {
    items: parts.map((part) => part.replace(/[[\]]/g, "")),
    selected: parts.findIndex((part) => part.startsWith("[")),
  };
};
const write = ({ items, selected }: EditedList<string>) =>
  items.map((item, index) => (index === selected ? `[${item}]` : item)).join(" ");
const byName = (a: string, b: string) => a.localeCompare(b);

describe("an edited list", () => {
  test.each<[string, (list: EditedList<string>) => EditedList<string>, string]>([
    ["a [b]", (l) => addItem(l, "c"), "a b [c]"],
    ["a [b] c", removeItem, "[a] c"],
    ["[a]", removeItem, ""],
    ["a b", removeItem, "a b"],
    ["a [b] c", (l) => replaceItem(l, "x"), "a [x] c"],
    ["a [b] c", (l) => moveItem(l, -1), "[b] a c"],
    ["a [b] c", (l) => moveItem(l, 1), "a c [b]"],
    ["[a] b", (l) => moveItem(l, -1), "[a] b"],
    ["a [b]", (l) => moveItem(l, 1), "a [b]"],
    ["a b", (l) => moveItem(l, 1), "a b"],
    ["b [c] a", (l) => sortItems(l, byName), "a b [c]"],
    ["a b [c]", (l) => sortItems(l, byName), "[c] b a"],
  ])("%s", (before, change, after) => expect(write(change(list(before)))).toBe(after));

  // Equal neighbors don't break an order: `a b b` still ascends. If all items are equal, or there
  // are none, no direction can be told, hence "none".
  test.each([
    ["", "none"],
    ["a a", "none"],
    ["a b b", "ascending"],
    ["b a", "descending"],
    ["b a c", "none"],
  ])("%j is in order: %s", (items, order) => expect(orderOf(list(items).items, byName)).toBe(order));
});
