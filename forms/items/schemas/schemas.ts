/** What an item's schemas say about a property path. */
import { readList } from "#base/json";
import {
  type ExternalReference,
  getMember,
  getNestedProperty,
  getPropertyObject,
  getReferencedSchemaId,
  getSchemaProperties,
  getSchemaProperty,
  isValidObject,
  type JsonSchema,
} from "#forms/definition";
import type { FormState } from "../form-state.ts";
import type { SchemaDefinition } from "../records.ts";

export type SchemaTables = Pick<FormState, "rootSchemas" | "schemaCache">;

/** A property whose value is the id of another model, or with the cardinality "toMany" a list of ids. */
export interface Relation {
  label?: string;
  propertyPath: string;
  target?: { schemaId?: string };
  cardinality?: string;
}

export function getSchemaWithId(state: SchemaTables, id: string | undefined): JsonSchema | undefined {
  if (!id) return undefined;
  return (
    getPropertyObject(state.schemaCache, id) ??
    Object.values(state.rootSchemas).find((schema) => schema.$id === id)
  );
}

/** Follows `$ref` and `items.$ref`. Objects and entries written inline are entered only if they declare the next segment. */
export function getSchemaDefinitonByPropertyPath(
  state: SchemaTables,
  propertyPath: string,
  itemId: string,
): SchemaDefinition | undefined {
  let schema = state.rootSchemas[itemId];
  if (!schema) return undefined;
  let owner = schema;
  let property: JsonSchema | undefined;
  for (const name of propertyPath.split(".")) {
    const inline: (JsonSchema | undefined)[] = [property, property?.items];
    owner = inline.find((part) => getSchemaProperty(part, name)) ?? schema;
    property = getSchemaProperty(owner, name);
    const id = getReferencedSchemaId(property);
    // A schema that isn't available declares nothing.
    schema = id ? (getSchemaWithId(state, id) ?? { $id: id }) : owner;
  }
  return { schema, properties: schema.properties, schemaRoot: property, owner };
}

export function getPropertySchema(state: SchemaTables, path: string, itemId: string): JsonSchema | undefined {
  return getSchemaDefinitonByPropertyPath(state, path, itemId)?.schemaRoot;
}

/** The keyword at a dotted `schemaPath` of the property's schema, such as "qvFormat.currencyCode". */
export function getSchemaValue(
  state: SchemaTables,
  path: string,
  schemaPath: string | undefined,
  itemId: string,
): unknown {
  return getNestedProperty(getPropertySchema(state, path, itemId), schemaPath);
}

export function isRepeatingProperty(state: SchemaTables, path: string, itemId: string): boolean {
  return getPropertySchema(state, path, itemId)?.qvFormat?.repeating === true;
}

export const holdsRows = (property: JsonSchema | undefined): boolean =>
  property?.type === "array" && Boolean(property.items?.$ref);

export function getExternalReferenceByPropertyPath(
  state: SchemaTables,
  path: string,
  itemId: string,
): ExternalReference | undefined {
  return readList(state.rootSchemas[itemId]?.qvExternalReferences).find(
    (entry): entry is ExternalReference => getMember(entry, "propertyPath") === path,
  );
}

export function getRelations(schema: JsonSchema | undefined): Relation[] {
  return readList(schema?.qvReferences).filter((entry): entry is Relation => isValidObject(entry));
}

/** The schemas that a host has to put into the cache before a form with this schema renders. */
export function getSchemasIdsToPreload(schema: JsonSchema): Set<string> {
  const ids = [
    ...getSchemaProperties(schema).flatMap(([, property]) => [property.$ref, property.items?.$ref]),
    ...getRelations(schema).map((relation) => relation.target?.schemaId),
  ];
  return new Set(ids.filter((id) => typeof id === "string"));
}
