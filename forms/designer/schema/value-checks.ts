/** Checks of one typed value, in the form that the host's validator takes. */
import { deepCopy, isReservedName, type JsonSchema } from "#forms/definition";
import { closedObject, listOf, schemaIdOf, text } from "./schema-builders.ts";

export interface ValueCheck {
  schema: JsonSchema;
  model: { data: { valueToTest: unknown } };
  additionalSchemas: JsonSchema[];
}

export const propertyNamePattern = "^([a-zA-Z0-9_][-a-zA-Z0-9_/]*)?$";

/** The data types that JSON has itself. All others are texts with a `qvFormat.dataType`. */
const jsonTypes = ["string", "number", "integer", "boolean", "array"];

export function validateMaxLength(value: unknown, qvMaxLength: number, repeating = false): ValueCheck {
  return createCheck(value, { ...getSchemaForDataType("string", repeating), qvMaxLength });
}

/** Also refuses names such as `__proto__`, which no object can safely have. */
export function validatePropertyPath(value: string): ValueCheck {
  const property = text({
    qvMinLength: 1,
    pattern: propertyNamePattern,
    ...(isReservedName(value) && { not: {} }),
  });
  return createCheck(value, property, { required: ["valueToTest"] });
}

/**
 * Nothing for an empty default, which needs no check. `property` is the merged one; `maxLength` is the text of the
 * field, which may not be stored yet.
 */
export function validateDefaultValue(
  property: JsonSchema,
  value: unknown,
  maxLength = "",
): ValueCheck | undefined {
  const isEmpty = [value ?? ""].flat().every((entry) => entry === "" || entry === null);
  if (isEmpty || (value === false && property.type === "boolean")) return undefined;
  const limit = Number.parseInt(maxLength, 10);
  return createCheck(value, {
    ...getDefaultValueSchema(property),
    ...(limit >= 0 && { qvMaxLength: limit }),
  });
}

/** A default may be shorter than what a user has to enter. */
export function getDefaultValueSchema(property: JsonSchema): JsonSchema {
  const { qvMinLength, minItems, qvMinItems, ...keywords } = deepCopy(property);
  const { minDigits, masked, ...qvFormat } = keywords.qvFormat ?? {};
  return { ...keywords, qvFormat };
}

export function validateByDataType(value: unknown, dataType: string, repeating: boolean): ValueCheck {
  return createCheck(value, getSchemaForDataType(dataType, repeating));
}

export function getSchemaForDataType(dataType: string, repeating: boolean): JsonSchema {
  const isText = !jsonTypes.includes(dataType);
  const type = isText ? "string" : dataType;
  const qvFormat = { ...(isText && { dataType }), ...(repeating && { repeating }) };
  const keywords = isText || repeating ? { qvFormat } : {};
  return repeating ? listOf({ type }, keywords) : { type, ...keywords };
}

function createCheck(valueToTest: unknown, property: JsonSchema, keywords?: JsonSchema): ValueCheck {
  const $id = schemaIdOf("schema-validation/1.0.0", "Designer");
  return {
    schema: closedObject({ valueToTest: property }, { $id, ...keywords }),
    model: { data: { valueToTest } },
    additionalSchemas: [],
  };
}
