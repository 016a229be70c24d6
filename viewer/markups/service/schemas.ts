import { compileSchema, type JsonSchema, type SchemaNode } from "json-schema-library";
import { markupVersion } from "../model/markup.ts";
import { toolOf, tools } from "../tools/registry.ts";

const [text, number, flag] = [{ type: "string" }, { type: "number" }, { type: "boolean" }];
const listOf = (items: JsonSchema, limits?: JsonSchema) => ({ type: "array", items, ...limits });
const each = (names: string, schema: JsonSchema) =>
  Object.fromEntries(names.split(/\s+/).map((name) => [name, schema]));
const numbers = (names: string) => ({
  type: "object",
  required: names.split(" "),
  properties: each(names, number),
});

/** The fields of the service form, but for a group's children. The markup queries select exactly these. */
export const markupFields: Record<string, JsonSchema> = {
  ...each(
    `id type version source author title hyperlink parent root groupId category fill color font foregroundColor
    backgroundColor text comment redactionColor takeoffColor system units takeoff stampName stampCategoryName
    rasterUri urn dataImage name mimeType encoding`,
    text,
  ),
  ...each("createdTimeStamp modifiedTimeStamp bitDepth byteSize", number),
  ...each("size scale stampHeightInches stampToInches imageWidth imageHeight", {
    ...number,
    exclusiveMinimum: 0,
  }),
  ...each("deleted inline italic bold underline", flag),
  ...each("exportMetadata add status", {}),
  ...each("pageExtents stampExtents", numbers("llx lly urx ury")),
  ...each("rectangles adds peeks", listOf(listOf(numbers("x y"), { minItems: 4, maxItems: 4 }))),
  page: { type: "integer", minimum: 0 },
  precision: { type: "integer", minimum: 0, maximum: 10 },
  measureType: { enum: ["length", "area", "count"] },
  tags: { type: "array" },
  reasons: listOf(text),
  points: listOf(numbers("x y")),
  matrix: listOf(number, { minItems: 6, maxItems: 6 }),
  stroke: {
    type: "object",
    required: ["color"],
    properties: { ...each("color style", text), width: number },
  },
};

const schemaWith = (required: string[] = []): JsonSchema => ({
  type: "object",
  required: ["id", "type", ...required],
  properties: { ...markupFields, markups: { type: "array" } },
});

const schemas = new Map(
  Object.keys(tools).map((type) => [`${type}-${markupVersion}`, schemaWith(toolOf(type).storage?.required)]),
);
const compiled = new Map<string, SchemaNode>();

export const markupSchemaValidator = {
  /** What is wrong with a markup by the schema "<type>-<version>". Without one, only the fields' types count. */
  validate(key: string, markup: unknown): string[] {
    const name = schemas.has(key) ? key : "";
    const schema = compiled.get(name) ?? compileSchema(schemas.get(name) ?? schemaWith());
    compiled.set(name, schema);
    return schema.validate(markup).errors.map(({ message }) => message);
  },
};
