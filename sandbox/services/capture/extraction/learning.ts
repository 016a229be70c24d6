import type { FieldDefinition, Found, Learned, Row, RowWord, ValueType } from "./model.ts";
import { distance, textOf } from "./rows.ts";
import { valuePatterns } from "./vocabulary.ts";

const MAX_LABELS = 200;
const MAX_PAGES = 20;
const ROWS_ABOVE = 3;

/** Adds the labels that stand next to the given values, and the words of the first page. */
export function learn(
  rows: Row[],
  corrections: { field: FieldDefinition; value: Found }[],
  before: Learned,
): Learned {
  const labels = corrections.flatMap(({ field, value }) => findLabel(rows, field, value) ?? []);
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
  { name: field, isColumn }: FieldDefinition,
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
  const valueType = typeOf(value.text);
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

function holdsCenter({ box }: Found, { box: word }: RowWord): boolean {
  const [x, y] = [word.left + word.width / 2 - box.left, word.top + word.height / 2 - box.top];
  return x >= 0 && x <= box.width && y >= 0 && y <= box.height;
}

/** Fields that people add are all texts, but a value that looks like a date or a number is searched as one. */
function typeOf(text: string): ValueType {
  return (
    (["DateTime", "Number"] as const).find((type) => valuePatterns[type].exec(text)?.[0] === text) ?? "String"
  );
}
