/** Decides which control shows a schema property, and builds it from the palette. */
import { textNumberDataTypes } from "#base/culture";
import { ROW_ID } from "#forms/protocol";
import { type DesignControl, getNewControlConfigId } from "../record/design-control.ts";
import { localizeControlFromDesign } from "../record/localized-design.ts";
import { findSchemaOfProperty, isDataGrid, isRepeating, type JsonSchema } from "../schema.ts";
import { isBindableName, isInArray, isValidObject } from "../values.ts";
import { getConfigForDeleteColumn, type LocalizationService, requireControl } from "./palette.ts";

import { getDeleteColumnId } from "./table-columns.ts";

export { isRepeating };

/**
 * What to look up in the palette. Without a data type, getControlByType takes the last record of
 * the type, whatever its data type.
 */
export interface ControlType {
  type: string;
  dataType?: string;
}

/**
 * Counts data columns only; the delete column comes on top.
 */
const maxColumnCount = 5;
/**
 * Data types for which a placeholder from the schema turns the default placeholder off.
 */
const defaultPlaceholderDataTypes = ["date", "dateTime", "numeric", "decimal", "currency"];

/** Control types by presentation type. */
const optionControls = new Map<unknown, string>([
  ["combobox", "combo-box"],
  ["multiselect", "multi-select"],
  ["checkboxgroup", "simple-list"],
  ["radiogroup", "radio-group"],
  ["selectbox", "select-box"],
]);

/** Pass the property twice: a list takes the control of its `items`, under the list's own keywords. */
export function getControlTypeAndDataType(typeSource: JsonSchema, keywordSource: JsonSchema): ControlType {
  switch (typeSource.type) {
    case "string":
      return getTextControlType(keywordSource);
    case "number":
    case "integer":
      // Options win over the number type: an integer with qvEnum becomes a select box and loses
      // its data type.
      return hasOptions(keywordSource)
        ? { type: "select-box" }
        : { type: "text-box", dataType: typeSource.type };
    case "boolean":
      return { type: keywordSource.qvFormat?.presentationType === "toggle" ? "toggle-switch" : "check-box" };
    case "array":
      // The grid test comes first, since a grid has no single item control. Otherwise the items
      // give the type and the list gives format and options: integer items under a plain list end
      // as an integer text box. A list without items ends as a plain text box.
      return isDataGrid(keywordSource)
        ? { type: "table" }
        : getControlTypeAndDataType(typeSource.items ?? {}, keywordSource);
    default:
      return { type: "text-box" };
  }
}

/** A new control with a new id. Throws when the palette lacks its type. */
export function getControlFromSchemaProperty(
  propertyPath: string,
  property: JsonSchema,
  isRequired: boolean | undefined,
  schemaId: string | undefined,
  palette: readonly DesignControl[],
  service?: LocalizationService,
): DesignControl {
  const { type, dataType } = getControlTypeAndDataType(property, property);
  // requireControl returns a deep copy, so the changes below don't reach the palette. The copy
  // still has the palette record's id, and the new one must be set before grid columns derive
  // their parent and delete ids from it.
  const control = { ...requireControl(palette, type, dataType), id: getNewControlConfigId() };
  const { runtime, designer } = control;
  // When no data type was chosen, the one of the palette record stays, such as string for a plain
  // text box.
  if (dataType !== undefined) runtime.dataType = dataType;
  if (type === "user-control") runtime.user = { showGroups: dataType === "userorgroup", showUsers: true };
  // Only an explicit selectbox presentation does this; a select box chosen because of its options
  // keeps the palette's setting.
  if (type === "select-box" && property.qvFormat?.presentationType === "selectbox")
    designer.disableTypeAhead = true;
  // Builds a control for each column by calling back into this function. It ends after one level
  // because filterColumns drops nested grids.
  if (type === "table") addDataGridColumns(control, propertyPath, property, palette, service);

  const localized = service?.getLocalizedProperty?.(propertyPath);
  // The localized title wins over the schema's own, and the last part of the path is the fallback.
  // An empty title counts as present.
  const text = localized?.title ?? property.title ?? getPropertyNameFromPropertyPath(propertyPath);
  const placeholder = localized?.qvFormat?.placeholder ?? property.qvFormat?.placeholder;
  const tooltip = localized?.qvFormat?.tooltip ?? property.qvFormat?.tooltip;
  localizeControlFromDesign(control, { label: { text }, title: { text }, placeholder, tooltip });
  if (placeholder && isInArray(runtime.dataType, defaultPlaceholderDataTypes))
    runtime.useDefaultPlaceholder = false;

  runtime.required = isRequired === true;
  runtime.propertyPath = propertyPath;
  // A control that the palette already marks as repeating stays so.
  runtime.repeating ||= isRepeating(property);
  runtime.readOnly = isReadOnly(control, property);
  runtime.schemaId = schemaId ?? runtime.schemaId;
  return control;
}

/** The columns share the width; the first takes what the division leaves over. */
export function addDataGridColumns(
  { id, runtime: { table } }: DesignControl,
  propertyPath: string,
  property: JsonSchema,
  palette: readonly DesignControl[],
  service?: LocalizationService,
): void {
  const row = findSchemaOfProperty(property, service?.additionalSchemas);
  const columns = Object.entries(filterColumns(row?.properties));
  if (!table || !row || columns.length === 0) return;
  // Needs an image button in the palette, or the lookup throws. Tables that don't allow adding
  // rows get no delete column.
  const deleteColumn =
    table.allowAdd && getConfigForDeleteColumn(getDeleteColumnId(id), id, palette, service);
  const budget = 100 - (deleteColumn ? Number(deleteColumn.runtime.width.value) : 0);
  for (const [index, [name, schema]] of columns.entries()) {
    const isRequired = isRequiredInArray(row.required, name);
    const column = getControlFromSchemaProperty(
      `${propertyPath}.${name}`,
      schema,
      isRequired,
      row.$id,
      palette,
      service,
    );
    // With a delete column of 10 and four columns, the budget is 90: each gets 22, and the
    // remainder of 2 makes the first 24, so the sum is 100 again.
    const width = Math.floor(budget / columns.length) + (index === 0 ? budget % columns.length : 0);
    column.runtime.width = { unit: "%", value: String(width) };
    table.columns.push(column);
  }
  if (deleteColumn) table.columns.push(deleteColumn);
}

export function filterColumns(
  properties: Record<string, JsonSchema> | undefined,
): Record<string, JsonSchema> {
  // Unusable properties are filtered out before the cut, so they don't use up any of the five
  // places.
  const usable = Object.entries(properties ?? {}).filter(
    ([name, property]) =>
      isBindableName(name) && name !== ROW_ID && isValidObject(property) && !isDataGrid(property),
  );
  return Object.fromEntries(usable.slice(0, maxColumnCount));
}

export function getPropertyNameFromPropertyPath(path: unknown): string {
  // Without a dot, lastIndexOf gives -1 and the slice starts at 0, so the whole path is the name.
  return typeof path === "string" ? path.slice(path.lastIndexOf(".") + 1) : "";
}

export function isReadOnly(control: DesignControl | undefined, property: JsonSchema | undefined): boolean {
  // The items' own flag decides when it is set: false there overrides true on the list. The list's
  // flag counts only when the items have none.
  const ofItems = property?.type === "array" ? property.items?.readOnly : undefined;
  return control?.runtime.readOnly === true || (ofItems ?? property?.readOnly) === true;
}

export function isRequiredInArray(required: unknown, name: string): boolean {
  return isInArray(name, required);
}

function getTextControlType(property: JsonSchema): ControlType {
  const { presentationType, dataType } = property.qvFormat ?? {};
  const optionControl = optionControls.get(presentationType);
  // Tested before the date formats, so a date with options becomes a select box. A presentation
  // type from the map wins even when the property has no options.
  if (optionControl || hasOptions(property)) return { type: optionControl ?? "select-box" };
  if (dataType === "date") return { type: "datetime", dataType };
  // The spelling changes because the palette record says dateTime and the lookup compares exactly.
  if (dataType === "datetime") return { type: "datetime", dataType: "dateTime" };
  if (presentationType === "textarea") return { type: "text-area" };
  // The data type travels along to decide whether groups are shown; the palette lookup ignores it
  // for this control.
  if (presentationType === "user") return { type: "user-control", dataType };
  if (presentationType === "richtext") return { type: "richtext-editor" };
  return isInArray(dataType, textNumberDataTypes) ? { type: "text-box", dataType } : { type: "text-box" };
}

/**
 * Presence is enough: an empty qvEnum list counts as options.
 */
function hasOptions(property: JsonSchema): boolean {
  return property.qvEnum !== undefined || property.qvOptions !== undefined;
}
