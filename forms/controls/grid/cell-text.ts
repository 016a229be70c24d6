/** The text of a cell outside the row that is being edited. */
import { isRecord, readRecord, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import type { ControlElement } from "../core/index.ts";
import { readStoredDate } from "../dates/index.ts";
import type { Cell } from "./cells.ts";

const numericDataTypes = new Set(["integer", "bigint", "numeric", "number", "decimal", "currency"]);
const textBoxTypes = new Set(["text-box", "text-box-with-intellisense"]);
/** Without a property, these controls show their label. */
const labeledTypes = new Set(["label", "link", "button"]);

export const isNumericCell = ({ type = "", dataType }: ControlDefinition): boolean =>
  textBoxTypes.has(type) && numericDataTypes.has(readText(dataType));

export const isBooleanCell = ({ type }: ControlDefinition): boolean =>
  type === "check-box" || type === "toggle-switch";

export function processDisplayText(grid: ControlElement, cell: Cell, definition: ControlDefinition): string {
  if (!definition.propertyPath && labeledTypes.has(definition.type ?? ""))
    return stripAllTags(readRecord(definition.label).text);
  return getEntryTexts(grid, cell, definition).join(", ");
}

/** One text for each entry of a list, or the one text of any other value. An empty value has none. */
export function getEntryTexts(
  grid: ControlElement,
  { text, value }: Cell,
  definition: ControlDefinition,
): string[] {
  const shown = text ?? value;
  return (Array.isArray(shown) ? shown : [shown])
    .map((entry) => formatEntry(grid, entry ?? "", definition))
    .filter(Boolean);
}

/** Numbers and dates sort by their value, not their text. All other cells give 0. */
export function getSortValue({ value }: Cell, definition: ControlDefinition): number {
  if (isNumericCell(definition)) return Number.parseFloat(readText(value)) || 0;
  return (definition.type === "datetime" && readStoredDate(value, true)?.getTime()) || 0;
}

function formatEntry(grid: ControlElement, entry: unknown, definition: ControlDefinition): string {
  const { type } = definition;
  const dataType = readText(definition.dataType);
  // Files and people are records.
  if (isRecord(entry)) return readText(entry.text ?? entry.name);
  if (numericDataTypes.has(dataType)) {
    const isFormatted = isNumericCell(definition) || type === "components-list";
    return String(isFormatted ? grid.numberLocalizationHelper.formatValue(entry, dataType) : entry);
  }
  const withTime = dataType !== "date";
  const date = (dataType === "date" || type === "datetime") && readStoredDate(entry, withTime);
  return date ? grid.dateLocalizationHelper.formatDate(date, withTime) : String(entry);
}
