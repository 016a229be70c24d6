/** Checks of a value against other values: options, the other rows of a grid, a sibling's entries. */
import { isComboBox } from "../schema.ts";
import { getMember, getNestedProperty, isValidObject, isValidPropertyName } from "../values.ts";
import {
  appendToPointer,
  checkEntries,
  type DataContext,
  type Finding,
  getKeywordValueOrDefault,
  isPlainValue,
  type KeywordCheck,
  toPropertyPath,
  type ValidationContext,
} from "./data-context.ts";
import { notAnOption } from "./messages.ts";

/**
 * The optional `from` part leads into the checked data: `property` is read from each of its
 * entries, and `itemProperty` from the objects found there. Without them the entries themselves
 * are compared.
 */
interface ReferenceDescriptor {
  from?: { property?: string; itemProperty?: string };
  /** A sibling of the checked value; where it holds objects, their `itemProperty` is compared. */
  to?: { property?: string; itemProperty?: string };
  message?: string;
}

/**
 * Carries a value together with its pointer, so that a finding can lie at the nested member that
 * failed rather than at the value the keyword belongs to.
 */
interface Located {
  value: unknown;
  instancePath: string;
}

const notAllowed = "must be equal to one of the allowed values";

/** Serves `qvEnum` and `qvOptions`. The empty text stands for no choice, which only `required` refuses. */
export const checkOptions: KeywordCheck = function (keywordValue, data, schema, dataContext) {
  // Here every value passes, and the option source isn't even read.
  if (isComboBox(schema) || isDictionary(this.qvExternalReferences, dataContext)) return [];
  // If neither the keyword, the property it names nor its default gives options, the list is empty
  // and every plain value except the empty text is refused.
  const source = getKeywordValueOrDefault(keywordValue, getOptionSource, dataContext) ?? [];
  const exactMatch = Array.isArray(source);
  // Listed options keep their type, so 1 doesn't match "1". A text source such as "1, 2" gives "1"
  // and "2", and there the number 2 passes because it is compared as trimmed text.
  const allowedValues = exactMatch
    ? source.map((option) => (isValidObject(option) ? option.value : option))
    : source.split(",").map((piece) => piece.trim());
  // A multiple choice gives one finding per wrong entry. Null and objects pass, as they aren't
  // plain values.
  return checkEntries(data, dataContext.instancePath, (value, instancePath) =>
    !isPlainValue(value) || value === "" || allowedValues.includes(exactMatch ? value : String(value).trim())
      ? []
      : [{ instancePath, message: notAnOption, params: { allowedValues, propertyValue: value } }],
  );
};

export const checkUniqueItemProperties: KeywordCheck = (names, rows, _schema, { instancePath }) =>
  Array.isArray(names) && Array.isArray(rows)
    ? names.flatMap((name) => findDuplicates(rows, name, instancePath))
    : [];

export const checkPropertyReferences: KeywordCheck = (descriptors, data, _schema, dataContext) => {
  if (!Array.isArray(descriptors)) return [];
  return descriptors.flatMap(({ from, to, message = notAllowed }: ReferenceDescriptor) => {
    // The sibling is looked up in the object that holds the checked value. If it has no value, the
    // descriptor checks nothing, whereas an empty list allows nothing and refuses each plain
    // value.
    const targets = isValidPropertyName(to?.property) ? getMember(dataContext.parentData, to.property) : null;
    if (targets === undefined || targets === null) return [];
    // Wrapping and flattening treats a single target and a list of them alike.
    const allowed = [targets]
      .flat()
      .map((target) => (isValidObject(target) ? getMember(target, to?.itemProperty ?? "") : target));
    // For data [{ codes: ["a", "x"] }] at "/rows", with `from.property` "codes" and only "a"
    // allowed, the pointer grows to "/rows/0", "/rows/0/codes" and "/rows/0/codes/1", where "x" is
    // reported. Objects that are left after the last step are dropped by the filter.
    return entriesOf({ value: data, instancePath: dataContext.instancePath })
      .flatMap((source) => entriesOf(memberOf(source, from?.property)))
      .map((entry) => (isValidObject(entry.value) ? memberOf(entry, from?.itemProperty) : entry))
      .filter(({ value }) => isPlainValue(value) && !allowed.includes(value))
      .map(({ value, instancePath }) => ({ instancePath, message, params: { propertyValue: value } }));
  });
};

function isDictionary(
  references: ValidationContext["qvExternalReferences"],
  dataContext: DataContext,
): boolean {
  // The path has no row indexes, so one reference covers the property in all rows of a grid.
  const path = toPropertyPath(dataContext.instancePath, dataContext.rootData);
  return (references ?? []).some(
    (reference) =>
      getMember(reference, "propertyPath") === path && getNestedProperty(reference, "target.dictionaryId"),
  );
}

/**
 * An empty list or blank text becomes undefined, not an empty source, because only undefined or
 * null makes `getKeywordValueOrDefault` go on to the default.
 */
function getOptionSource(value: unknown): unknown[] | string | undefined {
  if (Array.isArray(value)) return value.length > 0 ? value : undefined;
  return typeof value === "string" && value.trim() !== "" ? value : undefined;
}

/**
 * A first occurrence is reported only once a second one turns up. The values "A", "b", " a", "a"
 * give the rows 0 and 2 at the third value, then 3 at the fourth, so each row is reported once.
 */
function findDuplicates(rows: unknown[], name: string, listPath: string): Finding[] {
  const duplicates: number[] = [];
  const firstRows = new Map<unknown, { index: number; isReported: boolean }>();
  for (const [index, row] of rows.entries()) {
    // Missing, null and blank values all become the empty key and are skipped, so unfilled rows
    // don't count as duplicates of each other. Text is compared without case or outer spaces;
    // other values keep their type.
    const value = getMember(row, name) ?? "";
    const key = typeof value === "string" ? value.trim().toLowerCase() : value;
    if (key === "") continue;
    const first = firstRows.get(key);
    if (!first) {
      firstRows.set(key, { index, isReported: false });
      continue;
    }
    if (!first.isReported) duplicates.push(first.index);
    first.isReported = true;
    duplicates.push(index);
  }
  return duplicates.map((index) => ({
    instancePath: appendToPointer(`${listPath}/${index}`, name),
    message: "is duplicated",
    params: { propertyValue: getMember(rows[index], name) },
  }));
}

/**
 * A value that isn't a list counts as its own single entry and keeps its pointer.
 */
function entriesOf(located: Located): Located[] {
  if (!Array.isArray(located.value)) return [located];
  return located.value.map((value, index) => ({ value, instancePath: `${located.instancePath}/${index}` }));
}

/**
 * Without a usable name the value comes back unchanged, which is what makes both parts of `from`
 * optional.
 */
function memberOf(located: Located, name: string | undefined): Located {
  if (!isValidPropertyName(name)) return located;
  return { value: getMember(located.value, name), instancePath: appendToPointer(located.instancePath, name) };
}
