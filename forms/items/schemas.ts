/** What an item's schemas say about a property path. */
import {
  type ExternalReference,
  getMember,
  getNestedProperty,
  getPropertyObject,
  getReferencedSchemaId,
  getSchemaProperties,
  getSchemaProperty,
  type JsonSchema,
} from "#forms/definition";
import type { ItemManager } from "./item-manager.ts";
import type { SchemaDefinition } from "./records.ts";

/** A property whose value is the id of another model, or with the cardinality "toMany" a list of ids. */
export interface Relation {
  label?: string;
  propertyPath: string;
  target?: { schemaId?: string };
  cardinality?: string;
}

export function getSchemaWithId(manager: ItemManager, id: string | undefined): JsonSchema | undefined {
  if (!id) return undefined;
  return (
    getPropertyObject(manager.schemaCache, id) ??
    Object.values(manager.rootSchemas).find((schema) => schema.$id === id)
  );
}

/** Follows `$ref` and `items.$ref`. An object written inline is entered only if it declares the next segment. */
export function getSchemaDefinitonByPropertyPath(
  manager: ItemManager,
  propertyPath: string,
  itemId: string,
): SchemaDefinition | undefined {
  let schema = manager.rootSchemas[itemId];
  if (!schema) return undefined;
  let owner = schema;
  let property: JsonSchema | undefined;
  for (const name of propertyPath.split(".")) {
    owner = property && getSchemaProperty(property, name) ? property : schema;
    property = getSchemaProperty(owner, name);
    const id = getReferencedSchemaId(property);
    // A schema that isn't available declares nothing.
    schema = id ? (getSchemaWithId(manager, id) ?? { $id: id }) : owner;
  }
  return { schema, properties: schema.properties, schemaRoot: property, owner };
}

export function getPropertySchema(
  manager: ItemManager,
  path: string,
  itemId: string,
): JsonSchema | undefined {
  return getSchemaDefinitonByPropertyPath(manager, path, itemId)?.schemaRoot;
}

/** The keyword at a dotted `schemaPath` of the property's schema, such as "qvFormat.currencyCode". */
export function getSchemaValue(
  manager: ItemManager,
  path: string,
  schemaPath: string | undefined,
  itemId: string,
): unknown {
  return getNestedProperty(getPropertySchema(manager, path, itemId), schemaPath);
}

export function isRepeatingProperty(manager: ItemManager, path: string, itemId: string): boolean {
  return getPropertySchema(manager, path, itemId)?.qvFormat?.repeating === true;
}

export const holdsRows = (property: JsonSchema | undefined): boolean =>
  property?.type === "array" && Boolean(property.items?.$ref);

export function getExternalReferenceByPropertyPath(
  manager: ItemManager,
  path: string,
  itemId: string,
): ExternalReference | undefined {
  return manager.rootSchemas[itemId]?.qvExternalReferences?.find(
    (entry) => getMember(entry, "propertyPath") === path,
  );
}

export function getRelations(schema: JsonSchema | undefined): Relation[] {
  return Array.isArray(schema?.qvReferences) ? schema.qvReferences : [];
}

/** The schemas that a host has to put into the cache before a form with this schema renders. */
export function getSchemasIdsToPreload(schema: JsonSchema): Set<string> {
  const ids = [
    ...getSchemaProperties(schema).flatMap(([, property]) => [property.$ref, property.items?.$ref]),
    ...getRelations(schema).map((relation) => relation.target?.schemaId),
  ];
  return new Set(ids.filter((id) => typeof id === "string"));
}
