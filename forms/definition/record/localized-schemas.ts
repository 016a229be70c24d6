/** The schemas of a form for one locale: model schema, form schema and the locale's overlays, merged. */
import { type MergeOptions, mergeObjects } from "../merge.ts";
import { findSchemaWithId, type JsonSchema } from "../schema.ts";
import { deepCopy, getPropertyObject, isNonEmptyString, isValidObject } from "../values.ts";
import { checkFormDefinitionIsValid, type FormDefinition, type FormSchemas } from "./form-definition.ts";

export interface LocalizedSchemaDefinition {
  locale: string;
  /** Absent only from the form variant of a form without a form schema. */
  schema?: JsonSchema;
  /** Absent when there are none. */
  additionalSchemas?: JsonSchema[];
}

type Locale = string | null | undefined;

const formSchemaMerge: MergeOptions = {
  excludeKeys: ["additionalProperties"],
  excludeRootKeys: ["$id", "title", "type"],
  mergeArrays: ["required", { property: "qvExternalReferences", uniqueKeys: ["propertyPath"] }],
};

export function generateLocalizedSchemaDefinition(definition: FormDefinition, locale?: Locale) {
  return generate(definition, locale, (schemas) => schemas);
}

export function generateLocalizedModelSchemaDefinition(definition: FormDefinition, locale?: Locale) {
  return generate(definition, locale, ({ schema, additionalSchemas }) => ({ schema, additionalSchemas }));
}

export function generateLocalizedFormSchemaDefinition(definition: FormDefinition, locale?: Locale) {
  return generate(definition, locale, ({ formSchema, additionalFormSchemas }) => ({
    formSchema,
    additionalFormSchemas,
  }));
}

/** When one of the two is no object, the other comes back as it is. */
export function mergeSchemaAndFormSchema(
  schema?: JsonSchema,
  formSchema?: JsonSchema,
): JsonSchema | undefined {
  if (!isValidObject(schema)) return formSchema;
  return isValidObject(formSchema) ? mergeObjects(deepCopy(schema), formSchema, formSchemaMerge) : schema;
}

/** A copy that shares nothing with the stored record, because the runtime changes schemas in place. */
export function localizeSchema(schema?: JsonSchema, overlay?: JsonSchema): JsonSchema | undefined {
  if (!isValidObject(schema)) return undefined;
  return deepCopy(
    isValidObject(overlay) ? mergeObjects(schema, overlay, { mergeArrays: ["required"] }) : schema,
  );
}

export function mergeAndLocalizeSchema(
  schema?: JsonSchema,
  formSchema?: JsonSchema,
  localeSchema?: JsonSchema,
  localeFormSchema?: JsonSchema,
): JsonSchema | undefined {
  return localizeSchema(
    mergeSchemaAndFormSchema(schema, formSchema),
    mergeSchemaAndFormSchema(localeSchema, localeFormSchema),
  );
}

export function getAdditionalSchemaIds(
  first?: readonly JsonSchema[],
  second?: readonly JsonSchema[],
): Set<string> {
  return new Set(
    [first, second]
      .flat()
      .map((schema) => schema?.$id)
      .filter(isNonEmptyString),
  );
}

export function buildLocalizedSchemaDefinition(
  schema: JsonSchema | undefined,
  additionalSchemas: JsonSchema[],
  defaultLocale: string,
  locale: Locale,
): LocalizedSchemaDefinition {
  return {
    locale: locale ?? defaultLocale,
    schema,
    ...(additionalSchemas.length > 0 && { additionalSchemas }),
  };
}

/** `select` picks the schemas that take part. Only an overlay of exactly this locale applies. */
function generate(
  definition: FormDefinition,
  locale: Locale,
  select: (schemas: FormSchemas) => FormSchemas,
): LocalizedSchemaDefinition {
  const defaultLocale = checkFormDefinitionIsValid(definition);
  const base = select(definition.content);
  const overlay = select(getPropertyObject(definition.content.localizations, locale) ?? {});
  const schema = mergeAndLocalizeSchema(base.schema, base.formSchema, overlay.schema, overlay.formSchema);
  const ids = getAdditionalSchemaIds(base.additionalSchemas, base.additionalFormSchemas);
  const additionalSchemas = [...ids].flatMap<JsonSchema>(
    (id) =>
      mergeAndLocalizeSchema(
        findSchemaWithId(id, base.additionalSchemas),
        findSchemaWithId(id, base.additionalFormSchemas),
        findSchemaWithId(id, overlay.additionalSchemas),
        findSchemaWithId(id, overlay.additionalFormSchemas),
      ) ?? [],
  );
  return buildLocalizedSchemaDefinition(schema, additionalSchemas, defaultLocale, locale);
}
