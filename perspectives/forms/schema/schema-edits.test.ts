import { expect, test } from "vitest";
import { dataOr } from "#base/result";
import { ControlTypeMapper, type JsonSchema } from "#forms/definition";
import * as edits from "./schema-edits.ts";

const schemasOf = (properties: Record<string, JsonSchema>, more?: JsonSchema): edits.Schemas => ({
  schema: { properties, ...more },
  additionalSchemas: [],
});

test("a renamed grid keeps its place, its rows, its references and its required mark", () => {
  const lines = { name: "lines" };
  const column = { grid: "lines", name: "column1" };
  let schemas = edits.setType(
    schemasOf({ lines: {}, last: {} }, { required: ["lines", "last"] }),
    lines,
    "datagrid",
  );
  schemas = edits.setOptions(schemas, column, [], { dictionaryId: "d" });
  schemas.drawnPaths = ["drawn", "lines.extra"];
  for (const name of ["last", "drawn", "__proto__", "constructor", "a.b", ""])
    expect(edits.renameProperty(schemas, lines, name).ok, name).toBe(false);
  const withDrawn = { ...schemas, schema: { properties: { drawn: {} } } };
  expect(edits.parseSchemas(JSON.stringify(withDrawn), ["lines.extra", "drawn"]).ok).toBe(false);

  schemas = dataOr(edits.renameProperty(schemas, lines, "rows"), schemas);
  expect(Object.keys(schemas.schema.properties ?? {})).toEqual(["rows", "last"]);
  expect(schemas.schema.required).toEqual(["rows", "last"]);
  expect(edits.getOwner(schemas, "rows")?.$id).toMatch(/\/rows$/);
  expect(edits.getReferenceTarget(schemas, { ...column, grid: "rows" })).toEqual({ dictionaryId: "d" });
  expect(edits.renameProperty(schemas, { ...column, grid: "rows" }, "extra").ok).toBe(false);
  expect(edits.removeProperty(schemas, { name: "rows" })).toEqual({
    ...schemasOf({ last: {} }, { required: ["last"] }),
    renames: [{ from: "lines", to: "rows" }, { from: "rows" }],
    drawnPaths: ["drawn", "rows.extra"],
  });
});

test("what a property's choices come from reaches its control", () => {
  const choice = { name: "choice" };
  const list = { type: "array", items: { type: "string" } };
  const typeOf = ({ schema }: edits.Schemas) => {
    const property = schema.properties?.choice ?? {};
    return ControlTypeMapper.getControlTypeAndDataType(property, property).type;
  };
  for (const [property, control] of [
    [{ type: "string" }, "select-box"],
    [{ type: "string", qvFormat: { presentationType: "radiogroup" } }, "radio-group"],
    [list, "multi-select"],
  ] as const) {
    const plain = schemasOf({ choice: property });
    const chosen = edits.setOptions(plain, choice, [], { dictionaryId: "d" });
    expect(typeOf(chosen)).toBe(control);
    expect(edits.setOptions(chosen, choice, [])).toEqual(plain);
  }
  for (const [type, dataSource] of Object.entries({ user: "users", group: "groups" })) {
    const typed = edits.setType(schemasOf({ choice: list }), choice, type);
    expect([typeOf(typed), edits.getReferenceTarget(typed, choice)]).toEqual([
      "user-control",
      { dataSource },
    ]);
  }
});

test("renames and deletions are told in their order, under the names of that moment", () => {
  const grid = { type: "array", qvFormat: { presentationType: "datagrid" }, items: { $ref: "row" } };
  let schemas: edits.Schemas = {
    schema: { properties: { a: {}, x: {}, lines: grid } },
    additionalSchemas: [{ $id: "row", properties: { one: {}, two: {} } }],
  };
  const rename = (address: edits.PropertyAddress, name: string) => {
    schemas = dataOr(edits.renameProperty(schemas, address, name), schemas);
  };
  rename({ name: "a" }, "b");
  rename({ grid: "lines", name: "one" }, "first");
  rename({ name: "lines" }, "rows");
  schemas = edits.removeProperty(schemas, { name: "b" });
  rename({ name: "x" }, "b");
  schemas = edits.removeProperty(schemas, { grid: "rows", name: "first" });
  expect(schemas.renames).toEqual([
    { from: "a", to: "b" },
    { from: "lines.one", to: "lines.first" },
    { from: "lines", to: "rows" },
    { from: "b" },
    { from: "x", to: "b" },
    { from: "rows.first" },
  ]);
});

const list = { type: "array", items: { type: "string" } };

test.each<[JsonSchema, string, string, JsonSchema]>([
  [{ qvMaxLength: 5 }, "maxLength", "12ab", { maxLength: 12 }],
  [{ qvMaxLength: 5, maxLength: 3 }, "maxLength", "", {}],
  [{}, "minimum", "-2.7", { minimum: -2 }],
  [{ type: "number" }, "minimum", "-2.7", { type: "number", minimum: -2.7 }],
  [{}, "minimum", "x", { minimum: 0 }],
  [list, "pattern", "^1", { ...list, items: { type: "string", pattern: "^1" } }],
  [list, "maxItems", "3", { ...list, maxItems: 3 }],
])("%j with %s typed as %j becomes %j", (property, keyword, text, expected) => {
  expect(edits.setKeyword(schemasOf({ a: property }), { name: "a" }, keyword, text)).toEqual(
    schemasOf({ a: expected }),
  );
});

test.each([
  ["{", "Not a valid JSON"],
  ['{"properties": []}', "A schema must be an object with properties"],
  ['{"properties": {"__proto__": {}}}', `"__proto__" can't be the name of a property`],
  ['{"schema": {"properties": {"a": {"pattern": "("}}}}', "The pattern of a isn't a regular expression"],
  [
    '{"properties": {"a": {"qvFormat": {"presentationType": "datagrid"}}}}',
    "No additional schema describes the rows of a",
  ],
])("the schema %s is refused", (text, reason) => {
  expect(edits.parseSchemas(text)).toEqual({ ok: false, reason });
});

test("another program's schema gets fields for its dates and rows, and names what can have none", () => {
  const date = { type: "string", format: "date", title: "Born" };
  const child = { type: "object", properties: { born: date }, required: ["born"] };
  const properties = { born: date, children: { type: "array", items: child }, address: { type: "object" } };
  const schemas = dataOr(edits.parseSchemas(JSON.stringify({ properties })), schemasOf({}));
  const typesOf = (owner?: JsonSchema) => Object.values(owner?.properties ?? {}).map(edits.getShownType);
  expect(typesOf(schemas.schema)).toEqual(["date", "datagrid", "object"]);
  expect(typesOf(edits.getOwner(schemas, "children"))).toEqual(["date"]);
  expect(edits.getOwner(schemas, "children")?.required).toEqual(["born"]);
  expect(edits.getNamesWithoutField(schemas)).toEqual(["address"]);
  expect(edits.parseSchemas(JSON.stringify(schemas))).toEqual({ ok: true, data: schemas });
});
