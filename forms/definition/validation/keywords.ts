/** The keywords of the forms dialect. */
import { getSchemaProperty, isDataGrid, isRepeating, type JsonSchema } from "../schema.ts";
import { getMember, jsonTypeOf } from "../values.ts";
import { checkOptions, checkPropertyReferences, checkUniqueItemProperties } from "./allowed-values.ts";
import { appendToPointer, type KeywordCheck } from "./data-context.ts";
import { checkExpressions } from "./expressions.ts";
import { checkFormat, checkItemCount, checkLength, checkRange } from "./limits.ts";
import { checkVariables } from "./variables.ts";

/** As `type`, but null passes: it is what an emptied field stores. */
const checkType: KeywordCheck<string | string[]> = (type, data, _schema, { instancePath }) => {
  const types = Array.isArray(type) ? type : [type];
  const fits = (name: string) => (name === "integer" ? Number.isInteger(data) : name === jsonTypeOf(data));
  if (data === null || data === undefined || types.some(fits)) return [];
  return [{ instancePath, message: "has the wrong type", params: { type } }];
};

/** As `required`, but an emptied field counts as missing, and the error lies at the property itself. */
const checkRequired: KeywordCheck = (names, data, schema, { instancePath }) => {
  if (!Array.isArray(names) || jsonTypeOf(data) !== "object") return [];
  return names
    .filter((name) => isMissing(getMember(data, name), getSchemaProperty(schema, name)))
    .map((name) => ({
      instancePath: appendToPointer(instancePath, name),
      message: "is required",
      params: { missingProperty: name },
    }));
};

/** An empty text or list is left to the property's own minimum, where it has one. A grid may have no rows. */
function isMissing(value: unknown, property: JsonSchema | undefined): boolean {
  if (Array.isArray(value)) {
    const isList =
      isRepeating(property) ||
      holdsFiles(property) ||
      (property?.qvFormat?.presentationType && !isDataGrid(property));
    const hasMinimum = (property?.qvMinItems ?? property?.minItems) !== undefined;
    return Boolean(isList) && !hasMinimum && value.every((entry) => entry === "" || entry === null);
  }
  if (value !== "") return value === undefined || value === null;
  const hasMinimum = property?.qvMinLength || property?.minLength || property?.qvFormat?.minDigits;
  return !(hasMinimum && property.type === "string");
}

/** The entries of an upload are described nowhere, as against the rows of a grid. */
const holdsFiles = ({ type, items }: JsonSchema = {}): boolean =>
  type === "array" && items?.type === "object" && !items.$ref && !items.properties;

/** In the order in which they are applied. */
export const FormsKeywordValidators: Record<string, KeywordCheck<never>> = {
  qvCheckVariables: checkVariables,
  type: checkType,
  required: checkRequired,
  qvFormat: checkFormat,
  qvMinLength: checkLength("min"),
  qvMaxLength: checkLength("max"),
  qvMinimum: checkRange("min"),
  qvMaximum: checkRange("max"),
  qvMinItems: checkItemCount("min"),
  qvMaxItems: checkItemCount("max"),
  qvEnum: checkOptions,
  qvOptions: checkOptions,
  qvUniqueItemProperties: checkUniqueItemProperties,
  qvPropertyReferences: checkPropertyReferences,
  qvExpressions: checkExpressions,
};
