/*
 * Splits a stored form schema into single properties and assembles them again. What concerns one
 * property is spread over a base layer, one layer per locale, the `required` list of the schema
 * that holds it and the references at the top level. `take` cuts these pieces out into one
 * definition, and `put` merges such a definition in under a path, which may be a new one. Both
 * change the private content in place, and the next call sees the result. `mergeInto` comes last:
 * it drops what has become empty and lays the rest over a form's content.
 */
import { readList, readRecord } from "#base/json";
import {
  deepCopy,
  type FormContent,
  findSchemaWithId,
  getSchemaProperty,
  isEqualObjects,
  isValidObject,
  type JsonSchema,
  mergeObjects,
} from "#forms/definition";
import { lastSegment } from "#forms/protocol";
import type { PropertyDefinition } from "./property-definition.ts";

type Layer = Pick<FormContent, "formSchema" | "additionalFormSchemas">;

/** The members of a form's content, and of each of its locales, that belong to the form schema. */
interface FormSchemaContent extends Layer {
  localizations: Record<string, Layer>;
}

export interface PropertyPlace {
  path: string;
  /** The `$id` of the additional schema that declares the property; absent at the top level. */
  holderId?: string;
}

/** The stored form schema with its additional schemas and translations, taken apart and put together by property. */
export class FormSchemaDocument {
  readonly #content: FormSchemaContent;

  /** Works on a copy, without what no schema can hold. */
  constructor({ localizations, ...base }: Layer & { localizations?: Record<string, Layer> }) {
    const locales = Object.entries(readRecord(localizations)).map(([locale, overlay]) => [
      locale,
      readLayer(overlay),
    ]);
    // The deep copy lets `take` and `put` delete and add freely without touching the form that the
    // caller passed in.
    this.#content = deepCopy({ ...readLayer(base), localizations: Object.fromEntries(locales) });
  }

  /**
   * `FormSchemaManager` puts its properties into such a copy on each rebuild, so the properties
   * that no control has claimed stay as they were for the next one.
   */
  copy(): FormSchemaDocument {
    return new FormSchemaDocument(this.#content);
  }

  getProperty({ path, holderId }: PropertyPlace): JsonSchema | undefined {
    return getSchemaProperty(findHolder(this.#content, holderId), lastSegment(path));
  }

  /** Removes all that the document says about a property, and returns it. */
  take({ path, holderId }: PropertyPlace): { definition: PropertyDefinition; isRequired: boolean } {
    const name = lastSegment(path);
    const takeFrom = (layer: Layer) => {
      const holder = findHolder(layer, holderId);
      const property = getSchemaProperty(holder, name);
      if (property) delete holder?.properties?.[name];
      return property;
    };
    const definition: PropertyDefinition = { keywords: takeFrom(this.#content) ?? {}, localizations: {} };
    for (const [locale, layer] of Object.entries(this.#content.localizations)) {
      const overlay = takeFrom(layer);
      if (overlay) definition.localizations[locale] = overlay;
    }
    // References sit in the top-level schema even for a nested property, so they are matched by
    // full path, while `properties` and `required` use the last segment within the holder.
    const references = this.#content.formSchema?.qvExternalReferences;
    definition.reference = takeEntry(references, (reference) => reference?.propertyPath === path);
    const required = takeEntry(findHolder(this.#content, holderId)?.required, (entry) => entry === name);
    return { definition, isRequired: required !== undefined };
  }

  put(
    { path, holderId }: PropertyPlace,
    { keywords, localizations, reference }: PropertyDefinition,
    isRequired: boolean,
  ): void {
    const name = lastSegment(path);
    const putInto = (layer: Layer, property: JsonSchema) => {
      const used = withoutEmptyKeywords(property);
      // Returning before `ensureHolder` keeps an empty translation from creating a schema.
      // Assigning to `__proto__` would set the prototype of `properties` instead of adding an
      // entry.
      if (Object.keys(used).length === 0 || name === "__proto__") return;
      const holder = ensureHolder(layer, holderId);
      holder.properties ??= {};
      // The columns of two tables with one row schema share their property.
      holder.properties[name] = mergeObjects(getSchemaProperty(holder, name) ?? {}, used);
    };
    putInto(this.#content, keywords);
    for (const [locale, overlay] of Object.entries(localizations)) {
      // The entry may stay empty when the overlay has no keywords; `mergeInto` leaves such a
      // locale out.
      this.#content.localizations[locale] ??= {};
      putInto(this.#content.localizations[locale], overlay);
    }
    // Independent of the keywords: a required property with none is listed in `required` without
    // an entry in `properties`.
    if (isRequired) {
      const holder = ensureHolder(this.#content, holderId);
      holder.required ??= [];
      if (!holder.required.includes(name)) holder.required.push(name);
    }
    if (reference) {
      const root = ensureHolder(this.#content);
      root.qvExternalReferences ??= [];
      root.qvExternalReferences.push({ ...reference, propertyPath: path });
    }
  }

  /** Makes sure that a table's reference leads somewhere, even while it has no columns. */
  addRowSchema(id: string): void {
    ensureHolder(this.#content, id).type ??= "object";
  }

  /**
   * `content` with this document's form schemas, without those and the locales that say nothing. The design and the
   * model schemas are those of `content`, not copies.
   */
  mergeInto(content: FormContent): FormContent {
    const { localizations: overlays, ...base } = this.#content;
    const baseText = JSON.stringify(base);
    // A schema with nothing but `$id` and `type` survives only if a `$ref` in the base layer names
    // it. The search text is taken before the cleanup, so a reference from a schema that is itself
    // dropped still counts.
    const layer = withoutUnusedSchemas(base, ({ $id }) => baseText.includes(`"$ref":${JSON.stringify($id)}`));
    layer.formSchema &&= { ...layer.formSchema, $id: content.schema.$id, type: "object" };
    const locales = Object.keys({ ...content.localizations, ...overlays }).flatMap((locale) => {
      // In a translation no reference saves a bare schema. The result has both schema members even
      // when they are undefined, so it replaces those of `content` in the next line.
      const schemas = withoutUnusedSchemas(overlays[locale] ?? {}, () => false);
      const overlay = { ...content.localizations?.[locale], ...schemas };
      return Object.values(overlay).some(Boolean) ? [[locale, overlay]] : [];
    });
    const localizations = locales.length > 0 ? Object.fromEntries(locales) : undefined;
    const own = { ...layer, localizations };
    // Spreading `own` before its copy makes an undefined member replace the one in `content`,
    // whether or not the copy keeps undefined members.
    return { ...content, ...own, ...deepCopy(own) };
  }
}

function readLayer(layer: unknown): Layer {
  const { formSchema, additionalFormSchemas } = readRecord(layer);
  const additional = readList(additionalFormSchemas).filter(isValidObject).map(readSchema);
  return {
    formSchema: isValidObject(formSchema) ? readSchema(formSchema) : undefined,
    additionalFormSchemas: additional.length > 0 ? additional : undefined,
  };
}

/**
 * Turns malformed containers into undefined, so that later code can index `properties` and push to
 * the lists after a mere `??=`.
 */
function readSchema(schema: JsonSchema): JsonSchema {
  const { properties, required, qvExternalReferences } = schema;
  return {
    ...schema,
    properties: isValidObject(properties) ? properties : undefined,
    required: Array.isArray(required) ? required : undefined,
    qvExternalReferences: Array.isArray(qvExternalReferences) ? qvExternalReferences : undefined,
  };
}

const findHolder = (layer: Layer, holderId?: string) =>
  holderId === undefined ? layer.formSchema : findSchemaWithId(holderId, layer.additionalFormSchemas);

/**
 * Unlike `findHolder`, adds the missing schema to the layer and returns that same object, so what
 * the caller writes to it lands in the document.
 */
function ensureHolder(layer: Layer, holderId?: string): JsonSchema {
  const found = findHolder(layer, holderId);
  if (found) return found;
  const holder: JsonSchema = { $id: holderId };
  if (holderId === undefined) layer.formSchema = holder;
  else layer.additionalFormSchemas = [...(layer.additionalFormSchemas ?? []), holder];
  return holder;
}

/**
 * Splices the list itself, not a copy: with `["a", "b"]` and a match on "b", it returns "b" and
 * leaves `["a"]`. Without a match the list stays as it is.
 */
function takeEntry<T>(list: T[] | undefined, matches: (entry: T) => boolean): T | undefined {
  const index = (readList(list) as T[]).findIndex(matches);
  return index < 0 ? undefined : list?.splice(index, 1)[0];
}

function withoutUnusedSchemas(layer: Layer, isReferenced: (schema: JsonSchema) => boolean): Layer {
  const saysSomething = ({ $id, type, ...keywords }: JsonSchema) => Object.keys(keywords).length > 0;
  const formSchema = withoutEmptyKeywords(layer.formSchema ?? {});
  const additional = (layer.additionalFormSchemas ?? [])
    .filter(isValidObject)
    .map(withoutEmptyKeywords)
    .filter((schema) => saysSomething(schema) || isReferenced(schema));
  return {
    formSchema: saysSomething(formSchema) ? formSchema : undefined,
    additionalFormSchemas: additional.length > 0 ? additional : undefined,
  };
}

function withoutEmptyKeywords(schema: JsonSchema): JsonSchema {
  const copy = deepCopy(schema);
  // Has to precede the loop: `{ qvExpressions: { constraints: {} } }` first becomes `{
  // qvExpressions: {} }`, which the loop then removes, leaving `{}`.
  if (isEqualObjects(copy.qvExpressions?.constraints, {})) delete copy.qvExpressions?.constraints;
  for (const key of ["qvFormat", "qvExpressions", "properties", "required", "qvExternalReferences"]) {
    const value = copy[key];
    if ((Array.isArray(value) || isValidObject(value)) && Object.keys(value).length === 0) delete copy[key];
  }
  return copy;
}
