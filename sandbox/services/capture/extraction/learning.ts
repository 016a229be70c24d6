import { extract } from "./extract.ts";
import { mistakesBetween, phrasesOf, titleOf, wordsOf } from "./kinds.ts";
import type { FieldDefinition, Found, Learned, Lesson, Row, RowWord, ValueShape } from "./model.ts";
import { localeOf, normalize } from "./notation.ts";
import { distance, findIn, textOf } from "./rows.ts";
import { isSupplier, valuePatterns } from "./vocabulary.ts";

const MAX_SENDERS = 200;
const ROWS_ABOVE = 3;

type Values = ReadonlyMap<unknown, Found>;

/** Adds the document to what is known about its sender, with a lesson for each value that is missed without it. */
export function learn(
  rows: Row[],
  fields: FieldDefinition[],
  values: Values,
  { examples }: Learned,
): Learned {
  const phrases = phrasesOf(rows);
  const supplier = values.get(fields.find(isSupplier)?.name);
  // Only one name on the page is the sender's. What was learned under the others was meant for it.
  const printed = examples.filter(({ sender }) =>
    phrases.some((phrase) => mistakesBetween(sender, phrase) === 0),
  );
  const sender =
    (supplier && phraseWith(rows, supplier)) ??
    printed[0]?.sender ??
    phrases.find(({ text }) => /\p{L}{3}/u.test(text));
  if (!sender) return { examples };

  const [words, title] = [wordsOf(rows), titleOf(rows)];
  const known = printed.flatMap((example) => example.lessons);
  const others = examples.filter((example) => !printed.includes(example));
  let lessons: Lesson[] = [];
  const learned = (): Learned => ({
    examples: [{ words, title, sender, lessons: [...lessons, ...known] }, ...others].slice(0, MAX_SENDERS),
  });
  const ways: ((field: FieldDefinition) => Lesson | undefined)[] = [
    ({ name }) => ({ field: name }),
    (field) => findLabel(rows, field, values, "left"),
    (field) => findLabel(rows, field, values, "above"),
    (field) => findPhrase(rows, field, values),
    () => undefined,
  ];
  for (const way of ways) {
    const missed = missedFields(rows, fields, values, learned());
    lessons = [
      ...lessons.filter(({ field }) => !missed.some(({ name }) => name === field)),
      ...missed.flatMap((field) => way(field) ?? []),
    ];
  }
  return learned();
}

function missedFields(
  rows: Row[],
  fields: FieldDefinition[],
  values: Values,
  learned: Learned,
): FieldDefinition[] {
  const locale = localeOf(rows);
  const found = extract(rows, fields, learned);
  return fields.filter((field) => {
    const value = values.get(field.name);
    if (!value) return false;
    const isSame = (other: Found) =>
      isEqual(normalize(other.text, field.valueType, locale), value.text) ||
      // A misread number is found all the same.
      (isChanging(field, value) && other.page === value.page && holdsCenter(value, other));
    return !found.get(field.name)?.some((other) => other && isSame(other));
  });
}

/** Numbers, dates and references are others in the next document, and so are the cells of a table. */
const isChanging = (field: FieldDefinition, value: Found): boolean =>
  !isSupplier(field) && (field.isColumn || shapeOf(field, value) !== "String");

const isEqual = (text: string, other: string): boolean =>
  text === other || (text !== "" && Number(text) === Number(other));

function findPhrase(rows: Row[], field: FieldDefinition, values: Values): Lesson | undefined {
  const value = values.get(field.name);
  const phrase = value && !isChanging(field, value) ? phraseWith(rows, value) : undefined;
  return value && phrase && { field: field.name, phrase: { ...phrase, value: value.text } };
}

function findLabel(
  rows: Row[],
  field: FieldDefinition,
  values: Values,
  side: "left" | "above",
): Lesson | undefined {
  const value = values.get(field.name);
  if (!value || (field.isColumn && side === "left")) return undefined;
  const isValue = (word: RowWord) => holdsCenter(value, word);
  const index = rows.findIndex(({ page, phrases }) => page === value.page && phrases.flat().some(isValue));
  const phrases = rows[index]?.phrases ?? [];
  const words = phrases.flat().filter(isValue);
  const start = words[0]?.left;
  if (start === undefined) return undefined;
  // A currency may stand in each line.
  const isAnswer = (word: RowWord) =>
    [...values.values()].some(
      (other) => other.text === word.text || (other.page === value.page && holdsCenter(other, word)),
    );
  // Questions are often numbered.
  const isLabel = (phrase: RowWord[]) =>
    /^\D*\p{L}{2}\D*$|\p{L}{2}.*[?:]$/u.test(
      textOf(phrase).replace(/^\d+[a-z]?[.)] |\d+(?:[.,]\d+)? ?%| \d$/g, ""),
    ) && !phrase.every(isAnswer);
  // A column's header has further labels beside it, unlike a remark between the header and the first item.
  const candidates =
    side === "left"
      ? phrases.map((phrase) => phrase.filter(({ left, text }) => left < start && text !== ":"))
      : rows
          .slice(Math.max(0, index - ROWS_ABOVE), index)
          .filter(
            ({ page, phrases }) =>
              page === value.page && (!field.isColumn || (phrases.length > 1 && phrases.every(isLabel))),
          )
          .flatMap(({ phrases }) => phrases.filter((phrase) => distance(phrase, words) < 0));
  const label = candidates.findLast(isLabel);
  return label && { field: field.name, label: { text: textOf(label), side, shape: shapeOf(field, value) } };
}

/** The phrase in which the value stands, or most of it where recognition has torn it. */
function phraseWith(rows: Row[], value: Found): Found | undefined {
  const lengthInside = (words: RowWord[]) => textOf(words.filter((word) => holdsCenter(value, word))).length;
  const phrase = rows
    .filter(({ page }) => page === value.page)
    .flatMap(({ phrases }) => phrases)
    .filter(lengthInside)
    .sort((a, b) => lengthInside(b) - lengthInside(a))[0];
  return phrase && findIn(phrase, /.+/, value.page);
}

function holdsCenter({ box }: Found, { box: other }: Pick<Found, "box">): boolean {
  const [x, y] = [other.left + other.width / 2 - box.left, other.top + other.height / 2 - box.top];
  return x >= 0 && x <= box.width && y >= 0 && y <= box.height;
}

/** A date or a reference in a text field is searched as one. */
function shapeOf({ valueType }: FieldDefinition, { text }: Found): ValueShape {
  const isOnly = (shape: ValueShape) => valuePatterns[shape].exec(text)?.[0] === text;
  return valueType === "String" ? ((["DateTime", "Reference"] as const).find(isOnly) ?? "String") : valueType;
}
