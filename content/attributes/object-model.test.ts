import { expect, test } from "vitest";
import { buildModel, editedMembers, storedValues, type TraitEntry } from "./object-model.ts";
import { attribute } from "./testing.ts";

const trait = (definition: string, name: string, isNew = false): TraitEntry => ({
  definition,
  name,
  noDelete: false,
  isNew,
});

const traitAttributes = [attribute("string", { name: "b__c" }), attribute("boolean", { name: "done" })];

const parts = {
  own: [attribute("string", { name: "name" })],
  attributes: [
    attribute("integer", { name: "count__all" }),
    attribute("decimal", { name: "rate", defaultValue: 19 }),
    attribute("string", { name: "note" }),
  ],
  attributesOfTrait: () => traitAttributes,
};

test("keys join their paths, and fields find their way back where names hold the same sign", () => {
  const traits = [trait("a__b", "c"), trait("a", "b__c")];
  const model = buildModel({ ...parts, traits, isNew: false });
  expect([...model.keys()]).toEqual([
    "name",
    "properties__count__all",
    "properties__rate",
    "properties__note",
    "traits__a__b__c__b__c",
    "traits__a__b__c__done",
    "traits__a__b__c__b__c_",
    "traits__a__b__c__done_",
  ]);
  const object = {
    name: "x",
    properties: { count__all: 7, rate: null },
    traits: { a__b: { c: { b__c: "one" } }, a: { b__c: { b__c: "two", done: true } } },
  };
  const values = storedValues(model, object);
  expect(Object.values(values)).toEqual(["x", "7", "", "", "one", null, "two", true]);

  const changed = ["properties__count__all", "traits__a__b__c__b__c_"];
  const edited = { ...values, properties__count__all: "", traits__a__b__c__b__c_: "three" };
  expect(editedMembers({ model, values: edited, changed, traits, removedTraits: [trait("d", "e")] })).toEqual(
    {
      properties: { count__all: null },
      traits: { a: { b__c: { b__c: "three" } }, d: { e: null } },
    },
  );
});

test("an attribute may be called like a member that all objects have", () => {
  const attributes = [attribute("string", { name: "constructor" })];
  const model = buildModel({ ...parts, attributes, traits: [], isNew: false });
  const values = storedValues(model, { properties: {} });
  expect(values).toMatchObject({ properties__constructor: "" });
  const edited = { ...values, properties__constructor: "Otis" };
  const changed = ["properties__constructor"];
  const { properties } = editedMembers({ model, values: edited, changed, traits: [], removedTraits: [] });
  expect(Object.entries(properties ?? {})).toEqual([["constructor", "Otis"]]);
});

test("a new object tells its values; an empty number stays empty, also where there is a default", () => {
  const traits = [trait("review", "first", true)];
  const model = buildModel({ ...parts, traits, isNew: true });
  const values = storedValues(model, { name: "x" });
  const tell = (edits: object) =>
    editedMembers({ model, values: { ...values, ...edits }, changed: [], traits, removedTraits: [] });
  const reviewed = { traits: { review: { first: { done: false } } } };
  expect(tell({})).toEqual({ name: "x", properties: { rate: 19 }, ...reviewed });
  expect(tell({ properties__rate__decimal: "", properties__count__all__integer: "3" })).toEqual({
    name: "x",
    properties: { rate: null, count__all: 3 },
    ...reviewed,
  });
});

test("what was entered for one type isn't taken for another type's attribute of the same name", () => {
  const keysWith = (note: ReturnType<typeof attribute>) =>
    [...buildModel({ ...parts, attributes: [note], traits: [], isNew: true }).keys()].at(-1);
  const text = attribute("string", { name: "note" });
  const others = [attribute("boolean", { name: "note" }), { ...text, repeating: true }];
  expect(others.map(keysWith)).not.toContain(keysWith(text));
  expect(keysWith({ ...text, displayName: "Remark" })).toBe(keysWith(text));
});
