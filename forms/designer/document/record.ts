/** The record of the form: its locales and its model schema. */
import {
  deepCopy,
  type FormDefinition,
  FormsCommon,
  getPropertyObject,
  type JsonSchema,
} from "#forms/definition";
import { lastSegment } from "#forms/protocol";
import {
  addPropertyToSchema,
  findSchemaPropertyObject,
  removePropertyFromSchema,
  type SchemaPropertyDetails,
} from "../schema/index.ts";
import type { FormDocument } from "./form-document.ts";

/** Makes a copy of `record` the edited form. */
export function loadRecord(form: FormDocument, record: FormDefinition): void {
  // The texts are read from `form.record`, so the record has to be replaced first.
  form.record = deepCopy(record);
  setLocalizationsFromActiveForm(form);
}

/**
 * Replaces all texts with copies of the overlays' design parts, so later text edits don't reach
 * the record. An overlay without a design part still gets an empty entry, which makes its locale
 * count as used in `getSupportedLocales`.
 */
export function setLocalizationsFromActiveForm(form: FormDocument): void {
  const overlays = Object.entries(form.record?.content.localizations ?? {});
  form.texts = Object.fromEntries(
    overlays.map(([locale, overlay]) => [locale, deepCopy(overlay?.design ?? {})]),
  );
}

// Locales

export function getDefaultLocale({ record }: FormDocument): string {
  return record?.defaultLocale ?? "en";
}

export function getCurrentFormLocale(form: FormDocument): string {
  // An empty current locale also falls back to the default one.
  return form.record?.currentLocale || getDefaultLocale(form);
}

/** The host's locales, and those that the form uses. */
export function getSupportedLocales(form: FormDocument): string[] {
  const own = [getDefaultLocale(form), getCurrentFormLocale(form), ...Object.keys(form.texts)];
  // The set drops repeats and keeps the host's order first: with "en" from the host, "de" as
  // default and current locale, and texts in "fr", the result is en, de, fr.
  return [...new Set([...form.supportedLocales, ...own])];
}

// The model schema

export function getSchema({ record }: FormDocument): JsonSchema | undefined {
  return record?.content.schema;
}

export function getAdditionalSchemas({ record }: FormDocument): JsonSchema[] {
  // Without additional schemas this is a new array that isn't part of the record, so anything
  // added to it doesn't reach the form.
  return record?.content.additionalSchemas ?? [];
}

export function findModelSchemaProperty(form: FormDocument, path: string): SchemaPropertyDetails {
  return findSchemaPropertyObject(path, getSchema(form), getAdditionalSchemas(form));
}

export function addSchemaPropertyObject(
  form: FormDocument,
  path: string,
  property: JsonSchema,
  isRequired: boolean,
): void {
  addPropertyToSchema(path, property, isRequired, getSchema(form), getAdditionalSchemas(form));
}

/** Removes the property from the model schema and its overlays. */
export function removeSchemaPropertyObject(form: FormDocument, path: string): void {
  // Looked up while the property is still in the model schema, since the overlays are searched by
  // the id of the schema that holds it.
  const { schemaId } = findModelSchemaProperty(form, path);
  const name = lastSegment(path);
  for (const overlay of Object.values(form.record?.content.localizations ?? {})) {
    // For "total" the name equals the path, so the overlay's main schema holds it; for
    // "items.price" the name is "price", and the owner is the overlay's additional schema with the
    // same id as in the model.
    const owner =
      name === path ? overlay.schema : FormsCommon.findSchemaWithId(schemaId, overlay.additionalSchemas);
    // The owner holds the property directly, so the last name is enough here, while the model
    // schema below needs the full path.
    removePropertyFromSchema(name, owner, undefined);
  }
  removePropertyFromSchema(path, getSchema(form), getAdditionalSchemas(form));
}

/** What the locale's overlay says of a property of the model schema. */
export function getLocalizedSchemaPropertyObject(
  form: FormDocument,
  locale: string,
  path: string,
): JsonSchema | undefined {
  const overlay = getPropertyObject(form.record?.content.localizations, locale);
  return FormsCommon.findSchemaLocalization(path, getSchema(form), getAdditionalSchemas(form), overlay);
}
