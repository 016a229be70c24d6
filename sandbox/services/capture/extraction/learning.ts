import { boundsOf } from "#sandbox/documents";
import { extract, findAgain } from "./extract.ts";
import { isSameKind, kindOf, lessonsFor } from "./kinds.ts";
import type {
  Example,
  FieldDefinition,
  Found,
  Learned,
  LearnedLabel,
  LearnedPlace,
  Row,
  RowWord,
  ValueType,
} from "./model.ts";
import { localeOf, normalize } from "./notation.ts";
import { distance, textOf } from "./rows.ts";
import { valuePatterns } from "./vocabulary.ts";

const MAX_EXAMPLES = 50;
const ROWS_ABOVE = 3;

/**
 * Adds the document to the examples of its type, with labels for the values that the rules have missed. A label is kept only
 * if it leads to its value in this document, and one that led to a wrong value goes if that helps.
 */
export function learn(
  rows: Row[],
  fields: FieldDefinition[],
  values: ReadonlyMap<unknown, Found>,
  before: Learned,
): Learned {
  const kind = kindOf(rows);
  let { own, others, places } = lessonsFor(kind, before);
  const locale = localeOf(rows);
  const missedWith = (labels: LearnedLabel[]) => {
    const found = extract(rows, fields, { own: labels, others, places });
    return fields.filter(({ name, isColumn, valueType }) => {
      const value = values.get(name);
      // A typed value that is printed several times may have come with the place of another one.
      const isSame = (other: Found) =>
        (other.page === value?.page && holdsCenter(value, other)) ||
        (!isColumn && isEqual(normalize(other.text, valueType, locale), value?.text));
      return value && !found.get(name)?.some((other) => other && isSame(other));
    });
  };
  const differingWith = (labels: LearnedLabel[]) => {
    const found = extract(rows, fields, { own: labels, others, places });
    return fields.filter(({ name, isColumn }) => {
      const value = values.get(name);
      return value && !isColumn && found.get(name)?.[0]?.text !== value.text;
    });
  };
  const corrected = differingWith(own);
  const isCorrected = ({ field, text, value }: LearnedPlace) => {
    const right = values.get(field)?.text;
    return corrected.some(({ name }) => name === field) && (right === text || !right?.includes(value));
  };
  const wrong = new Set(places.filter((place) => isCorrected(place) && findAgain(rows, place)));
  places = places.filter((place) => !wrong.has(place));
  const tried = missedWith(own).flatMap((field) => findLabel(rows, field, values) ?? []);
  let labels = [...tried, ...own];
  for (const field of missedWith(labels)) {
    const [ofField, rest] = [true, false].map((isIts) =>
      labels.filter((label) => (label.field === field.name) === isIts),
    ) as [LearnedLabel[], LearnedLabel[]];
    const isNew = (label: LearnedLabel) => tried.includes(label);
    const ways = [[...ofField.filter(isNew), ...rest], rest];
    labels = ways.find((way) => !missedWith(way).includes(field)) ?? [
      ...ofField.filter((label) => !isNew(label)),
      ...rest,
    ];
  }
  // Invoices of two suppliers to one customer can count as one kind, so each keeps what it has taught.
  const older = before.examples
    .map((example) => ({
      ...example,
      labels: example.labels.filter((label) => !own.includes(label) || labels.includes(label)),
      places: example.places?.filter((place) => !wrong.has(place)) ?? [],
    }))
    .filter((example) => !isSameKind(example, kind) || example.labels.length || example.places.length);
  const latest = {
    ...kind,
    labels: labels.filter((label) => tried.includes(label)),
    // A label says more than a place: in a form, the same answer stands beside the next question too.
    places: differingWith(labels).flatMap((field) => findPlace(rows, field, values.get(field.name)) ?? []),
  };
  const isAlike = (example: Example) => isSameKind(example, kind);
  const different = older.filter((example) => !isAlike(example));
  return { examples: [latest, ...older.filter(isAlike), ...different].slice(0, MAX_EXAMPLES) };
}

const isEqual = (text: string, other = ""): boolean =>
  text === other || (text !== "" && Number(text) === Number(other));

function findLabel(
  rows: Row[],
  { name: field, isColumn, valueType: fieldType }: FieldDefinition,
  values: ReadonlyMap<unknown, Found>,
): LearnedLabel | undefined {
  const value = values.get(field);
  if (!value) return undefined;
  const isValue = (word: RowWord) => holdsCenter(value, word);
  const index = rows.findIndex(({ page, phrases }) => page === value.page && phrases.flat().some(isValue));
  const phrases = rows[index]?.phrases ?? [];
  const words = phrases.flat().filter(isValue);
  const start = words[0]?.left;
  if (start === undefined) return undefined;
  const isAnswer = (word: RowWord) =>
    [...values.values()].some((other) => other.page === value.page && holdsCenter(other, word));
  // Questions are often numbered.
  const isLabel = (phrase: RowWord[]) =>
    /^\D*\p{L}{2}\D*$|\p{L}{2}.*[?:]$/u.test(
      textOf(phrase).replace(/^\d+[a-z]?[.)] |\d+(?:[.,]\d+)? ?%/g, ""),
    ) && !phrase.some(isAnswer);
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

function findPlace(
  rows: Row[],
  { name: field, valueType }: FieldDefinition,
  value: Found | undefined,
): LearnedPlace | undefined {
  // A number, a date or a reference is another one in the next document.
  if (!value || valueType !== "String" || typeOf(value.text) !== "String" || /^\S*\d\S*$/.test(value.text))
    return undefined;
  // Of a text that recognition has torn or read twice, the longest part is enough to know it again.
  const words = rows
    .filter(({ page }) => page === value.page)
    .flatMap(({ phrases }) => phrases.map((phrase) => phrase.filter((word) => holdsCenter(value, word))))
    .sort((a, b) => textOf(b).length - textOf(a).length)[0];
  if (!words?.length) return undefined;
  return {
    field,
    value: value.text,
    text: textOf(words),
    isAlone: rows.some(({ phrases }) =>
      phrases.some((phrase) => phrase.length === words.length && phrase[0] === words[0]),
    ),
    page: value.page,
    box: boundsOf(words.map(({ box }) => box)),
  };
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
