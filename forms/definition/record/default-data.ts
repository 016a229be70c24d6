/** The data that a schema gives a new model or grid row. */
import { compileSchema } from "json-schema-library";
import type { JsonRecord } from "#base/json";
import type { JsonSchema } from "../schema.ts";
import { isNonEmptyString, isValidObject } from "../values.ts";

export interface SchemaDataOptions {
  includeOptionalProperties?: boolean;
  /** Gives a property without a default the initial value of its type, such as "" or 0. On by default. */
  initialValues?: boolean;
  /** Empties lists that hold nothing but null. Only for `generateDataFromSchema`. */
  removeUndefinedFromArrays?: boolean;
}

/** Nothing when the schema can't be read. A schema that refers to itself is entered once. */
export function getDataFromSchema(
  schema: JsonSchema,
  additionalSchemas?: readonly JsonSchema[],
  options?: SchemaDataOptions,
): unknown {
  try {
    const others = (additionalSchemas ?? []).filter(
      (other) => isNonEmptyString(other?.$id) && other.$id !== schema.$id,
    );
    const uris = new Map([schema, ...others].map(({ $id }, index) => [$id, `urn:schema:${index}`]));
    const root = compileSchema(copyForLibrary(schema, uris));
    for (const other of others) root.addRemoteSchema(uris.get(other.$id) ?? "", copyForLibrary(other, uris));
    return root.getData(
      {},
      {
        addOptionalProps: options?.includeOptionalProperties === true,
        useTypeDefaults: options?.initialValues !== false,
        recursionLimit: 1,
      },
    );
  } catch (error) {
    console.error("Error generating data from schema:", error);
    return undefined;
  }
}

export function generateDataFromSchema(
  schema: JsonSchema | undefined,
  additionalSchemas?: readonly JsonSchema[],
  options?: SchemaDataOptions,
): JsonRecord {
  const data = isValidObject(schema) ? getDataFromSchema(schema, additionalSchemas, options) : undefined;
  if (!isValidObject(data)) return {};
  if (options?.removeUndefinedFromArrays === true) emptyArraysInObject(data);
  return data;
}

export function shouldArrayBeEmptied(array: readonly unknown[]): boolean {
  return array.length > 0 && array.every((element) => element === null || element === undefined);
}

/** Changes `holder` in place, at any depth. */
export function emptyArraysInObject(holder: object): void {
  for (const [name, value] of Object.entries(holder)) {
    if (Array.isArray(value) && shouldArrayBeEmptied(value)) Reflect.set(holder, name, []);
    else if (typeof value === "object" && value !== null) emptyArraysInObject(value);
  }
}

export { emptyArraysInObject as emptyArraysInArray };

/**
 * The library resolves ids as URIs, while a form's ids are any texts that match exactly. It also needs a copy,
 * because it hands out a schema's default lists and fills them in place.
 */
function copyForLibrary(schema: JsonSchema, uris: ReadonlyMap<unknown, string>): JsonSchema {
  return JSON.parse(JSON.stringify(schema), (key, value) => {
    // The library takes a constant for a default, but a box that must be checked is for the user to check.
    if (key === "const" && value === true) return undefined;
    return ((key === "$id" || key === "$ref") && uris.get(value)) || value;
  });
}
