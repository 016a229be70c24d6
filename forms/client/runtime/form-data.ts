/** Checking and cleaning the data that goes into a rendered form and comes out of it. */
import type { JsonRecord } from "#base/json";
import {
  FormsCommon,
  findSchemaOfProperty,
  getSchemaProperties,
  getSchemaProperty,
  isDataGrid,
  isValidObject,
  type JsonSchema,
} from "#forms/definition";
import { joinPath, ROW_ID } from "#forms/protocol";
import type { SchemaDefinition } from "../parameters.ts";

/** Throws for a member that the schema lacks. False for data that has no shape to compare. */
export function validateFormData(data: unknown, definition: SchemaDefinition, prefix = ""): boolean {
  if (!isValidObject(data)) return false;
  if (Object.keys(data).length === 0) return true;
  if (!isValidObject(definition.schema?.properties)) return false;
  return membersOf(data).every(([name, value]) => {
    const property = getSchemaProperty(definition.schema, name);
    if (!property) throw new Error(`${prefix}${name} in form data has no matching property in schema`);
    if (!Array.isArray(value) || !property.items?.$ref) return true;
    const rows = resolveDataGridSchemaDefinition(property, definition);
    if (!rows) throw new Error(`${prefix}${name} in form data has no matching additional schema`);
    return value.every((row) => validateFormData(row, rows, `${prefix}${name}.`));
  });
}

/** In place: deletes the members for which `validateFormData` would throw. */
export function removeInvalidFormData(data: unknown, definition: SchemaDefinition): void {
  if (!isValidObject(data)) return;
  for (const [name, value] of membersOf(data)) {
    const property = getSchemaProperty(definition.schema, name);
    if (!property) delete data[name];
    else if (Array.isArray(value) && property.items?.$ref) {
      const rows = resolveDataGridSchemaDefinition(property, definition);
      if (rows) for (const row of value) removeInvalidFormData(row, rows);
      else delete data[name];
    }
  }
}

/** A copy without null members, and with `dropMissing` without the missing fields. Lists keep their length. */
export function removeNullAndMissingProperties(
  value: unknown,
  missingFields: readonly string[],
  dropMissing: boolean,
  path = "",
): unknown {
  if (value === null || (dropMissing && missingFields.includes(path))) return undefined;
  const clean = (inner: unknown, innerPath: string) =>
    removeNullAndMissingProperties(inner, missingFields, dropMissing, innerPath);
  if (Array.isArray(value)) return value.map((entry) => clean(entry, path));
  if (!isValidObject(value)) return value;
  const members = Object.entries(value).map(([name, member]) => [name, clean(member, joinPath(path, name))]);
  return Object.fromEntries(members.filter(([, member]) => member !== undefined));
}

/** The schema's default values, and an empty list for each grid. */
export function getDefaultFormData({ schema, additionalSchemas }: SchemaDefinition): JsonRecord {
  const options = { includeOptionalProperties: true, initialValues: false, removeUndefinedFromArrays: true };
  return withRowLists(FormsCommon.generateDataFromSchema(schema, additionalSchemas, options), schema);
}

/** A grid without a list couldn't take a row. */
export function withRowLists(data: JsonRecord, schema: JsonSchema | undefined): JsonRecord {
  const grids = getSchemaProperties(schema).filter(([, property]) => isDataGrid(property));
  return { ...data, ...Object.fromEntries(grids.map(([name]) => [name, data[name] ?? []])) };
}

/** The definition of a grid's rows. */
export function resolveDataGridSchemaDefinition(
  property: JsonSchema | undefined,
  { additionalSchemas }: SchemaDefinition,
): SchemaDefinition | undefined {
  const schema = findSchemaOfProperty(property?.items, additionalSchemas);
  return schema && { schema, additionalSchemas };
}

/** All properties by their paths, in schema order. The columns of a grid follow it. */
export function getPropertiesFromLocalizedSchema(
  definition: SchemaDefinition,
  parentPath = "",
): (JsonSchema & { propertyName: string })[] {
  // Without the schemas that were entered, so that the walk ends where rows refer to themselves.
  const additionalSchemas = definition.additionalSchemas?.filter((other) => other !== definition.schema);
  return getSchemaProperties(definition.schema).flatMap(([name, property]) => {
    const propertyName = joinPath(parentPath, name);
    const rows = resolveDataGridSchemaDefinition(property, { additionalSchemas });
    return [
      { ...property, propertyName },
      ...(rows ? getPropertiesFromLocalizedSchema(rows, propertyName) : []),
    ];
  });
}

const membersOf = (data: JsonRecord) => Object.entries(data).filter(([name]) => name !== ROW_ID);
