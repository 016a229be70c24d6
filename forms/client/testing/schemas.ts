/*
 * Short builders for form tests: property schemas go into a form's schema, which goes into the
 * parameters that create the form. Another helper indexes the runtime settings of a finished
 * definition's controls by property path.
 */
import type { FormDefinition, JsonSchema } from "#forms/definition";
import type { CreateFormParameters, SchemaDefinition } from "../parameters.ts";

export const text = (more?: JsonSchema): JsonSchema => ({ type: "string", ...more });

export const grid = ($ref: string): JsonSchema => ({
  type: "array",
  items: { $ref },
  qvFormat: { presentationType: "datagrid" },
});

/**
 * `more` is spread last, so a `schema` in it replaces the whole schema built here, `properties`
 * and `required` included.
 */
export const definitionOf = (
  properties: Record<string, JsonSchema>,
  more?: SchemaDefinition,
  required: string[] = [],
): SchemaDefinition => ({
  defaultLocale: "en",
  schema: { $id: "root", type: "object", properties, required },
  ...more,
});

/**
 * The default schema is built anew for each call, so forms don't share one object.
 */
export const newForm = (name: string, schema = definitionOf({ title: text() })): CreateFormParameters => ({
  namespace: "test",
  name,
  displayName: name,
  description: "",
  schema,
});

/** The runtime settings of a form's bound controls, by property path. */
export const boundControls = ({ content }: FormDefinition) =>
  Object.fromEntries(
    (content.design?.controls ?? [])
      .filter(({ data }) => data.runtime.propertyPath)
      .map(({ data }) => [data.runtime.propertyPath, data.runtime]),
  );
