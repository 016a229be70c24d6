/** Shorthands for the schemas that the designer writes by hand. */
import { type JsonSchema, schemaBase } from "#forms/definition";

type SchemaGroup = "ui/1.0.0" | "ui/2.0.0" | "designer/1.0.0" | "schema-validation/1.0.0";

/**
 * schemaIdOf("designer/1.0.0", "PropertyModel") gives schemaBase followed by
 * "/kzr/mirn/designer/1.0.0/PropertyModel".
 */
export const schemaIdOf = (group: SchemaGroup, name: string): string =>
  `${schemaBase}/kzr/mirn/${group}/${name}`;

/**
 * The keywords are spread last, so a type among them would replace "string".
 */
export const text = (keywords?: JsonSchema): JsonSchema => ({ type: "string", ...keywords });

export const integer = (keywords?: JsonSchema): JsonSchema => ({ type: "integer", ...keywords });

/**
 * Only undefined leaves the default out: flag(false) still writes default: false, while flag()
 * writes none.
 */
export const flag = (initial?: boolean): JsonSchema => ({
  type: "boolean",
  ...(initial !== undefined && { default: initial }),
});

export const listOf = (items: JsonSchema, keywords?: JsonSchema): JsonSchema => ({
  type: "array",
  items,
  ...keywords,
});

/** An object without other keys than `properties`. */
export const closedObject = (properties: Record<string, JsonSchema>, keywords?: JsonSchema): JsonSchema => ({
  type: "object",
  properties,
  additionalProperties: false,
  ...keywords,
});
