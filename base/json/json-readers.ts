import { ExactNumber, parseExactJson } from "./exact-number.ts";

/** Lenient readers for service responses: each returns its type, or an empty value of it. */
export type JsonRecord = Record<string, unknown>;

export const isRecord = (value: unknown): value is JsonRecord =>
  typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof ExactNumber);

export const readRecord = (value: unknown): JsonRecord => (isRecord(value) ? value : {});

/** A member of a record's own. All objects have others, such as "constructor". */
export const memberOf = (value: unknown, name: string): unknown =>
  isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;

export const readList = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Numbers are texts too: some services write versions and ids as such. */
export const readText = (value: unknown): string =>
  typeof value === "string" || typeof value === "number" || value instanceof ExactNumber ? String(value) : "";

/** A name without the marks that reverse what follows them: they would show "exe.jpg" for a file "gpj.exe". */
export const readName = (value: unknown): string => readText(value).replace(/[\u202d\u202e]/g, "");

export const readNumber = (value: unknown): number | null => (typeof value === "number" ? value : null);

/** How many entries a list has. Some services write the number as a text. */
export const readCount = (value: unknown): number | null =>
  typeof value === "string" && /^\d+$/.test(value) ? Number(value) : readNumber(value);

/** By this, forms tell the rows of a list apart. Rows from elsewhere have no id. */
export const rowIdOf = (row: unknown): unknown => readRecord(row)["qz5mc-row-id"];

/** A text as it is, nothing as "", a list or a record as JSON. */
export const textOrJson = (value: unknown): string =>
  isRecord(value) || Array.isArray(value) ? JSON.stringify(value) : String(value ?? "");

/** The value that a JSON text holds; undefined for anything else. */
export function readJson(text: unknown): unknown {
  try {
    return typeof text === "string" ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}

/** The same for a value that is written back or sent on. */
export function readExactJson(text: string): unknown {
  try {
    return parseExactJson(text);
  } catch {
    return undefined;
  }
}

/** Parses a structured value that is stored as JSON text. Any other value is returned unchanged. */
export const storedValue = (value: unknown): unknown =>
  typeof value === "string" && /^\s*[[{]/.test(value) ? (readJson(value) ?? value) : value;

/** A stored value as its attribute takes it now: the object may be older than a change of "Repeating". */
export function toPresentForm(stored: unknown, repeating: boolean): unknown {
  if ((stored ?? "") === "" || Array.isArray(stored) === repeating) return stored;
  if (!Array.isArray(stored)) return [stored];
  return stored.length === 1 ? stored[0] : stored;
}

/** Drops the fields that have no value. Also copies what a framework has wrapped in a Proxy, which `structuredClone` refuses. */
export const copyJson = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value));

/** Whether two values would be stored as the same JSON text. */
export const isSameJson = (a: unknown, b: unknown): boolean =>
  a === b || JSON.stringify(a) === JSON.stringify(b);

const sortMembers = (_key: string, value: unknown): unknown =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value;

/** A value as JSON text in which the order of members doesn't count. */
export const sortedJson = (value: unknown): string => JSON.stringify(value, sortMembers);

/** `isSameJson`, but the order of members doesn't count. Services may change it. */
export const hasSameMembers = (a: unknown, b: unknown): boolean => sortedJson(a) === sortedJson(b);
