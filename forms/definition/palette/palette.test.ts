/*
 * Builds a real palette once and checks the controls that schema properties become. The tables of
 * cases go through the build helper, which fixes the path, the required flag and the schema id, so
 * each case states just a property and the settings that matter. Separate tests cover the
 * independence of two palettes, the error for a missing type and the layout of a grid's columns.
 */
import { expect, test } from "vitest";
import { ROW_ID } from "#forms/protocol";
import type { JsonSchema } from "../schema.ts";
import { getControlFromSchemaProperty } from "./control-type-mapper.ts";
import { buildAvailableComponents, type LocalizationService } from "./palette.ts";
import type { PaletteTexts } from "./type-defaults.ts";

/** Each text is its own key. */
const texts = new Proxy({}, { get: (_, key) => key }) as PaletteTexts;
const palette = buildAvailableComponents(texts);
/**
 * The path ends in street, so an untitled property is labelled street.
 */
const build = (property: JsonSchema, service?: LocalizationService, from = palette) =>
  getControlFromSchemaProperty("a.street", property, false, "S", from, service);
const text = (qvFormat: JsonSchema["qvFormat"], more?: JsonSchema) => ({ type: "string", qvFormat, ...more });

test("two palettes of 36 controls share no id and no record", () => {
  const both = [...palette, ...buildAvailableComponents(texts)];
  const records = (value: unknown): unknown[] =>
    typeof value === "object" && value ? [value, ...Object.values(value).flatMap(records)] : [];
  // Two palettes of 36 make 72 distinct ids, each a c and 32 hexadecimal digits.
  expect(new Set(both.map(({ id }) => /^c[\da-f]{32}$/.exec(id)?.[0])).size).toBe(72);
  // A Set compares records by identity, so one shared between two controls or palettes would make
  // it smaller than the list.
  expect(new Set(records(both)).size).toBe(records(both).length);
});

test.each<[JsonSchema, object]>([
  [{ type: "string" }, { type: "text-box", dataType: "string", label: { text: "street" }, schemaId: "S" }],
  [text({ dataType: "date" }, { qvEnum: [] }), { type: "select-box" }],
  [text({ presentationType: "radiogroup" }, { qvEnum: [] }), { type: "radio-group" }],
  [
    text({ dataType: "datetime", placeholder: "When" }),
    { dataType: "dateTime", useDefaultPlaceholder: false },
  ],
  [
    text({ dataType: "currency" }),
    { dataType: "currency", input: { alignment: "end" }, useDefaultPlaceholder: true },
  ],
  [
    text({ presentationType: "user", dataType: "userorgroup" }),
    { user: { showUsers: true, showGroups: true } },
  ],
  [{ type: "boolean", qvFormat: { presentationType: "toggle" } }, { type: "toggle-switch" }],
  [
    { type: "array", items: { type: "integer", readOnly: true }, qvFormat: { repeating: true } },
    { dataType: "integer", repeating: true, readOnly: true },
  ],
])("the control of %j", (property, runtime) => {
  // Matches the listed settings only; a case says nothing about the others.
  expect(build(property).runtime).toMatchObject(runtime);
});

test("a type that the palette lacks is named", () => {
  // The message ends after the equals sign because a rich text property has no data type.
  expect(() => build(text({ presentationType: "richtext" }), {}, [])).toThrow(
    "No component found for type=richtext-editor dataType=",
  );
});

// The delete column takes 10 of 100. Four columns share 90 as 22 each plus 2 for the first; of
// seven, five remain with 18 each.
test.each([
  [4, ["24", "22", "22", "22", "10"]],
  [7, ["18", "18", "18", "18", "18", "10"]],
])("a grid of %i properties shares its width with the delete column", (count, widths) => {
  const grid = { type: "array", items: { $ref: "Row" }, qvFormat: { presentationType: "datagrid" } };
  const cells = Array.from({ length: count }, (_, index) => [`p${index}`, { type: "string", title: "Base" }]);
  // Object.fromEntries makes __proto__ an own property. The first three entries must all be
  // dropped without using up a column's place, or the widths would differ.
  const properties = Object.fromEntries([[ROW_ID, {}], ["__proto__", {}], ["nested", grid], ...cells]);
  const table = build(grid, {
    additionalSchemas: [{ $id: "Row", required: ["p0"], properties }],
    // Only the first column has a translation, looked up by its full path under the table's; it
    // must win over the title Base.
    getLocalizedProperty: (path) => (path === "a.street.p0" ? { title: "Erste" } : undefined),
  });
  const columns = table.runtime.table?.columns ?? [];
  expect(columns.map(({ runtime }) => runtime.width.value)).toEqual(widths);
  expect(columns[0]?.runtime).toMatchObject({
    propertyPath: "a.street.p0",
    required: true,
    schemaId: "Row",
    label: { text: "Erste" },
  });
  // The service offers no interface texts, so the label falls back to the English word.
  expect(columns.at(-1)).toMatchObject({
    id: `${table.id}_delete_column_action`,
    runtime: { parentId: table.id, label: { text: "Delete" } },
  });
});
