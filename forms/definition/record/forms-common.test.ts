/*
 * Checks what the form helpers return and that they leave their input alone. Most tests start from
 * `form()`, which builds an equal but separate definition on each call, so comparing a used
 * definition with a new `form()` shows whether a helper wrote into it. The schema tests cover
 * merging and locale choice, the design tests cover texts and the walk along `parentId`, and the
 * last test covers the data of a new row.
 */
import { expect, test } from "vitest";
import { createFormControlConfig } from "./design-control.ts";
import type { FormDefinition } from "./form-definition.ts";
import * as FormsCommon from "./forms-common.ts";
import { getLabelConfig } from "./forms-config.ts";

/**
 * A model without a property path becomes a container; a bound one becomes a field with a label.
 * The path tests rely on this split, because only containers are searched for children.
 */
function model(id: string, parentId: string, propertyPath = "") {
  const control = createFormControlConfig("any", propertyPath === "", id);
  // For an unbound model the last argument is the empty string, which `Object.assign` skips, so
  // that control gets no label.
  Object.assign(
    control.runtime,
    { parentId, propertyPath },
    propertyPath && { label: getLabelConfig("Base") },
  );
  // The fixed id replaces the random one from `createFormControlConfig`. Without it, two calls of
  // `form()` would never be equal and `parentId` could not name its parent.
  return FormsCommon.toModel({ ...control, id });
}

/**
 * The German overlay is uneven on purpose of coverage: `one` has its own display name, `two` has
 * only its property's title, and `root` has a label text but no label to hold it.
 */
const form = (): FormDefinition => ({
  defaultLocale: "en",
  content: {
    schema: {
      $id: "S",
      title: "Model",
      required: ["a"],
      properties: { a: { title: "A" }, address: { $ref: "Address" } },
    },
    formSchema: {
      title: "Form",
      required: ["b"],
      additionalProperties: false,
      properties: { a: { qvEnum: [1] } },
    },
    additionalSchemas: [{ $id: "Address", properties: { street: { title: "Street" } } }],
    additionalFormSchemas: [{ $id: "Extra" }],
    design: {
      controls: [model("root", ""), model("one", "root", "a"), model("two", "root", "address.street")],
    },
    localizations: {
      de: {
        schema: { properties: { a: { title: "Ä" } } },
        additionalSchemas: [{ $id: "Address", properties: { street: { title: "Straße" } } }],
        design: { one: { displayName: "Eins" }, root: { label: { text: "Nichts" } } },
      },
    },
  },
});

// Each record passes the checks that run before its own fault, since only the first fault is
// thrown. A null list is refused because destructuring defaults replace undefined only.
test.each([
  [null, "Form definition is invalid"],
  [{ content: { schema: [] } }, "Schema is invalid"],
  [{ content: { schema: {}, formSchema: null } }, "Form schema is invalid"],
  [{ content: { schema: {}, additionalSchemas: [null] } }, "Additional schemas are invalid"],
  [{ content: { schema: {}, additionalFormSchemas: null } }, "Additional form schemas are invalid"],
  [{ content: { schema: {} }, defaultLocale: "" }, "Default locale is required"],
])("%j is refused", (definition, message) => {
  // An `Error` object makes `toThrow` compare the whole message, where a string would also accept
  // a part of it.
  expect(() => FormsCommon.checkFormDefinitionIsValid(definition)).toThrow(new Error(message));
});

test("schemas merge with the form schemas and exactly the locale's overlay, into a copy", () => {
  const definition = form();
  const german = FormsCommon.generateLocalizedSchemaDefinition(definition, "de");
  // The model schema keeps its title over the form's "Form", `required` is the union of both
  // lists, and the form's `additionalProperties` isn't carried over. `Extra` has no model schema
  // to overlay, so it is added as it stands.
  expect(german).toEqual({
    locale: "de",
    schema: {
      $id: "S",
      title: "Model",
      required: ["a", "b"],
      properties: { a: { title: "Ä", qvEnum: [1] }, address: { $ref: "Address" } },
    },
    additionalSchemas: [{ $id: "Address", properties: { street: { title: "Straße" } } }, { $id: "Extra" }],
  });
  // Writing to a nested list of the result would show up in the definition if the merge shared
  // `qvEnum` with it.
  german.schema?.properties?.a?.qvEnum?.push(2);
  expect(definition).toEqual(form());
  // A locale must match exactly: "de-AT" doesn't fall back to "de", and "__proto__" must not pick
  // up an inherited object as an overlay.
  for (const locale of ["de-AT", "__proto__"])
    expect(FormsCommon.generateLocalizedModelSchemaDefinition(definition, locale).schema).toEqual(
      definition.content.schema,
    );
  expect(FormsCommon.generateLocalizedFormSchemaDefinition(definition)).toEqual({
    locale: "en",
    schema: definition.content.formSchema,
    additionalSchemas: [{ $id: "Extra" }],
  });
});

test("controls take the texts of their properties, then their own", () => {
  const definition = form();
  const { controls } = FormsCommon.generateLocalizedDesign(definition, "de");
  // `one` gets "Ä" for both texts from its property, then "Eins" replaces the display name alone.
  // `two` finds "Straße" through the `$ref` of `address`. `root` doesn't gain a label.
  expect(controls.map(({ data }) => [data.runtime.displayName, data.runtime.label?.text])).toEqual([
    ["root", undefined],
    ["Eins", "Ä"],
    ["Straße", "Straße"],
  ]);
  expect(definition).toEqual(form());
  // An empty control list doesn't count as a design, and no fallback is passed here.
  definition.content.design = { controls: [] };
  expect(() => FormsCommon.generateLocalizedDesign(definition, "de")).toThrow("Design is invalid");
});

test("property paths are collected through containers only, also around a cycle", () => {
  // `root` and `box` name each other as parent. `inField` hangs below a field and `orphan` below
  // nothing, so "c" and "d" stay out.
  const controls = [
    model("root", "box"),
    model("box", "root"),
    model("last", "root", "b"),
    model("first", "box", "a"),
    model("again", "root", "a"),
    model("inField", "last", "c"),
    model("orphan", "gone", "d"),
  ];
  // The walk goes down into `box` before it reaches `last`, which puts "a" first; the second "a"
  // is dropped.
  expect(FormsCommon.getPropertyPathsFromDesign({ controls })).toEqual(["a", "b"]);
  // Bare controls have no `schemaId` of a control model, so the search for models finds none and
  // the path list is empty.
  const old = { controls: controls.map(({ data }) => data) };
  expect([FormsCommon.isOldDesign(old), FormsCommon.getPropertyPathsFromDesign(old)]).toEqual([true, []]);
});

test("a new row gets its defaults, also when its schema refers to itself", () => {
  const address = {
    $id: "Address",
    type: "object",
    properties: { land: { type: "string", default: "DE" } },
  };
  const row = {
    $id: "https://a.example/Row",
    type: "object",
    required: ["name"],
    properties: {
      name: { type: "string" },
      tags: { type: "array", minItems: 2, items: { type: "string" }, default: [] },
      address: { $ref: address.$id },
      next: { $ref: "https://a.example/Row" },
    },
  };
  const options = { includeOptionalProperties: true, initialValues: false, removeUndefinedFromArrays: true };
  // `row` is also passed among the additional schemas, where it is skipped because its `$id` is
  // that of the main schema.
  expect(FormsCommon.generateDataFromSchema(row, [row, address], options)).toMatchObject({
    tags: [],
    address: { land: "DE" },
  });
  const consent = { properties: { agreed: { type: "boolean", const: true } } };
  // A constant of true must not tick the box in new data; either false or a missing value will do.
  expect(FormsCommon.generateDataFromSchema(consent, [], options).agreed).toBeFalsy();
  // The default list in the caller's schema must still be empty, as the library works on a copy.
  expect(row.properties.tags.default).toEqual([]);
  // Without options, optional properties are left out and the required `name` gets the initial
  // value of a string.
  expect(FormsCommon.generateDataFromSchema(row, [address])).toEqual({ name: "" });
});
