import { dayOf, withOwnTime } from "#base/date";
import {
  ExactNumber,
  hasSameMembers,
  isRecord,
  type JsonRecord,
  memberOf,
  readExactJson,
  readRecord,
  rowIdOf,
} from "#base/json";

/*
 * A form returns only what its schema has, and in the schema's notation: rows lose the members that have no column, times
 * become days, and each row gets an id. What nobody has edited must stay as it was given to the form.
 */

/**
 * The data that was given to a form, with what somebody has entered.
 *
 * @param initial what the form returned before that
 * @param entered what it returns now
 */
export function withEntries(given: unknown, initial: unknown, entered: unknown): unknown {
  if (hasSameMembers(initial, entered)) return given;
  if (isRecord(given) && isRecord(initial) && isRecord(entered))
    return mapMembers({ ...given, ...entered }, (name) =>
      withEntries(given[name], initial[name], entered[name]),
    );
  if (Array.isArray(given) && Array.isArray(initial) && Array.isArray(entered))
    return entered.map((entry, at) => {
      const id = rowIdOf(entry);
      const samePlace = entered.length === initial.length ? at : -1;
      const place = id === undefined ? samePlace : initial.findIndex((row) => rowIdOf(row) === id);
      return withEntries(given[place], initial[place], entry);
    });
  if (typeof given === "number" || given instanceof ExactNumber) return asNumber(entered);
  return typeof entered === "string" ? withOwnTime(entered) : entered;
}

/** What a field's schema says of its value. */
export interface FieldKind {
  type?: unknown;
  items?: { $ref?: string };
  qvFormat?: { dataType?: string };
}

/**
 * A stored value as a field takes it. The field may have been one of another kind when the value was stored. An empty list
 * is what an untouched field has handed in, and leaves a required one to be filled in.
 */
export function toFieldValue(value: unknown, { type, items, qvFormat }: FieldKind): unknown {
  if (Array.isArray(value) && value.length === 0) return null;
  if ((value ?? "") === "" || typeof value === "object") return value;
  if (type === "array") return items?.$ref ? value : [value];
  if (qvFormat?.dataType === "date") return dayOf(String(value)) || value;
  return type === "string" ? String(value) : value;
}

export interface ReadingOptions {
  /** Somebody will go on later, so required fields may still be empty. */
  isUnfinished?: boolean;
  /** A field that nobody has filled in is null. Otherwise the data leaves it out. */
  withBlanks?: boolean;
}

/** The data of a form at three times. The last two are as the form returns them, which leaves out what is empty. */
interface FormStates {
  given: JsonRecord;
  /** With default values, before anybody entered something. */
  shown: JsonRecord;
  entered: JsonRecord;
}

/** The data that a form hands in, and what that would be if nobody had entered anything. */
export function handedIn(
  fields: ReadonlyMap<string, FieldKind>,
  { given: data, shown, entered }: FormStates,
  { isUnfinished = false, withBlanks = false }: ReadingOptions,
): { formData: JsonRecord; initialData: JsonRecord } {
  const untouched = isUnfinished ? {} : untouchedAnswers(fields, { ...shown, ...entered });
  const initial: JsonRecord = { ...shown, ...untouched };
  const filled: JsonRecord = { ...entered, ...untouched };
  // What was given as null stays, so that an emptied default value doesn't come back in the next step.
  const names = new Set([...fields.keys(), ...Object.keys({ ...initial, ...filled })]);
  const given = Object.fromEntries(Object.entries(data).filter(([name]) => names.has(name)));
  const emptied = Object.keys(initial).filter(
    (name) => !Object.hasOwn(filled, name) && (initial[name] ?? "") !== "",
  );
  const emptyValue = (name: string) => (fields.get(name)?.type === "array" ? [] : null);
  const now = { ...filled, ...Object.fromEntries(emptied.map((name) => [name, emptyValue(name)])) };
  const blanks = withBlanks ? Object.fromEntries([...fields.keys()].map((name) => [name, null])) : {};
  return {
    formData: { ...blanks, ...readRecord(withDefaults(withEntries(given, initial, now), now, given)) },
    initialData: { ...blanks, ...readRecord(withDefaults(given, initial, given)) },
  };
}

/**
 * What the fields say that nobody has touched: no for a box, and nothing chosen, listed or added for a field with several
 * values. A process can only use that if it is there.
 */
const untouchedAnswers = (fields: ReadonlyMap<string, FieldKind>, data: JsonRecord): JsonRecord =>
  Object.fromEntries(
    [...fields]
      .filter(([name, { type }]) => (type === "boolean" || type === "array") && !Object.hasOwn(data, name))
      .map(([name, { type }]) => [name, type === "boolean" ? false : []]),
  );

/** What a value must be like by the kind of its field, as against how large or long it may be. */
const kindKeywords = ["type", "qvFormat", "qvEnum", "qvOptions"];

/**
 * The problems that keep a form from being submitted. A value that doesn't fit its field's kind, since that has changed,
 * stays as it is until somebody enters another one.
 */
export const blockingProblems = <Problem extends { propertyPath: string; keyword: string }>(
  problems: readonly Problem[],
  initial: unknown,
  entered: unknown,
): Problem[] =>
  problems.filter(({ propertyPath, keyword }) => {
    const value = valueAt(entered, propertyPath);
    // An emptied number has too few digits only where one is required.
    const isMissing = keyword === "qvFormat" && value === "";
    const isKept = !isMissing && hasSameMembers(valueAt(initial, propertyPath), value);
    return !isKept || !kindKeywords.includes(keyword);
  });

/** Those of values and files that were entered, as against fields that are still to be filled in or ticked. */
export const problemsOfEntries = <Problem extends { propertyPath: string; keyword: string }>(
  problems: readonly Problem[],
  entered: unknown,
): Problem[] =>
  problems.filter(({ propertyPath, keyword }) => {
    // The data has a file only once it is uploaded.
    if (keyword === "upload" || keyword === "uploadCount") return true;
    const value = valueAt(entered, propertyPath) ?? "";
    return value !== false && String(value) !== "";
  });

/** Whether nothing keeps a form from being submitted but files that were too many for their field. */
export const areOnlyLeftOutFiles = (problems: readonly unknown[]): boolean =>
  problems.length > 0 && problems.every((problem) => memberOf(problem, "keyword") === "uploadCount");

/** Why a form isn't submitted. Its fields show what is wrong with them, but not that a file isn't in the data. */
export function describeProblems(problems: readonly unknown[]): string {
  if (areOnlyLeftOutFiles(problems))
    return "The field takes no more files, so the last ones weren't added. Remove others first, or press the button again to go on without them.";
  const unchosen = problems.find((problem) => memberOf(problem, "keyword") === "unchosen");
  if (unchosen)
    return `Nothing was chosen for what you typed: ${memberOf(unchosen, "message")}. Choose it again, or press the button again to go on without.`;
  const [first] = problems;
  if (memberOf(first, "keyword") === "refusedFiles")
    return `Too large for the field, or of a type that it doesn't take: ${memberOf(first, "message")}. Press the button again to go on without.`;
  return problems.every((problem) => memberOf(problem, "keyword") === "upload")
    ? "Not all files are uploaded yet. Wait for them, or remove those that failed."
    : "There are problems in the form validation, please fix them";
}

/** @param pointer such as "/parts/2/code" */
const valueAt = (data: unknown, pointer: string): unknown =>
  pointer
    .split("/")
    .slice(1)
    .reduce((holder, name) => Object(holder)[name], data);

/** A value with the members that a form has added to the `given` data by itself, such as defaults. Rows get none. */
export function withDefaults(value: unknown, initial: unknown, given: unknown): unknown {
  if (given === undefined) return value ?? initial;
  if (!isRecord(value) || !isRecord(initial) || !isRecord(given)) return value;
  return mapMembers({ ...value, ...initial }, (name) =>
    withDefaults(value[name], initial[name], given[name]),
  );
}

const mapMembers = (record: JsonRecord, map: (name: string) => unknown): JsonRecord =>
  Object.fromEntries(
    Object.keys(record)
      .map((name) => [name, map(name)])
      .filter(([, value]) => value !== undefined),
  );

/** Forms give the digits of long numbers as a text. */
function asNumber(entered: unknown): unknown {
  const number = typeof entered === "string" ? readExactJson(entered) : undefined;
  return typeof number === "number" || number instanceof ExactNumber ? number : entered;
}
