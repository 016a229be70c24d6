import { expect, test } from "vitest";
import { mergeEdits } from "./merge-edits.ts";

test("what one has edited joins what another has stored; the same value is contested", () => {
  const read = { a: 1, b: 1, c: 1, d: 1 };
  const latest = { a: 2, b: 2, c: 2, d: 1 };
  const edited = { a: 1, b: 2, c: 3, d: 3 };
  expect(mergeEdits(read, edited, latest)).toEqual({
    values: { a: 2, b: 2, c: 3, d: 3 },
    contested: ["c"],
  });
  expect(mergeEdits(null, edited, latest)).toEqual({ values: edited, contested: ["a", "c", "d"] });
});

test.each([
  [
    "entries that both add are joined",
    ["MM-1"],
    ["MM-1", "RR-1"],
    ["MM-1", "FL-2"],
    ["MM-1", "FL-2", "RR-1"],
  ],
  ["the same new entry is kept once", [], ["RR-1"], ["RR-1", "FL-2"], ["RR-1", "FL-2"]],
  ["a removal is contested", ["MM-1"], [], ["MM-1", "FL-2"], null],
  ["so are entries with members", [], [{ name: "a" }], [{ name: "b" }], null],
])("lists: %s", (_case, list, edited, latest, joined) => {
  const merged = mergeEdits<{ list: unknown[] }>({ list }, { list: edited }, { list: latest });
  expect(merged).toEqual({
    values: { list: joined ?? edited },
    contested: joined ? [] : ["list"],
  });
});
