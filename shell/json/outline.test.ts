/*
 * Checks the outline without a browser: branches are built by opening, folding and revealing, then
 * their rows are compared as indented text or by number.
 */
import { describe, expect, test } from "vitest";
import {
  type Branch,
  foldBranch,
  openAll,
  openBranch,
  reveal,
  rowOf,
  rowsBetween,
  showMore,
  unfold,
} from "./outline.ts";

/**
 * Lists get curly brackets too, and an empty object prints as "[object Object]" because it counts
 * as a plain value.
 */
const shown = (root: Branch, first = 0, last = root.rows) =>
  rowsBetween(root, first, last).map(({ kind, key, value, path }) => {
    const what =
      kind === "value" || kind === "more" ? String(value) : { folded: "…", open: "{", close: "}" }[kind];
    return `${"  ".repeat(path.length)}${key ? `${key}: ` : ""}${what}`;
  });

const answer = { total: 3, items: [{ id: 1, tags: ["a", "b"] }, { id: 2 }, { id: 3 }], none: {} };

test("opens level by level, and of a list only the first element", () => {
  expect(shown(unfold(answer, 100))).toEqual([
    "{",
    "  total: 3",
    "  items: {",
    "    {",
    "      id: 1",
    "      tags: {",
    "        a",
    "        b",
    "      }",
    "    }",
    "    …",
    "    …",
    "  }",
    "  none: [object Object]",
    "}",
  ]);
  // The root takes 5 rows; opening "items" would bring 3 children and a bracket, 9 in all, so it
  // stays folded.
  expect(shown(unfold(answer, 6))).toEqual(["{", "  total: 3", "  items: …", "  none: [object Object]", "}"]);
});

test("any window of rows is what the whole list shows there", () => {
  let root = openAll(unfold(answer, 0), [], 1000);
  root = foldBranch(root, [1, 1]);
  const all = shown(root);
  expect(root.rows).toBe(all.length);
  // `last` also runs one past the end, where the window must simply stop, as `slice` does.
  for (let first = 0; first <= all.length; first++)
    for (let last = first; last <= all.length + 1; last++)
      expect(shown(root, first, last)).toEqual(all.slice(first, last));
});

describe("a long list", () => {
  const long = Array.from({ length: 25_000 }, (_, id) => ({ id }));

  test("shows 10,000 elements, then more on request", () => {
    let root = unfold(long, 0);
    // 10,000 elements, two brackets and the "more" row make 10,003 rows, with 15,000 elements
    // still hidden.
    expect(shown(root, root.rows - 2)).toEqual(["15000", "}"]);
    root = showMore(root, []);
    expect(root.rows).toBe(20_003);
  });

  test("opens as far as needed for a node inside it", () => {
    // Position 24,000 raises the shown children to 30,000, so no "more" row remains. The branch
    // open at [3] adds two rows above, which `rowOf` must count.
    const path = [24_000, 0];
    const root = reveal(openBranch(unfold(long, 0), [3]), path);
    expect(rowsBetween(root, rowOf(root, path), rowOf(root, path) + 1)).toEqual([
      { kind: "value", path, key: "id", value: 24_000 },
    ]);
  });
});
