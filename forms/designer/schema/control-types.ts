/** Questions about a control type or data type. */

type Type = string | undefined;
const isOneOf = (types: string[]) => (type: Type) => types.includes(type ?? "");

export const isIntegerControlType = isOneOf(["integer", "bigint", "numeric"]);
export const isNumberControlType = isOneOf(["number", "decimal", "currency"]);
export const isNumericControlType = (type: Type) => isIntegerControlType(type) || isNumberControlType(type);
export const doesControlSupportsPrecision = isOneOf(["numeric", "decimal", "currency"]);
export const doesControlSupportsScale = isOneOf(["decimal", "currency"]);

/** Whether a control of this type edits a property of the form's data. */
export const doesControlSupportsHaveSchemaBackingProperty = isOneOf([
  "check-box",
  "combo-box",
  "datetime",
  "multi-select",
  "radio-group",
  "richtext-editor",
  "select-box",
  "simple-list",
  "table",
  "text-area",
  "text-box",
  "toggle-switch",
  "upload",
  "user-control",
]);
