import { digitsOf, isNumeric, roundExact } from "#sandbox/kernel";
import { Problem } from "#sandbox/models/expressions";

/** The types that the services know. */
export const variableTypes = [
  "string",
  "json",
  "integer",
  "long",
  "double",
  "boolean",
  "date",
  "datetime",
] as const;

export type VariableType = (typeof variableTypes)[number];

export interface Variable {
  name: string;
  type: VariableType;
  /** Plain JSON, with exact numbers. Dates are ISO texts in UTC. */
  value: unknown;
  encryption?: true;
  /** Dropped when the instance next waits. */
  transient?: true;
}

/** A variable with its value in the form of its type. Without a type, the value decides. */
export function toVariable(name: string, value: unknown, type = typeOf(value)): Variable {
  return { name, type, value: value === null || value === undefined ? null : conversions[type](value, name) };
}

/** A new value for a variable, which keeps its type if the value allows that. */
export function changed(variable: Variable, value: unknown): Variable {
  try {
    return { ...variable, ...toVariable(variable.name, value, keptType(variable.type, value)) };
  } catch (error) {
    if (!(error instanceof Problem)) throw error;
    return { ...variable, ...toVariable(variable.name, value) };
  }
}

/** The old type is kept only if the value fits it: texts and numbers are never converted into each other. */
function keptType(type: VariableType, value: unknown): VariableType {
  const own = typeOf(value);
  const isKept = own === type || value === null || kinds[own] === kinds[type] || type === "json";
  return isKept ? type : own;
}

const kinds: Record<VariableType, string> = {
  string: "text",
  json: "structure",
  integer: "number",
  long: "number",
  double: "number",
  boolean: "truth",
  date: "text",
  datetime: "text",
};

const largestInteger = 2 ** 31 - 1;

function typeOf(given: unknown): VariableType {
  const value = roundExact(given);
  if (typeof value === "boolean") return "boolean";
  if (typeof value === "object" && value !== null) return "json";
  if (typeof value !== "number") return "string";
  if (!Number.isInteger(value)) return "double";
  return Math.abs(value) > largestInteger ? "long" : "integer";
}

const conversions: Record<VariableType, (value: unknown, name: string) => unknown> = {
  string(value, name) {
    if (isNumeric(value)) return digitsOf(value);
    if (typeof value !== "object") return String(value);
    throw new Problem(`The variable ${name} is no text`);
  },
  json: (value) => (typeof value === "string" ? parsedOr(value) : value),
  integer: wholeNumber,
  long(value, name) {
    const digits = isNumeric(value) ? digitsOf(value) : value;
    return exceedsNumber(digits) ? { $exact: digits } : wholeNumber(value, name);
  },
  double: toNumber,
  boolean(value, name) {
    if (typeof value === "boolean") return value;
    if (/^(true|false)$/i.test(String(value))) return String(value).toLowerCase() === "true";
    throw new Problem(`The variable ${name} is neither true nor false`);
  },
  date: toInstant,
  datetime: toInstant,
};

/** Editors also send JSON as text. Text that doesn't parse becomes a JSON string. */
function parsedOr(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

function toNumber(given: unknown, name: string): number {
  const value = roundExact(given);
  const isNumber = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  const number = isNumber ? Number(value) : Number.NaN;
  if (Number.isFinite(number)) return number;
  throw new Problem(`The variable ${name} is no number`);
}

const exceedsNumber = (value: unknown): boolean =>
  typeof value === "string" && /^-?\d{16,19}$/.test(value) && !Number.isSafeInteger(Number(value));

function wholeNumber(value: unknown, name: string): number {
  const number = toNumber(value, name);
  if (Number.isInteger(number)) return number;
  throw new Problem(`The variable ${name} is no whole number`);
}

function toInstant(value: unknown, name: string): string {
  const date = new Date(typeof value === "number" ? value : String(value));
  if (!Number.isNaN(date.getTime())) return date.toISOString();
  throw new Problem(`The variable ${name} is no date`);
}
