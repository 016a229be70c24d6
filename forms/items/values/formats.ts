/** The form in which a schema wants a value stored, and the texts that controls show for it. */
import * as culture from "#base/culture";
import { newId } from "#base/id";
import type { JsonRecord } from "#base/json";
import { isDataGrid, isRequired, isReservedName, isValidObject, type JsonSchema } from "#forms/definition";
import { lastSegment, ROW_ID, type SystemConfig } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { SchemaDefinition } from "../records.ts";
import {
  getPropertySchema,
  getSchemaDefinitonByPropertyPath,
  holdsRows,
  type SchemaTables,
} from "../schemas/schemas.ts";
import { rowIdOf } from "./paths.ts";

type Settings = SchemaTables & Pick<FormState, "whenValueEmptySetToEmpty">;
type Described = Pick<SchemaDefinition, "schemaRoot"> | undefined;

/** A copy of loaded data in stored form, in which every grid row has an id. `prefix` ends with a point. */
export function normalizeValues(
  state: Settings,
  itemId: string,
  values: JsonRecord,
  prefix = "",
  isGridRow = false,
): JsonRecord {
  const result: JsonRecord = {};
  for (const [key, value] of Object.entries(values)) {
    if (isReservedName(key)) continue;
    const path = prefix + key;
    if (Array.isArray(value)) result[key] = normalizeArray(state, path, itemId, value);
    else if (isValidObject(value)) result[key] = normalizeValues(state, itemId, value, `${path}.`);
    else result[key] = normalizeValue(state, path, itemId, value);
  }
  if (isGridRow) result[ROW_ID] ??= newId();
  return result;
}

function normalizeArray(state: Settings, path: string, itemId: string, list: unknown[]): unknown {
  const property = getPropertySchema(state, path, itemId);
  const isGrid = isDataGrid(property) || holdsRows(property);
  const entries = list.map((entry) =>
    isValidObject(entry) ? normalizeValues(state, itemId, entry, `${path}.`, isGrid) : entry,
  );
  if (isGrid) replaceUnusableIds(entries.filter(isValidObject));
  return normalizeValue(state, path, itemId, entries);
}

/** Edits of a row would go to its namesake, or be lost if its id has the point that separates a row path. */
function replaceUnusableIds(rows: JsonRecord[]): void {
  const ids = new Set<string>();
  for (const row of rows) {
    if (ids.has(rowIdOf(row)) || rowIdOf(row).includes(".")) row[ROW_ID] = newId();
    ids.add(rowIdOf(row));
  }
}

/** Of a repeating property only the entry at `repeatIndex` is converted, or all without one. */
export function normalizeValue(
  state: Settings,
  path: string,
  itemId: string,
  value: unknown,
  repeatIndex?: number,
): unknown {
  const definition = getSchemaDefinitonByPropertyPath(state, path, itemId);
  const repeating = Array.isArray(value) && definition?.schemaRoot?.qvFormat?.repeating === true;
  const result = formatValue(value, definition, repeating, repeatIndex);
  if (!isEmptyValue(result, repeating)) return result;
  if (isRequired(definition?.owner, lastSegment(path))) return repeating ? [] : result;
  return state.whenValueEmptySetToEmpty ? result : null;
}

/** A repeater always shows one entry, so a list of one empty entry is empty too. */
export function isEmptyValue(value: unknown, repeating = false): boolean {
  if (repeating && Array.isArray(value)) return value.length <= 1 && isEmptyValue(value[0]);
  return value === "" || value === null || value === undefined;
}

/** The stored form for the property's type. What can't be converted stays, for validation to report. */
export function formatValue(
  value: unknown,
  definition: Described,
  repeating = false,
  repeatIndex?: number,
): unknown {
  const property = definition?.schemaRoot;
  if (!repeating || !Array.isArray(value)) return convert(value, property);
  return value.map((entry, index) => {
    if (repeatIndex !== undefined && index !== repeatIndex) return entry;
    return entry === "" && entryType(property) !== "string" ? null : convert(entry, property);
  });
}

/** The entry index that ends the id of a repeater's entry. */
export function getRepeatingIndex(element: string | { id: string } | undefined): number | undefined {
  const digits = /_(\d+)$/.exec(typeof element === "object" ? element.id : (element ?? ""))?.[1];
  return digits === undefined ? undefined : Number(digits);
}

export function formatDisplayValue(
  value: unknown,
  dataType: string,
  locale: string,
  definition: Described,
  systemConfig?: SystemConfig,
): unknown {
  const { precision, scale } = definition?.schemaRoot?.qvFormat ?? {};
  return culture.formatValue(value, dataType, locale, { numbers: systemConfig?.numbers, precision, scale });
}

export function getDefaultPlaceholder(locale: string, definition: Described): string {
  const format = definition?.schemaRoot?.qvFormat ?? {};
  return isDateType(format.dataType)
    ? culture.buildDatePlaceholder(format.dataType, locale)
    : culture.buildNumberPlaceholder(locale, format);
}

/** The property's type; for a list, the type of its entries. */
export const entryType = (property: JsonSchema | undefined): JsonSchema["type"] =>
  property?.type === "array" ? property.items?.type : property?.type;

export const isDateType = (dataType: unknown): boolean => dataType === "date" || dataType === "datetime";

function convert(value: unknown, property: JsonSchema | undefined): unknown {
  const type = entryType(property);
  const dataType = property?.qvFormat?.dataType;
  if (type === "boolean") return value === "true" || value === "false" ? value === "true" : value;
  if (type === "integer" || type === "number") return culture.parseByDataType(value, type);
  if (type !== "string") return value;
  if (isDateType(dataType)) return formatDate(value, dataType);
  if (dataType === "integer" || dataType === "number") return value;
  const stored = culture.parseByDataType(value, dataType);
  // A zero before the point would count against the precision.
  const dropsZero = typeof stored === "string" && culture.isFractionOnly(property?.qvFormat ?? {});
  return dropsZero ? stored.replace(/^(-?)0(?=\.\d+$)/, "$1") : stored;
}

/** A date is stored as its day, a date-time as an instant in UTC. Texts are never parsed, so none rolls over. */
function formatDate(value: unknown, dataType: string | undefined): unknown {
  const text = value instanceof Date ? value.toJSON() : value;
  if (dataType !== "date" || typeof text !== "string") return text;
  return /^(\d{4}-\d\d-\d\d)T00:00:00(?:\.0+)?Z?$/.exec(text)?.[1] ?? text;
}
