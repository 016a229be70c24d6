/** Finds, adds and removes the property at a dotted path, whose leading segments refer to additional schemas. */
import {
  deepCopy,
  findSchemaOfProperty,
  getSchemaProperty,
  isValidPropertyName,
  type JsonSchema,
} from "#forms/definition";
import { lastSegment } from "#forms/protocol";

export interface SchemaPropertyDetails {
  schemaProperty?: JsonSchema;
  schemaId?: string;
  /** The schema that holds the property. */
  schema?: JsonSchema;
}

type Schemas = [schema: JsonSchema | undefined, additionalSchemas: readonly JsonSchema[] | undefined];

/** The schema in which the last segment belongs, whether or not it is there. */
function findOwnerSchema(path: string, ...[schema, additionalSchemas]: Schemas): JsonSchema | undefined {
  return path
    .split(".")
    .slice(0, -1)
    .reduce((owner, name) => findSchemaOfProperty(getSchemaProperty(owner, name), additionalSchemas), schema);
}

export function findSchemaPropertyObject(path: string, ...schemas: Schemas): SchemaPropertyDetails {
  const schema = findOwnerSchema(path, ...schemas);
  return { schemaProperty: getSchemaProperty(schema, lastSegment(path)), schemaId: schema?.$id, schema };
}

export function addPropertyToSchema(
  path: string,
  property: JsonSchema,
  isRequired: boolean,
  ...schemas: Schemas
): void {
  const owner = findOwnerSchema(path, ...schemas);
  const name = lastSegment(path);
  if (!owner || !isValidPropertyName(name)) return;
  owner.properties = { ...owner.properties, [name]: deepCopy(property) };
  if (isRequired && !owner.required?.includes(name)) owner.required = [...(owner.required ?? []), name];
}

export function removePropertyFromSchema(path: string, ...schemas: Schemas): void {
  const owner = findOwnerSchema(path, ...schemas);
  const name = lastSegment(path);
  delete owner?.properties?.[name];
  const index = owner?.required?.indexOf(name) ?? -1;
  if (index >= 0) owner?.required?.splice(index, 1);
}
