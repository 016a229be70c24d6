/** The schema of a property that is created for a control, and what becomes of it when the control changes type. */
import { asciiLetters } from "#base/names";
import {
  type DesignControl,
  deepCopy,
  integerRange,
  isPropertyType,
  type JsonSchema,
  type QvFormat,
  retypeDefault,
} from "#forms/definition";
import { DELETE_ACTION, lastSegment } from "#forms/protocol";
import { listOf, text } from "./schema-builders.ts";

const formatted = (qvFormat: QvFormat) => text({ qvFormat });
const severalTexts = (presentationType: string) => listOf(text(), { qvFormat: { presentationType } });

/** By control type, or by type and data type. */
const initialSchemas = new Map<string, JsonSchema>([
  ["text-box", text()],
  ["text-box integer", { type: "integer" }],
  ["text-box number", { type: "number" }],
  ["text-box bigint", formatted({ dataType: "bigint" })],
  ["text-box numeric", formatted({ dataType: "numeric", precision: 20 })],
  ["text-box decimal", formatted({ dataType: "decimal", precision: 9, scale: 2 })],
  ["text-box currency", formatted({ dataType: "currency", precision: 9, scale: 2, currencyCode: "" })],
  ["text-area", formatted({ presentationType: "textarea" })],
  ["richtext-editor", formatted({ presentationType: "richtext" })],
  ["datetime", formatted({ dataType: "date" })],
  ["datetime dateTime", formatted({ dataType: "datetime" })],
  // Without a default, generated data would tick a required box.
  ["check-box", { type: "boolean", default: false }],
  ["toggle-switch", { type: "boolean", default: false, qvFormat: { presentationType: "toggle" } }],
  ["select-box", formatted({ presentationType: "selectbox" })],
  ["combo-box", formatted({ presentationType: "combobox" })],
  ["radio-group", formatted({ presentationType: "radiogroup" })],
  ["multi-select", severalTexts("multiselect")],
  ["simple-list", severalTexts("checkboxgroup")],
  ["user-control", formatted({ presentationType: "user", dataType: "user" })],
  ["image", text()],
  ["upload", listOf({ type: "object" })],
  ["table", { type: "array", qvFormat: { presentationType: "datagrid" } }],
]);

export const isPropertyPathSupported = (controlType: string): boolean => initialSchemas.has(controlType);

/** Links, labels and the buttons of a row have a path, but no property. */
export function hasProperty({ runtime: { type, propertyPath } }: DesignControl): boolean {
  return (
    Boolean(propertyPath) && isPropertyPathSupported(type) && lastSegment(propertyPath) !== DELETE_ACTION
  );
}

/** Nothing for a type that can't be bound. */
export function getInitialValueForProperty({ runtime }: DesignControl): JsonSchema | undefined {
  const { type, dataType, repeating } = runtime;
  const single = deepCopy(initialSchemas.get(`${type} ${dataType}`) ?? initialSchemas.get(type));
  if (!single || !repeating || single.type === "array") return single;
  return listOf({ type: single.type }, { qvFormat: { ...single.qvFormat, repeating: true } });
}

/** Equal for controls that need the same type of property. */
export const getControlKind = ({ runtime }: DesignControl): string =>
  [runtime.type, runtime.dataType, runtime.repeating].join(" ");

/** `property` with the type of `initial`. It keeps the settings that still apply. */
export function retypeProperty(property: JsonSchema, initial: JsonSchema): JsonSchema {
  const { type, items, qvFormat: oldFormat, ...keywords } = retypeDefault(property, property, initial);
  const { dataType, presentationType, repeating, precision, scale, currencyCode, ...format } =
    oldFormat ?? {};
  const qvFormat: QvFormat = { ...format, ...initial.qvFormat };
  for (const [key, value] of Object.entries({ precision, scale, currencyCode }))
    if (key in qvFormat && value !== undefined) qvFormat[key] = value;
  if (!isPropertyType(initial, "integer"))
    for (const [key, value] of Object.entries(integerRange))
      if (keywords[key] === value) delete keywords[key];
  if (presentationType === "user" && qvFormat.presentationType === "user") qvFormat.dataType = dataType;
  return { ...initial, ...keywords, qvFormat };
}

/** The property-name form of a text: "First name" gives "first_name". */
export function formatNameFromFileName(text: string): string {
  return asciiLetters(text.trim()).replace(/[^a-z0-9_]/g, "_");
}
