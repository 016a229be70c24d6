/** The text of a cell outside the row that is being edited. */
import { isRecord, readRecord, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import { Qz5SingletonDateLocalizationHelper, Qz5SingletonNumberLocalizationHelper } from "../core/index.ts";
import { readStoredDate } from "../dates/index.ts";
import type { Cell } from "./cells.ts";

const numericDataTypes = new Set(["integer", "bigint", "numeric", "number", "decimal", "currency"]);
const textBoxTypes = new Set(["text-box", "text-box-with-intellisense"]);
/** Without a property, these controls show their label. */
const labeledTypes = new Set(["label", "link", "button"]);

const dates = new Qz5SingletonDateLocalizationHelper();
const numbers = new Qz5SingletonNumberLocalizationHelper();

export const isNumericCell = ({ type = "", dataType }: ControlDefinition): boolean =>
  textBoxTypes.has(type) && numericDataTypes.has(readText(dataType));

export const isBooleanCell = ({ type }: ControlDefinition): boolean =>
  type === "check-box" || type === "toggle-switch";

export function processDisplayText(cell: Cell, definition: ControlDefinition): string {
  if (!definition.propertyPath && labeledTypes.has(definition.type ?? ""))
    return stripAllTags(readRecord(definition.label).text);
  return getEntryTexts(cell, definition).join(", ");
}

/** One text for each entry of a list, or the one text of any other value. An empty value has none. */
export function getEntryTexts({ text, value }: Cell, definition: ControlDefinition): string[] {
  const shown = text ?? value;
  return (Array.isArray(shown) ? shown : [shown])
    .map((entry) => formatEntry(entry ?? "", definition))
    .filter(Boolean);
}

/** Numbers and dates sort by their value, not their text. All other cells give 0. */
export function getSortValue({ value }: Cell, definition: ControlDefinition): number {
  if (isNumericCell(definition)) return Number.parseFloat(readText(value)) || 0;
  return (definition.type === "datetime" && Date.parse(readText(value))) || 0;
}

function formatEntry(entry: unknown, definition: ControlDefinition): string {
  const { type } = definition;
  const dataType = readText(definition.dataType);
  // Files and people are records.
  if (isRecord(entry)) return readText(entry.text ?? entry.name);
  if (numericDataTypes.has(dataType)) {
    const isFormatted = isNumericCell(definition) || type === "components-list";
    return String(isFormatted ? numbers.formatValue(entry, dataType) : entry);
  }
  const withTime = dataType !== "date";
  const date = (dataType === "date" || type === "datetime") && readStoredDate(entry, withTime);
  return date ? dates.formatDate(date, withTime) : String(entry);
}
