/** The data that a schema gives a new model or grid row. */
import { compileSchema } from "json-schema-library";
import type { JsonRecord } from "#base/json";
import type { JsonSchema } from "../schema.ts";
import { deepCopy, isNonEmptyString, isValidObject } from "../values.ts";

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
    // Copies, because the library hands out a schema's default lists and fills them in place.
    const root = compileSchema(deepCopy(schema));
    for (const other of additionalSchemas ?? []) {
      if (isNonEmptyString(other?.$id) && other.$id !== schema.$id)
        root.addRemoteSchema(other.$id, deepCopy(other));
    }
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
