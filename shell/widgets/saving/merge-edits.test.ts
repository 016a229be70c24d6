/*
 * Pins down the three-way merge on small values: `mergeEdits` for a record's separate values,
 * `mergeData` for JSON at any depth. A case holds what was read, what the user made of it and what
 * is stored now, then the expected result and what is contested. `mergeEdits` joins only lists of
 * plain values, while `mergeData` also matches rows, so lists of objects that are contested in the
 * first table can be joined in the second.
 */
import { expect, test } from "vitest";
import { mergeData } from "./merge-data.ts";
import { mergeEdits } from "./merge-edits.ts";

test("what one has edited joins what another has stored; the same value is contested", () => {
  // Each member is a case of its own: only they changed `a`, both made the same change to `b`,
  // both changed `c` but differently, and only the user changed `d`.
  const read = { a: 1, b: 1, c: 1, d: 1 };
  const latest = { a: 2, b: 2, c: 2, d: 1 };
  const edited = { a: 1, b: 2, c: 3, d: 3 };
  expect(mergeEdits(read, edited, latest)).toEqual({
    values: { a: 2, b: 2, c: 3, d: 3 },
    contested: ["c"],
  });
  // Without an original it can't be told who changed a value, so whatever differs from the latest
  // is contested and the user's is kept. `b` is 2 on both sides and stays out.
  expect(mergeEdits(null, edited, latest)).toEqual({ values: edited, contested: ["a", "c", "d"] });
});

// The last column is the joined list, or null where the user's list stands as a whole and is
// contested. In the first case both lists have only grown, so neither order outranks the other and
// theirs is the base: MM-1, FL-2, then the user's RR-1.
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

/**
 * Gives a row an id of the kind that forms add, so it is found again by that id even when it has
 * moved and its cells have changed.
 */
const row = (id: string, members: object) => ({ "qz5mc-row-id": id, ...members });
/**
 * These have no id, so a changed one is recognized by its cells. { n: 1, x: 2 } keeps one cell of
 * `a` and changes one, a likeness of 0, which is still the same row. With both cells changed it
 * would be -Infinity, and the row would count as new.
 */
const [a, b, c, d] = [
  { n: 1, x: 1 },
  { n: 2, x: 1 },
  { n: 3, x: 1 },
  { n: 4, x: 1 },
];

// Contested paths are left out where there are none, and "" means the whole list. That happens
// when rows can't be told apart: after [a, b] became [b, c], `c` may be a new row or `a` changed
// and moved. As the other side has changed `a`, merging could lose that change, so the user's list
// is kept and contested.
test.each<
  [string, original: unknown, edited: unknown, latest: unknown, merged: unknown, contested?: string[]]
>([
  [
    "members at any depth",
    { a: { b: 1, c: 1 } },
    { a: { b: 2, c: 1 } },
    { a: { b: 1, c: 3 } },
    { a: { b: 2, c: 3 } },
  ],
  ["a removed and a new member", { a: 1, b: 1 }, { b: 1, c: 1 }, { a: 1, b: 2 }, { b: 2, c: 1 }],
  ["a removal of what they changed", { a: 1, b: 1 }, { b: 1 }, { a: 2, b: 1 }, { b: 1 }, ["a"]],
  ["a change of what they removed", { a: [a] }, { a: [b] }, {}, { a: [b] }, ["a"]],
  ["two changed cells of a row", [a, b], [{ n: 1, x: 2 }, b], [{ n: 9, x: 1 }, b], [{ n: 9, x: 2 }, b]],
  ["one cell of a row", [a, b], [{ n: 5, x: 1 }, b], [{ n: 9, x: 1 }, b], [{ n: 5, x: 1 }, b], ["[0].n"]],
  [
    "rows of a checklist that each has filled in, the last one too",
    [
      { n: 1, ok: true },
      { n: 2, ok: true },
      { n: 3, ok: true },
    ],
    [
      { n: 1, ok: false, mm: 4, note: "x" },
      { n: 2, ok: true },
      { n: 3, ok: false, mm: 5, note: "y" },
    ],
    [
      { n: 1, ok: true },
      { n: 2, ok: false, mm: 6, note: "z" },
      { n: 3, ok: false, mm: 7, note: "y" },
    ],
    [
      { n: 1, ok: false, mm: 4, note: "x" },
      { n: 2, ok: false, mm: 6, note: "z" },
      { n: 3, ok: false, mm: 5, note: "y" },
    ],
    ["[2].mm"],
  ],
  [
    "a removed row and one that was changed beside it",
    [
      { part: "Pump", qty: 1, unit: "pcs", vat: 19 },
      { part: "Valve", qty: 1, unit: "pcs", vat: 19 },
      { part: "Hose", qty: 3, unit: "m", vat: 19 },
    ],
    [
      { part: "Valve", qty: 2, unit: "pcs", vat: 19 },
      { part: "Hose", qty: 3, unit: "m", vat: 19 },
    ],
    [
      { part: "Pump", qty: 1, unit: "pcs", vat: 19 },
      { part: "Valve", qty: 1, unit: "pcs", vat: 7 },
      { part: "Hose", qty: 4, unit: "m", vat: 19 },
    ],
    [
      { part: "Valve", qty: 2, unit: "pcs", vat: 7 },
      { part: "Hose", qty: 4, unit: "m", vat: 19 },
    ],
  ],
  ["a row that each has added", [a], [a, b], [a, c], [a, c, b]],
  ["the first row of each", {}, { a: [a] }, { a: [b] }, { a: [b, a] }],
  ["the first values of each, which may belong together", {}, { a: [1] }, { a: [2] }, { a: [1] }, ["a"]],
  ["a changed row and their new one", [a], [{ n: 1, x: 2 }], [a, c], [{ n: 1, x: 2 }, c]],
  ["rows of which each removed one", [a, b, c], [b, c], [a, b], [b]],
  ["a moved row and a changed one", [a, b], [b, a], [{ n: 1, x: 9 }, b], [b, { n: 1, x: 9 }]],
  ["a moved row and a new one", [a, b], [b, a], [a, b, c], [b, a, c]],
  [
    "a removed, a new and a changed row",
    [a, b, c],
    [b, c, d],
    [a, b, { n: 3, x: 9 }],
    [b, { n: 3, x: 9 }, d],
  ],
  ["a row that one has replaced and the other changed", [a, b], [b, c], [{ n: 1, x: 9 }, b], [b, c], [""]],
  [
    "a row that each has changed after removing another",
    [a, b],
    [{ n: 2, x: 8 }],
    [{ n: 2, x: 9 }],
    [{ n: 2, x: 8 }],
    ["[1].x"],
  ],
  [
    "two equal rows and a change of each",
    [a, a],
    [{ n: 1, x: 8 }, a],
    [a, { n: 1, x: 9 }],
    [
      { n: 1, x: 8 },
      { n: 1, x: 9 },
    ],
  ],
  [
    "a row in front and a changed one",
    [row("a", a)],
    [row("b", b), row("a", a)],
    [row("a", c)],
    [row("b", b), row("a", c)],
  ],
  [
    "moved, removed, changed and new rows with ids",
    [row("a", a), row("b", b), row("c", c)],
    [row("b", { n: 2, x: 7 }), row("a", a), row("d", d)],
    [row("e", d), row("b", { n: 8, x: 1 }), row("a", a), row("c", c)],
    [row("e", d), row("b", { n: 8, x: 7 }), row("a", a), row("d", d)],
  ],
  [
    "a new row that differs from the changed one in its place by little but its id",
    [{ id: 1, ...a }],
    [{ id: 2, ...a }],
    [{ id: 1, n: 1, x: 9 }],
    [{ id: 2, ...a }],
    ["[0]"],
  ],
  [
    "rows whose ids aren't known yet",
    [],
    [{ id: "", ...a }],
    [{ id: "", ...b }],
    [
      { id: "", ...b },
      { id: "", ...a },
    ],
  ],
  ["a row that has got its id since", [a], [{ n: 1, x: 9 }], [{ id: 7, ...a }], [{ id: 7, n: 1, x: 9 }]],
  [
    "rows that share a value named id",
    [
      { id: 1, ...a },
      { id: 1, ...b },
    ],
    [
      { id: 1, n: 1, x: 8 },
      { id: 1, ...b },
    ],
    [
      { id: 1, ...a },
      { id: 1, n: 2, x: 9 },
    ],
    [
      { id: 1, n: 1, x: 8 },
      { id: 1, n: 2, x: 9 },
    ],
  ],
  [
    "ids that occur twice",
    [row("a", a), row("a", b)],
    [row("a", c), row("a", b)],
    [row("a", d), row("a", b)],
    [row("a", c), row("a", b)],
    [""],
  ],
])("data: %s", (_case, original, edited, latest, value, contested = []) => {
  const merged = mergeData(original, edited, latest);
  expect(merged.value).toEqual(value);
  // An index in a label is the row's place in the original list, not in the result. A row that was
  // second and is now alone is still reported as "[1].x".
  expect(merged.contested.map(({ label }) => label)).toEqual(contested);
});
