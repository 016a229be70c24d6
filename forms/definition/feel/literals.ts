/** Constants, properties and system values as FEEL text. Data types are in lower case. */
import { readDecimal, textNumberDataTypes } from "#base/culture";
import { ComponentType, type ConstraintComponent, FEEL_SYSTEM_VALUES } from "./components.ts";

export const NUMERIC_DATA_TYPES: ReadonlySet<unknown> = new Set([
  "number",
  "integer",
  ...textNumberDataTypes,
]);

/** The instant that a day or a year stands for: the one after or before it, its first or its last. */
export type DateMode = "after" | "before" | "start" | "end" | "exact";

/** Numbers keep all their digits and get no exponent, which the evaluator would misread. */
export function formatValue(value: unknown, dataType?: string): string {
  if (value === undefined || value === null) return "null";
  if (typeof value === "boolean") return String(value);
  if (typeof value === "number") return readDecimal(value)?.toFixed() ?? "null";
  if (value instanceof Date) return `date("${value.toISOString().slice(0, 10)}")`;
  if (Array.isArray(value)) return `[${value.map((item) => formatValue(item, dataType)).join(", ")}]`;
  const number = NUMERIC_DATA_TYPES.has(dataType) ? readDecimal(value) : undefined;
  if (number) return number.toFixed();
  const text = typeof value === "string" ? value : JSON.stringify(value);
  return `"${text.replace(/["\\]/g, "\\$&").replaceAll("\n", "\\n").replaceAll("\r", "\\r")}"`;
}

/** Anything but a date (YYYY-MM-DD) or a year stays as it is. */
export function convertToDateTime(text: string, mode: DateMode): string {
  const isYear = /^\d{4}$/.test(text);
  if (!isYear && !/^\d{4}-\d\d-\d\d$/.test(text)) return text;
  const instant = new Date(text);
  if (Number.isNaN(instant.getTime())) return text;
  if (mode === "after" || mode === "end") {
    if (isYear) instant.setUTCFullYear(instant.getUTCFullYear() + 1);
    else instant.setUTCDate(instant.getUTCDate() + 1);
  }
  if (mode === "before" || mode === "end") instant.setUTCSeconds(-1);
  return instant.toISOString().replace(".000", "");
}

/** Safe for any name. A dotted path may lead through a grid, where only `valueAt` knows the tested row. */
export function buildPropertyRef(path: string): string {
  return path.includes(".") ? `valueAt(${formatValue(path)})` : `get value(data, ${formatValue(path)})`;
}

/** FEEL doesn't calculate with texts, so a number that is stored as one is converted. */
export function formatPropertyRef(reference: string, dataType?: string): string {
  return textNumberDataTypes.includes(dataType) ? `number(${reference})` : reference;
}

/** Nothing for a component that is no value, or is an unknown system value. */
export function formatOperand(
  component: ConstraintComponent | undefined,
  dataType?: string,
): string | undefined {
  switch (component?.type) {
    case ComponentType.CONSTANT:
      return formatValue(component.value, dataType);
    case ComponentType.PROPERTY:
      // The other property may store its number as text, even if this one doesn't.
      return formatPropertyRef(
        buildPropertyRef(String(component.value)),
        NUMERIC_DATA_TYPES.has(dataType) ? "decimal" : dataType,
      );
    case ComponentType.SYSTEM:
      return FEEL_SYSTEM_VALUES.get(component.value);
    default:
      return undefined;
  }
}
