/** What a keyword's check gets and returns, and how it finds its way in the data. */
import type { JsonRecord } from "#base/json";
import type { ExternalReference, JsonSchema } from "../schema.ts";
import { getMember, isValidObject } from "../values.ts";

/** What the caller of a validation knows besides the data. */
export interface ValidationContext {
  /** Defaults to those of the root schema. */
  qvExternalReferences?: readonly ExternalReference[];
  /** The values of `${name}` placeholders, by name. */
  qvVariables?: JsonRecord;
  metadata?: unknown;
}

/** Where the checked value lies. */
export interface DataContext {
  /** A JSON pointer; empty at the root. */
  instancePath: string;
  parentData?: unknown;
  parentDataProperty?: string | number;
  rootData: unknown;
}

/** A failed check. */
export interface Finding {
  instancePath: string;
  message: string;
  params: JsonRecord;
}

/** A finding with the keyword that was checked and the `$id` of its schema. */
export interface SchemaError extends Finding {
  keyword: string;
  schemaId?: string;
}

/** `data` passes when the result is empty. */
export type KeywordCheck<KeywordValue = unknown> = (
  this: ValidationContext,
  keywordValue: KeywordValue,
  data: unknown,
  parentSchema: JsonSchema,
  dataContext: DataContext,
) => Finding[];

export function appendToPointer(pointer: string, name: string | number): string {
  if (typeof name === "number" || !/[~/]/.test(name)) return `${pointer}/${name}`;
  return `${pointer}/${name.replaceAll("~", "~0").replaceAll("/", "~1")}`;
}

export function splitPointer(pointer: string): string[] {
  return pointer
    .split("/")
    .slice(1)
    .map((segment) => segment.replaceAll("~1", "/").replaceAll("~0", "~"));
}

/** The dotted property path of a pointer into `rootData`: "/orders/2/code" gives "orders.code". */
export function toPropertyPath(pointer: string, rootData: unknown): string {
  const names: string[] = [];
  let holder = rootData;
  for (const segment of splitPointer(pointer)) {
    if (!Array.isArray(holder)) names.push(segment);
    holder = getMember(holder, segment);
  }
  return names.join(".");
}

/**
 * The value at a dotted path from the root. In a grid that holds the checked value, its own row is read;
 * a column of any other grid gives the list of its values.
 */
export function getPropertyValue(propertyPath: string, { instancePath, rootData }: DataContext): unknown {
  let ownPath = splitPointer(instancePath);
  let value = rootData;
  for (const name of propertyPath.split(".")) {
    if (Array.isArray(value) && ownPath.length > 0) value = getMember(value, ownPath.shift() ?? "");
    value = Array.isArray(value)
      ? value.flatMap((row) => getMember(row, name) ?? [])
      : getMember(value, name);
    ownPath = ownPath[0] === name ? ownPath.slice(1) : [];
  }
  return value;
}

/** The keyword's own value, or that of the property it names, or its default: the first that `convert` accepts. */
export function getKeywordValueOrDefault<T>(
  keywordValue: unknown,
  convert: (value: unknown) => T | undefined,
  dataContext: DataContext,
): T | undefined {
  if (!isValidObject(keywordValue)) return convert(keywordValue);
  const { propertyPath } = keywordValue;
  const value = typeof propertyPath === "string" ? getPropertyValue(propertyPath, dataContext) : undefined;
  return convert(value) ?? convert(keywordValue.default);
}

/** Runs `check` on each entry of a list, or on any other value itself. */
export function checkEntries(
  data: unknown,
  instancePath: string,
  check: (value: unknown, instancePath: string) => Finding[],
): Finding[] {
  if (!Array.isArray(data)) return check(data, instancePath);
  return data.flatMap((entry, index) => check(entry, instancePath && `${instancePath}/${index}`));
}

export function isPlainValue(value: unknown): value is string | number | boolean {
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean";
}
