import { expect, test } from "vitest";
import { applyPick, attributeChoices, editList, type PickedAttribute, readPhase } from "./phases.ts";

const picked: PickedAttribute = {
  option: "type",
  category: "file",
  type: "nw_invoice",
  trait: "nw_review",
  instance: "first",
  attribute: "due",
  system: false,
};

test.each([
  ["baseDate", 1, {}, { baseDate: ["create_time", "TYPE:nw_invoice:properties.due"] }],
  ["baseDate", 0, { type: "cms_any", attribute: "update_time", system: true }, { baseDate: ["update_time"] }],
  [
    "eventTrigger",
    0,
    { option: "trait" },
    { eventRule: "traits.nw_review.first.due", triggerCategory: "file", triggerType: "nw_invoice" },
  ],
  ["taggingAttribute", 0, {}, { taggingAttribute: "properties.due" }],
  [
    "searchRules",
    0,
    {},
    {
      searchRules: [
        { actionType: "SEARCH", category: "file", type: "nw_invoice", attribute: "properties.due" },
      ],
    },
  ],
] as const)("a pick for %s at %i with %j keeps the rest of the phase", (purpose, index, details, changes) => {
  const phase = { baseDate: ["create_time"], years: 10 };
  expect(applyPick(phase, purpose, index, { ...picked, ...details })).toEqual({ ...phase, ...changes });
});

test("a stored phase keeps its other members, and loses what is no entry of a list", () => {
  const phase = { years: 3, baseDate: ["create_time", null], searchRules: [null, { attribute: "name" }] };
  expect(readPhase(phase)).toEqual({
    years: 3,
    baseDate: ["create_time"],
    searchRules: [{ actionType: "SEARCH", category: "", type: "", attribute: "name" }],
  });
});

test.each([
  [-2, 1, "abcx"],
  [-1, 1, "ac"],
  [-3, 1, "bac"],
  [-3, 0, "abc"],
  [-4, 1, "acb"],
  [-4, 2, "abc"],
  [7, 1, "axc"],
])("operation %i on entry %i of abc gives %s", (operation, index, expected) => {
  expect(editList([..."abc"], "x", index, operation).join("")).toBe(expected);
});

test.each([
  ["own", ["due", "name"], ["tags"]],
  ["dates", ["create_time", "due"], []],
  ["system", ["create_time", "due", "labels", "name"], ["tags"]],
] as const)("the picker's mode %s offers %j", (mode, single, repeating) => {
  const choices = attributeChoices(
    [
      { name: "name", system: true },
      { name: "labels", internal: true, repeating: true },
      { name: "tags", repeating: true },
      { name: "due", data_type: "date" },
      { name: "create_time", data_type: "date", system: true },
    ],
    mode,
  );
  expect([choices.single, choices.repeating].map((list) => list.map(({ name }) => name))).toEqual([
    single,
    repeating,
  ]);
});
