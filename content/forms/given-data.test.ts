/*
 * Checks how stored data passes through a form and back without losing what the form can't show.
 * Stored values are first fitted to their fields, then entries and defaults are merged into the
 * given data by comparing what the form returned before and after editing. The same comparison
 * decides which validation problems count, and the last test runs the whole merge through
 * `handedIn`.
 */
import { expect, test } from "vitest";
import {
  blockingProblems,
  handedIn,
  problemsOfEntries,
  toFieldValue,
  withDefaults,
  withEntries,
} from "./given-data.ts";

const [door, hood] = [
  { part: "Door", price: 120 },
  { part: "Hood", price: 80 },
];
/** A row as a form with the column `part` returns it. */
const shown = (id: string, part: string) => ({ "qz5mc-row-id": id, part });
/**
 * Without a column, `price` is missing here, so the merge has to take it from the given rows.
 */
const parts = [shown("1", "Door"), shown("2", "Hood")];

// Rows are matched by id where they have one: row "3" is found at index 2 and takes the third
// given row, while "4" is in no initial row and stays as entered, id included. The day equals the
// initial one, so the given time survives, and "7" becomes a number because the given value was
// one. An emptied field is in `initial` but not in `entered`; `b` is in neither, so it stays.
test.each<[string, given: unknown, initial: unknown, entered: unknown, kept: unknown]>([
  ["an untouched list", { parts: [door, hood] }, { parts }, { parts }, { parts: [door, hood] }],
  [
    "a changed cell",
    { parts: [door, hood], total: 200 },
    { parts },
    { parts: [shown("1", "Door"), shown("2", "Lid")] },
    { parts: [door, { part: "Lid", price: 80 }], total: 200 },
  ],
  [
    "a removed, a moved and a new row",
    [door, hood, door],
    [...parts, shown("3", "Door")],
    [shown("3", "Door"), shown("1", "Door"), shown("4", "Lid")],
    [door, door, shown("4", "Lid")],
  ],
  [
    "a time and a long number",
    { due: "2025-07-31T10:00:00Z", id: 5, note: null },
    { due: "2025-07-31", id: "5" },
    { due: "2025-07-31", id: "7", note: "a" },
    { due: "2025-07-31T10:00:00Z", id: 7, note: "a" },
  ],
  ["an emptied field", { a: 1, b: 2 }, { a: 1 }, {}, { b: 2 }],
])("a form changes only what was entered: %s", (_case, given, initial, entered, kept) => {
  expect(withEntries(given, initial, entered)).toEqual(kept);
});

test("a form adds its default values, but neither to rows nor in place of what has been stored or removed", () => {
  const given = { a: { b: 1, gone: 1 }, rows: [{}] };
  const initial = { a: { b: 1, gone: 1, c: "default" }, rows: [shown("1", "")], list: [] };
  const added = (value: object) => withDefaults(value, initial, given);
  // Arrays are returned as they are, so the empty row gets no `part`. `list` was never given, so
  // it takes the initial value.
  expect(added(given)).toEqual({ a: { b: 1, gone: 1, c: "default" }, rows: [{}], list: [] });
  // `gone` was given and is now absent, which counts as removed, whereas `c` was never given and
  // gets its default.
  expect(added({ a: { b: 2 }, rows: [], list: [1] })).toEqual({
    a: { b: 2, c: "default" },
    rows: [],
    list: [1],
  });
});

// An empty text is returned before the wrapping in a list, or it would become a choice of its own.
// A text for rows isn't wrapped either, and one that gives no day is shown unchanged.
test.each<[kind: string, field: object, stored: unknown, shown: unknown]>([
  ["text", { type: "string" }, 42, "42"],
  ["day", { type: "string", qvFormat: { dataType: "date" } }, "2025-07-31T00:00:00.000Z", "2025-07-31"],
  ["day", { type: "string", qvFormat: { dataType: "date" } }, "soon", "soon"],
  ["number", { type: "number" }, "soon", "soon"],
  ["choices", { type: "array", items: { type: "string" } }, "hail", ["hail"]],
  ["choices", { type: "array", items: { type: "string" } }, "", ""],
  ["rows", { type: "array", items: { $ref: "row" } }, "hail", "hail"],
  ["rows", { type: "array", items: { $ref: "row" } }, [], null],
])("a field for a %s (%j) is given %j as %j", (_kind, field, stored, shown) => {
  expect(toFieldValue(stored, field)).toEqual(shown);
});

test("a value whose field has become one of another kind blocks nothing until it is changed", () => {
  const problem = (keyword: string, propertyPath: string) => ({ keyword, propertyPath });
  const problems = [
    problem("qvOptions", "/damage"),
    problem("type", "/parts/0/price"),
    problem("type", "/parts/1/price"),
    problem("qvMaximum", "/amount"),
    problem("required", "/region"),
    // A required number that was emptied before the form was saved.
    problem("qvFormat", "/torque"),
  ];
  const initial = { damage: 720, amount: 9e9, torque: "", parts: [{ price: "low" }, { price: "low" }] };
  const entered = { ...initial, parts: [{ price: "low" }, { price: "high" }] };
  // Dropped are `/damage` and the first price, both unchanged and failing only by kind. The second
  // price was changed, a maximum and a required field aren't matters of kind, and the empty
  // `torque` counts as missing.
  expect(blockingProblems(problems, initial, entered)).toEqual(problems.slice(2));
});

test("what is still to be filled in doesn't keep an unfinished form from being saved", () => {
  const entered = { note: null, agreed: false, files: [], parts: [{ price: 9e9 }], amount: 0 };
  const problems = ["/name", "/note", "/agreed", "/files", "/parts/0/part", "/parts/0/price", "/amount"].map(
    (propertyPath) => ({ propertyPath, keyword: "any" }),
  );
  // A file that is still being uploaded would be lost.
  problems.push({ propertyPath: "/files", keyword: "upload" });
  // The first five paths lead to nothing, null, false or an empty list, which all count as not
  // filled in. The amount 0 reads as "0" and so counts as entered.
  expect(problemsOfEntries(problems, entered)).toEqual(problems.slice(5));
});

test("a form hands in what nobody has touched, and what was emptied before as empty", () => {
  const fields = new Map([
    ["city", { type: "string" }],
    ["street", { type: "string" }],
    ["note", { type: "string" }],
    ["urgent", { type: "boolean" }],
    ["parts", { type: "array" }],
    ["team", { type: "array" }],
  ]);
  const shown = { street: "Elm Road", team: ["ann"] };
  // `total` has no field and is left out of every result. `street` and `team` were shown but not
  // entered, so they count as emptied: null for the text, an empty list for the array.
  const states = { given: { city: null, total: 5 }, shown, entered: {} };
  const later = { city: null, street: null, team: [] };
  const all = { ...later, urgent: false, parts: [] };
  expect(handedIn(fields, states, { isUnfinished: true }).formData).toEqual(later);
  // Only a finished form answers for untouched boxes and lists. `note` is a text, so it appears
  // only with blanks.
  expect(handedIn(fields, states, {}).formData).toEqual(all);
  expect(handedIn(fields, states, { withBlanks: true }).formData).toEqual({ ...all, note: null });
});
