/*
 * Checks how the schemas of a form are rewritten with qv keywords, how a design is scaffolded from
 * a schema, and how a form follows later changes of its schema. The tests of changes scaffold a
 * form, give it settings or translations of its own, call modifyFormDefinition, and look at what
 * was kept, adapted or dropped. That function works on the form in place, so anything to be
 * compared with the earlier state has to be cloned before the call. Controls are mostly looked up
 * by property path, where a column has the path of its grid in front, as in items.name.
 */
import { expect, test } from "vitest";
import { type FormDefinition, FormsCommon, type JsonSchema } from "#forms/definition";
import type { ScaffoldOptions, SchemaDefinition } from "../parameters.ts";
import { boundControls, definitionOf, grid, text } from "../testing/schemas.ts";
import { preprocessFormDefinition, preprocessSchemaDefinition } from "./preprocessor.ts";
import { generateUIDesignDef } from "./scaffold.ts";
import { modifyFormDefinition } from "./schema-change.ts";

/**
 * The $id must stay "row", since the tests refer to this schema through grid("row").
 */
const rows = (properties: Record<string, JsonSchema>, required?: string[]) => ({
  additionalSchemas: [{ $id: "row", properties, required }],
});

/**
 * Puts together the form that the designer would start from. English is the default locale, so its
 * texts are in the design itself and only the German ones are kept under localizations.
 */
function scaffold(definition: SchemaDefinition, options?: ScaffoldOptions): FormDefinition {
  const { design, localizations } = generateUIDesignDef(definition, ["en", "de"], options);
  // The clone keeps the form apart from the definition, which some tests use again after the form
  // was made or changed.
  const { schema = {}, additionalSchemas } = structuredClone(definition);
  const de = { design: localizations.de ?? {} };
  return { defaultLocale: "en", content: { schema, additionalSchemas, design, localizations: { de } } };
}

/**
 * Gives the start row and start column of each bound control, so [1, 2] is the second place in the
 * first row.
 */
const cells = (form: FormDefinition) =>
  Object.values(boundControls(form)).map(({ gridChild }) => [
    gridChild?.gridRowStart,
    gridChild?.gridColumnStart,
  ]);

// The pairs show edge cases. A minimum of "5" is text, so it stays as it is and qvMinimum falls
// back to the lowest 32-bit integer, while a maximum of 0 counts as a real limit. Of several enum
// sources, the first entry of anyOf wins. An array takes the enum of its items, and a scale of 0
// isn't replaced by a default.
test.each<[JsonSchema, JsonSchema]>([
  [text({ maxLength: 10 }), text({ qvMaxLength: 10 })],
  [
    { type: "integer", minimum: "5", maximum: 0 },
    { type: "integer", minimum: "5", qvMinimum: -2147483648, qvMaximum: 0 },
  ],
  [{ enum: ["a"], anyOf: [{ enum: ["b"] }, { enum: ["c"] }] }, { qvEnum: ["b"] }],
  [
    { type: "array", items: { enum: ["x"] } },
    { type: "array", qvEnum: ["x"] },
  ],
  [
    text({ qvFormat: { dataType: "currency", scale: 0 } }),
    text({ qvFormat: { dataType: "currency", minDigits: 1, precision: 9, scale: 0, currencyCode: "" } }),
  ],
])("the required property %j becomes %j", (property, expected) => {
  // The definition goes in as JSON text, so this also covers the parsing.
  const definition = preprocessSchemaDefinition(JSON.stringify(definitionOf({ p: property }, {}, ["p"])));
  expect(definition?.schema?.properties?.p).toEqual(expected);
});

test("a translation, or a form's own schema, that repeats a type keeps the limits of the schema below it", () => {
  const layer = () => ({ properties: { age: { type: "integer", title: "Alter" } } });
  const only = { type: "integer" };
  const content = {
    schema: { $id: "person", properties: { age: { type: "integer", minimum: 18 } } },
    formSchema: { properties: { ...layer().properties, only } },
    additionalSchemas: [{ $id: "row", properties: { age: { type: "integer", minimum: 18 } } }],
    additionalFormSchemas: [{ $id: "row", ...layer() }],
    localizations: { de: { schema: layer(), additionalSchemas: [{ $id: "row", ...layer() }] } },
  };
  // The same object is read again below, because the preprocessing changes the form itself.
  const form = { defaultLocale: "en", content };
  preprocessFormDefinition(form);
  const { schema, additionalSchemas } = FormsCommon.generateLocalizedSchemaDefinition(form, "de");
  // The limit of 18 comes from the base schema and the upper limit is the integer default. If the
  // German layer, which repeats the type, got default limits of its own, they would cover the 18
  // when the layers are merged.
  const age = { type: "integer", title: "Alter", qvMinimum: 18, qvMaximum: 2147483647 };
  expect(additionalSchemas?.[0]?.properties).toEqual({ age });
  // The property "only" has no schema below it, so here the full integer range is right. A title
  // of undefined equals a missing one for toEqual.
  expect(schema?.properties).toEqual({ age, only: { ...age, title: undefined, qvMinimum: -2147483648 } });
});

test("the scaffold fills rows with controls of equal height, and stays within the grid", () => {
  const notes = text({ qvFormat: { presentationType: "textarea" } });
  // None of these gets a control: an object, a list without items, a grid whose row schema doesn't
  // exist, and a name with a dot, which would read like the path of a column.
  const unsupported = {
    object: { type: "object" },
    list: { type: "array" },
    lost: grid("missing"),
    "a.b": text(),
  };
  const definition = definitionOf({ a: text(), b: text(), c: text(), notes, ...unsupported, d: text() });
  // The text area is taller than c, so it can't share row 2 and starts in row 3. It takes two
  // rows, which puts d in row 5.
  expect(cells(scaffold(definition))).toEqual([
    [1, 1],
    [1, 2],
    [2, 1],
    [3, 1],
    [5, 1],
  ]);
  expect(cells(scaffold(definition, { gridColumnCount: 1 }))).toEqual([
    [1, 1],
    [2, 1],
    [3, 1],
    [4, 1],
    [6, 1],
  ]);
  const columnsFor = (gridColumnCount: number) =>
    scaffold(definition, { gridColumnCount }).content.design?.controls[2]?.data.runtime.grid?.numberOfColumns;
  // A wish for 3 columns gives 4 and one for 40 gives 12, while 6 is taken as it is.
  expect([3, 6, 40].map(columnsFor)).toEqual([4, 6, 12]);
});

// The masked property occurs both beside the grid and in its rows, so the option is checked at
// both levels.
test("a grid's columns are controls under its table, without masked ones if asked", () => {
  const secret = text({ qvFormat: { masked: true } });
  const definition = definitionOf({ items: grid("row"), secret }, rows({ name: text(), secret }));
  const { content } = scaffold(definition, { excludeEncryptedFields: true });
  // A scaffolded design starts with three controls that belong to no property. The ones for the
  // schema's properties come after them, and a table comes before its columns.
  const [table, ...columns] = content.design?.controls.slice(3).map(({ data }) => data) ?? [];
  expect(table?.runtime.table?.columns).toEqual([]);
  // The last column holds a button and is bound to no property, so its path is empty.
  expect(columns.map(({ runtime }) => [runtime.parentId, runtime.propertyPath, runtime.type])).toEqual([
    [table?.id, "items.name", "text-box"],
    [table?.id, "", "image-button"],
  ]);
  // Translated texts are filed under the ID of the control, not under a property path.
  expect(content.localizations?.de?.design?.[columns[1]?.id ?? ""]).toEqual({ label: { text: "Löschen" } });
});

test("a changed property updates its control, but not its place or a text of the user's own", () => {
  const form = scaffold(definitionOf({ a: text({ title: "A" }), b: text({ title: "B" }), c: text() }));
  const before = structuredClone(boundControls(form));
  // This edit has to come before the texts are recorded, so that the recorded English text of b is
  // "Mine" as well.
  Object.assign(boundControls(form).b?.label ?? {}, { text: "Mine" });
  // The designer has recorded all texts for the default locale.
  const recorded = Object.fromEntries(
    form.content.design?.controls
      .slice(3)
      .map(({ id, data }) => [id, { label: { ...data.runtime.label } }]) ?? [],
  );
  // The form now holds the very object that the test keeps, so the changes can be read from
  // recorded afterwards.
  form.content.localizations = { en: { design: recorded } };
  const properties = {
    a: { type: "boolean", title: "A2" },
    b: text({ title: "B2" }),
    c: text({ title: "C" }),
  };
  modifyFormDefinition(form, definitionOf(properties, {}, ["c"]));
  // The label of a was still the old title "A", so it becomes "A2". The label of b differed from
  // its old title "B" and stays. The label of c, which had no title before, takes the new title.
  expect(Object.values(recorded).map(({ label }) => label.text)).toEqual(["A2", "Mine", "C"]);
  expect(boundControls(form)).toMatchObject({
    a: {
      type: "check-box",
      label: { text: "A2" },
      gridChild: before.a?.gridChild,
      parentId: before.a?.parentId,
    },
    b: { label: { text: "Mine" }, displayName: "B2" },
    c: { required: true },
  });
});

/**
 * These settings make sense for a text only, so they show whether a change of type clears them.
 */
const textSettings = { default: "x", qvMaxLength: 5, qvEnum: ["x"] };

// Each row gives the old property, the new one, the form's own settings before, and those expected
// after. A title survives any of these changes, but a default, limit or enum goes when the kind of
// value changes, also from text to date. From integer to number the default of 1 still fits. When
// a text becomes a repeating list of texts, the settings stay and the default "x" is wrapped as
// ["x"].
test.each<[JsonSchema, JsonSchema, JsonSchema, JsonSchema]>([
  [text(), { type: "integer" }, { ...textSettings, title: "Mine" }, { title: "Mine" }],
  [text(), text({ qvFormat: { dataType: "date" } }), textSettings, {}],
  [{ type: "boolean" }, text(), { default: true, const: true }, {}],
  [text(), text({ title: "New" }), textSettings, textSettings],
  [{ type: "integer" }, { type: "number" }, { default: 1 }, { default: 1 }],
  [
    text(),
    { type: "array", items: text(), qvFormat: { repeating: true } },
    textSettings,
    { ...textSettings, default: ["x"] },
  ],
])("when %j becomes %j, the form's %j becomes %j in each locale", (from, to, own, expected) => {
  const form = scaffold(definitionOf({ a: from }));
  // Each layer gets its own copy, so that adapting the form's settings can't also alter the German
  // ones.
  const layer = (a: JsonSchema) => ({ formSchema: { properties: { a: structuredClone(a) } } });
  Object.assign(form.content, layer(own), { localizations: { de: layer(own) } });
  modifyFormDefinition(form, definitionOf({ a: to }));
  for (const holder of [form.content, form.content.localizations?.de])
    expect(holder?.formSchema).toEqual(layer(expected).formSchema);
});

// Options are matched by value first, and one whose value changed can still be recognized by its
// text. The steps below build on each other, since they all change the same form.
test("a form's own options, translations and default follow the options of the schema", () => {
  const options = (texts: Record<string, string>) =>
    Object.entries(texts).map(([value, text]) => ({ value, text }));
  const form = scaffold(
    definitionOf({ a: text({ qvOptions: options({ hail: "Hail", fire: "Fire", wet: "Water" }) }) }),
  );
  const layer = (qvOptions: JsonSchema["qvOptions"], more?: JsonSchema) => ({
    properties: { a: { qvOptions, ...more } },
  });
  const { content } = form;
  // The form leaves out "wet" and has its own order, text and default, and all of these must be
  // respected later.
  content.formSchema = layer(options({ fire: "Flames", hail: "Hail" }), { default: "hail" });
  const german = layer(options({ hail: "Hagel", fire: "Feuer", wet: "Wasser" }));
  Object.assign(content.localizations?.de ?? {}, { schema: structuredClone(german), formSchema: german });

  const change = (qvOptions: JsonSchema["qvOptions"]) =>
    modifyFormDefinition(form, definitionOf({ a: text({ qvOptions }) }));
  change(options({ storm: "Storm", fire: "Blaze", water: "Water" }));
  // "Feuer" stays because the value "fire" does, although its schema text is now "Blaze". "Wasser"
  // moves from "wet" to "water" because both have the schema text "Water". "Storm" is new, so it
  // comes last and untranslated.
  const expected = layer(options({ fire: "Feuer", water: "Wasser", storm: "Storm" }));
  // "hail" is gone from the schema, so the form loses that option and the default that named it.
  // "water" isn't added, because the form had left out its predecessor "wet".
  expect(content.formSchema).toEqual(layer(options({ fire: "Flames", storm: "Storm" })));
  expect(content.localizations?.de).toMatchObject({ schema: expected, formSchema: expected });
  change(undefined);
  expect(content.localizations?.de?.formSchema).toEqual({ properties: { a: {} } });
  // The schema has no options at this point, so the form may have its own. Once the schema defines
  // some, "own" is no longer a valid value and goes, together with the default.
  content.formSchema = layer(options({ own: "Own" }), { default: "own" });
  change(options({ hail: "Hail" }));
  expect(content.formSchema).toEqual(layer(options({ hail: "Hail" })));
});

test("changed row schemas reach the columns, and a removed property leaves nothing behind", () => {
  const form = scaffold(
    definitionOf({ items: grid("row"), a: text() }, rows({ name: text(), size: text() })),
  );
  const { content } = form;
  content.formSchema = { properties: { a: { title: "A" } }, required: ["a"] };
  // The property "size" is missing here, so its column has to disappear, while "name" gets a title
  // and becomes required.
  const changed = rows({ name: text({ title: "Name" }) }, ["name"]);
  modifyFormDefinition(form, definitionOf({ items: grid("row"), a: text() }, changed));
  expect(content.additionalSchemas).toEqual(changed.additionalSchemas);
  expect(Object.keys(boundControls(form))).toEqual(["items", "items.name", "a"]);
  expect(boundControls(form)["items.name"]).toMatchObject({ required: true, label: { text: "Name" } });

  modifyFormDefinition(form, definitionOf({}));
  // Only the three controls that belong to no property are left, so the button column went with
  // its table.
  expect(content.design?.controls).toHaveLength(3);
  // The German design is empty too, which shows that the translated texts of removed controls are
  // deleted with them.
  expect([content.formSchema, content.localizations]).toEqual([
    { properties: {}, required: [] },
    { de: { design: {} } },
  ]);
});

test("what the form said of a grid's rows goes when the grid becomes another field", () => {
  const form = scaffold(definitionOf({ items: grid("row") }, rows({ name: text() })));
  const { content } = form;
  // This entry is about the schema "row", which no property uses after the change.
  content.additionalFormSchemas = [{ $id: "row", required: ["name"] }];
  modifyFormDefinition(form, definitionOf({ items: text() }));
  expect(content.additionalFormSchemas).toEqual([]);
});

test("a field that was drawn in the designer doesn't follow a property of its name in the schema", () => {
  const form = scaffold(definitionOf({ a: text(), b: text() }));
  const { content } = form;
  // The changed schemaId alone makes this control count as drawn in the designer, although it was
  // scaffolded.
  Object.assign(boundControls(form).a ?? {}, { schemaId: "" });
  const layer = { formSchema: { properties: { a: textSettings }, required: ["a"] } };
  Object.assign(content, structuredClone(layer));
  const drawn = structuredClone(boundControls(form).a);
  // In the first round the schema has a property of the same name with a new title, in the second
  // it has none. The drawn field must ignore both, while b, which does belong to the schema, goes
  // in the second round.
  for (const properties of [{ a: text({ title: "New" }), b: text() }, {} as Record<string, JsonSchema>]) {
    modifyFormDefinition(form, definitionOf(properties));
    expect(boundControls(form).a).toEqual(drawn);
    expect(content).toMatchObject(layer);
  }
  expect(Object.keys(boundControls(form))).toEqual(["a"]);
  expect(content.schema.properties).toEqual({});
});

test("a renamed property keeps its controls, settings and translations, also in a renamed grid", () => {
  const form = scaffold(definitionOf({ a: text(), items: grid("row"), c: text() }, rows({ name: text() })));
  const { content } = form;
  const controls = structuredClone(boundControls(form));
  // A condition holds the path twice, in the expression and in its components, and a rename must
  // reach both.
  const reads = (path: string) => {
    const components = [
      { type: "condition", value: "is equal to" },
      { type: "property", value: path },
    ];
    return { constraints: { 1: { type: "feel", expression: `? = get value(data, "${path}")`, components } } };
  };
  const layer = (first: string, column: string, $id: string) => ({
    formSchema: {
      properties: { [first]: { qvMaxLength: 5 }, c: { qvExpressions: reads(first) } },
      required: [first],
    },
    additionalFormSchemas: [{ $id, properties: { [column]: { title: "Mine" } } }],
  });
  Object.assign(content, layer("a", "name", "row"), { localizations: { de: layer("a", "name", "row") } });
  // Renames apply in order, so the column is addressed through the new name of its grid:
  // lines.name, not items.name.
  const renames = [
    { from: "a", to: "b" },
    { from: "items", to: "lines" },
    { from: "lines.name", to: "lines.title" },
  ];
  const additionalSchemas = [{ $id: "line", properties: { title: text() } }];
  const renamed = { b: text(), lines: grid("line"), c: text({ title: "C" }) };
  modifyFormDefinition(form, definitionOf(renamed, { additionalSchemas, renames }));

  const { b, lines, "lines.title": title, ...others } = boundControls(form);
  // They have no titles.
  expect([b?.label?.text, title?.title?.text ?? title?.label?.text]).toEqual(["b", "title"]);
  // Position and parent are unchanged, so the controls were kept and not made anew.
  expect([b?.gridChild, lines?.gridChild, title?.parentId, Object.keys(others)]).toEqual([
    controls.a?.gridChild,
    controls.items?.gridChild,
    controls["items.name"]?.parentId,
    ["c"],
  ]);
  // The settings for the rows have moved from the $id "row" to "line", and the condition of c now
  // reads b.
  expect(content).toMatchObject(layer("b", "title", "line"));
  expect(content.localizations?.de).toMatchObject(layer("b", "title", "line"));
});

test("a property that gets the name of a deleted one keeps only its own control and settings", () => {
  const form = scaffold(definitionOf({ a: text(), b: text() }));
  const { b } = structuredClone(boundControls(form));
  const formSchema = { properties: { a: { qvMaxLength: 5 }, b: { title: "Mine" } }, required: ["a"] };
  Object.assign(form.content, { formSchema });
  modifyFormDefinition(form, definitionOf({ a: text() }, { renames: [{ from: "b", to: "a" }] }));
  // The controls are filtered directly, because boundControls is keyed by path and would hide a
  // second control for "a".
  const bound = form.content.design?.controls.filter(({ data }) => data.runtime.propertyPath);
  expect(bound).toMatchObject([{ data: { runtime: { propertyPath: "a", gridChild: b?.gridChild } } }]);
  // The old limit and the required mark belonged to the deleted a. Only the title, which b brought
  // along, is left.
  expect(form.content.formSchema).toEqual({ properties: { a: { title: "Mine" } }, required: [] });
});

// A rename without "to" is a deletion. In the third case a becomes c, b becomes a, and then that a
// is deleted, so the controls of both are gone: c isn't in the new schema, and b passed its
// control to the deleted name.
test.each<[string, SchemaDefinition["renames"], controls: string[]]>([
  ["deleted", [{ from: "a" }], ["b", "lines", "lines.one", "lines.two"]],
  [
    "deleted, and its new name too",
    [{ from: "a", to: "c" }, { from: "c" }],
    ["b", "lines", "lines.one", "lines.two"],
  ],
  [
    "deleted after b had its name",
    [{ from: "a", to: "c" }, { from: "b", to: "a" }, { from: "a" }],
    ["lines", "lines.one", "lines.two"],
  ],
  ["a column", [{ from: "lines.one" }], ["a", "b", "lines", "lines.two"]],
  ["a grid", [{ from: "lines" }], ["a", "b"]],
])("a property that is %s passes nothing to a later one of its name", (_, renames, controls) => {
  // The new definition has the same properties as the old one. A name that was deleted on the way
  // therefore stands for a new property, which gets neither the old control nor the old settings.
  const properties = { a: text(), b: text(), lines: grid("row") };
  const more = rows({ one: text(), two: text() });
  const form = scaffold(definitionOf(properties, more));
  const own = {
    formSchema: { properties: { a: { title: "Mine" } } },
    additionalFormSchemas: [{ $id: "row", properties: { one: { title: "Mine" } } }],
  };
  Object.assign(form.content, structuredClone(own));
  modifyFormDefinition(form, definitionOf(properties, { ...more, renames }));
  expect(Object.keys(boundControls(form))).toEqual(controls);
  const { formSchema, additionalFormSchemas } = form.content;
  expect(Boolean(formSchema?.properties?.a)).toBe(controls.includes("a"));
  expect(Boolean(additionalFormSchemas?.[0]?.properties?.one)).toBe(controls.includes("lines.one"));
  // The schema itself still has all properties, whether or not they have a control.
  expect(form.content.schema).toEqual(definitionOf(properties).schema);
});

test("a control that becomes a table gets columns, and loses them again", () => {
  const form = scaffold(definitionOf({ items: text() }));
  modifyFormDefinition(form, definitionOf({ items: grid("row") }, rows({ name: text() })));
  expect(Object.keys(boundControls(form))).toEqual(["items", "items.name"]);
  modifyFormDefinition(form, definitionOf({ items: text() }));
  // The list has exactly one entry, so the columns are gone, including the button that is bound to
  // nothing.
  expect(form.content.design?.controls.slice(3)).toMatchObject([
    { data: { designer: { isContainer: false }, runtime: { type: "text-box", label: { text: "items" } } } },
  ]);
});

test("a translated label follows its property's translation, unless it is one of its own", () => {
  const german = (title: string) => ({ de: { schema: { properties: { a: { title }, b: { title } } } } });
  const properties = { a: text(), b: text() };
  const form = scaffold(definitionOf(properties));
  const [a = "", b = ""] = form.content.design?.controls.slice(3).map(({ id }) => id) ?? [];
  // The label of a equals the German title "Alt" and so follows it to "Neu". The label of b
  // differs from that title, so it counts as the user's own.
  const design = { [a]: { label: { text: "Alt" } }, [b]: { label: { text: "Eigen" } } };
  form.content.localizations = { de: { ...german("Alt").de, design } };
  modifyFormDefinition(form, definitionOf(properties, { localizations: german("Neu") }));
  expect(Object.values(design).map(({ label }) => label.text)).toEqual(["Neu", "Eigen"]);
});
