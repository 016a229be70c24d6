import { extract } from "./extract.ts";
import type { FieldDefinition, Found, Learned, Row, RowWord, ValueType } from "./model.ts";
import { distance, textOf } from "./rows.ts";
import { valuePatterns } from "./vocabulary.ts";

const MAX_LABELS = 200;
const MAX_PAGES = 20;
const ROWS_ABOVE = 3;

/**
 * Adds the words of the first page, and labels for the values that the rules have missed. A label is kept only if it
 * leads to its value in this document.
 */
export function learn(
  rows: Row[],
  fields: FieldDefinition[],
  values: ReadonlyMap<unknown, Found>,
  before: Learned,
): Learned {
  const missedWith = (labels: Learned["labels"]) => {
    const found = extract(rows, fields, { ...before, labels });
    return fields.flatMap((field) => {
      const value = values.get(field.name);
      const isMissed =
        value &&
        !found.get(field.name)?.some((other) => other?.page === value.page && holdsCenter(value, other));
      return isMissed ? [{ field, value }] : [];
    });
  };
  const tried = missedWith(before.labels).flatMap(({ field, value }) => findLabel(rows, field, value) ?? []);
  const stillMissed = missedWith([...tried, ...before.labels]).map(({ field }) => field.name);
  const labels = tried.filter(({ field }) => !stillMissed.includes(field));
  const older = before.labels.filter(
    (old) => !labels.some(({ field, text }) => field === old.field && text === old.text),
  );
  return {
    labels: [...labels, ...older].slice(0, MAX_LABELS),
    pages: [[...firstPageWords(rows)], ...before.pages].slice(0, MAX_PAGES),
  };
}

/** From 0 to 1: the share of words that the first page has in common with the most similar learned one. */
export function resemblance(rows: Row[], { pages }: Learned): number {
  const words = firstPageWords(rows);
  const shares = pages.map(
    (known) => known.filter((word) => words.has(word)).length / Math.max(1, known.length, words.size),
  );
  return Math.max(0, ...shares);
}

function firstPageWords(rows: Row[]): Set<string> {
  const text = rows
    .filter(({ page }) => !page)
    .map(({ phrases }) => textOf(phrases.flat()))
    .join(" ");
  return new Set(text.toLowerCase().match(/\p{L}{3,}/gu));
}

function findLabel(
  rows: Row[],
  { name: field, isColumn, valueType: fieldType }: FieldDefinition,
  value: Found,
): Learned["labels"][number] | undefined {
  const isValue = (word: RowWord) => holdsCenter(value, word);
  const index = rows.findIndex(({ page, phrases }) => page === value.page && phrases.flat().some(isValue));
  const phrases = rows[index]?.phrases ?? [];
  const words = phrases.flat().filter(isValue);
  const start = words[0]?.left;
  if (start === undefined) return undefined;
  const isLabel = (phrase: RowWord[]) => /^\D*\p{L}{2}\D*$/u.test(textOf(phrase));
  const left = phrases
    .map((phrase) => phrase.filter(({ left, text }) => left < start && text !== ":"))
    .findLast((phrase) => phrase.length);
  const valueType = fieldType === "String" ? typeOf(value.text) : fieldType;
  if (!isColumn && left && isLabel(left)) return { field, text: textOf(left), side: "left", valueType };
  // A column's header has further labels beside it, unlike a remark between the header and the first item.
  const above = rows
    .slice(Math.max(0, index - ROWS_ABOVE), index)
    .filter(
      ({ page, phrases }) =>
        page === value.page && (!isColumn || (phrases.length > 1 && phrases.every(isLabel))),
    )
    .flatMap(({ phrases }) => phrases)
    .findLast((phrase) => isLabel(phrase) && distance(phrase, words) < 0);
  return above && { field, text: textOf(above), side: "above", valueType };
}

function holdsCenter({ box }: Found, { box: other }: Pick<Found, "box">): boolean {
  const [x, y] = [other.left + other.width / 2 - box.left, other.top + other.height / 2 - box.top];
  return x >= 0 && x <= box.width && y >= 0 && y <= box.height;
}

/** The value of a text field that looks like a date or a number is searched as one. */
function typeOf(text: string): ValueType {
  return (
    (["DateTime", "Number"] as const).find((type) => valuePatterns[type].exec(text)?.[0] === text) ?? "String"
  );
}
