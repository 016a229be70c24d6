import { examplesFor, mistakesBetween, phrasesOf } from "./kinds.ts";
import type { FieldDefinition, Found, Learned, Row, RowWord } from "./model.ts";
import { distance, findIn, match, textOf } from "./rows.ts";
import { type Rule, rulesFor, sumLabels, valuePatterns } from "./vocabulary.ts";

/** Rows below a label in which its value may stand. */
const ROWS_BELOW = 3;

/** Rows by which the labels of a table's header may lie apart. */
const HEADER_SPAN = 2;

/** Rows without an item after which a table has ended. */
const MAX_ROWS_BETWEEN_ITEMS = 7;

/** Points by which a number may stand beside its column's label. */
const CELL_TOLERANCE = 25;

interface ColumnRules {
  name: string;
  rules: Rule[];
}

interface Column {
  name: string;
  value: RegExp;
  header: RowWord[];
  /** Rows below an item's first one in which the cell stands, where the header stacks two labels. */
  offset: number;
}

type Item = Map<string, Found | undefined>;

/** The values by field name: one for a plain field, and one for each item of the table for a column. */
export function extract(
  rows: Row[],
  fields: FieldDefinition[],
  learned: Learned,
): Map<string, (Found | undefined)[]> {
  const own = examplesFor(rows, learned);
  const others = learned.examples.filter((example) => !own.includes(example));
  const ruled = fields.map((field) => ({ ...field, rules: rulesFor(field, own, others) }));
  const items = findItems(
    rows,
    ruled.filter(({ isColumn }) => isColumn),
  );
  return new Map(
    ruled.map(({ name, isColumn, rules }) => [
      name,
      isColumn ? items.map((item) => item.get(name)) : [findField(rows, rules)],
    ]),
  );
}

/** A value beside a label counts before one below it, where the label may be the header of a column. */
function findField(rows: Row[], rules: Rule[]): Found | undefined {
  return firstOf(rules, ({ phrase, ...rule }) => {
    if (!phrase)
      return firstOf(rule.side ? [rule.side] : (["left", "above"] as const), (side) =>
        findValue(rows, { ...rule, side }),
      );
    const found = phrasesOf(rows).find((other) => Number.isFinite(mistakesBetween(phrase, other)));
    return found && { ...found, text: phrase.value };
  });
}

function findValue(rows: Row[], { label, side, value, isLast }: Rule): Found | undefined {
  return firstOf(rows, ({ page, phrases }, index) =>
    firstOf(phrases, (phrase, position) => {
      if (!label) return findIn(phrase, value, page);
      const words = match(phrase, label)?.words;
      if (!words) return undefined;
      const after = [
        phrase.slice(phrase.indexOf(words.at(-1) as RowWord) + 1),
        ...phrases.slice(position + 1),
      ];
      if (isLast && side !== "above")
        return firstOf(after.flat().reverse(), (word) => findIn([word], value, page));
      const [next, second] = after.filter((words) => words.some(({ text }) => text !== ":"));
      // A number may follow a percentage or a currency.
      const beside = side === "above" ? [] : [next, value === valuePatterns.Number ? second : undefined];
      const below =
        side === "left"
          ? []
          : rows.slice(index + 1, index + 1 + ROWS_BELOW).filter((row) => row.page === page);
      const column = below.flatMap((row) => row.phrases.filter((other) => distance(other, words) < 0));
      // A column of numbers ends with their sum.
      const beneath =
        value === valuePatterns.Number
          ? column.filter((words) => /^\W*\d/.test(textOf(words))).reverse()
          : column;
      return firstOf([...beside, ...beneath], (candidate) => candidate && findIn(candidate, value, page));
    }),
  );
}

/** An item is a row with a value in every column that holds numbers. A repeated header continues the table. */
function findItems(rows: Row[], ruled: ColumnRules[]): Item[] {
  const items: Item[] = [];
  let columns: Column[] = [];
  let labels: RowWord[][] = [];
  let lastHit = 0;
  for (const [index, { page, phrases }] of rows.entries()) {
    const header = findHeader(rows, index, ruled);
    if (header.length >= Math.max(1, columns.length, Math.ceil(ruled.length * 0.75))) {
      [columns, labels, lastHit] = [header, phrases, index];
      continue;
    }
    if (items.length > 0 && sumLabels.some((label) => match(phrases[0] ?? [], label))) columns = [];
    if (index - lastHit > MAX_ROWS_BETWEEN_ITEMS + 1) continue;
    const item: Item = new Map(
      columns.map((column) => [
        column.name,
        findCellInOrder(rows[index], column, columns, labels) ??
          findCell(rows[index + column.offset], column, columns, page),
      ]),
    );
    const numeric = columns.filter(({ value }) => value === valuePatterns.Number);
    const required = numeric.length > 1 ? numeric : columns;
    if (!required.length || !required.every(({ name }) => item.get(name))) continue;
    items.push(item);
    lastHit = index;
  }
  return items;
}

/** The columns whose labels stand in or around a row that has most of them. */
function findHeader(rows: Row[], index: number, ruled: ColumnRules[]): Column[] {
  const phrases = rows[index]?.phrases ?? [];
  const shifts = Array.from(
    { length: 2 * HEADER_SPAN + 1 },
    (_, step) => Math.ceil(step / 2) * (step % 2 ? 1 : -1),
  );
  // A number's label on the right of its column stands close to the next one, as in "Qty Unit".
  const endsOf = (phrase: RowWord[]) => phrase.slice(1).map((_, at) => phrase.slice(at + 1));
  const columns = ruled.flatMap(({ name, rules }) => {
    const findLabel = (partsOf: (phrase: RowWord[]) => RowWord[][]) =>
      firstOf(shifts, (shift) =>
        firstOf(rules, ({ label, value }) => {
          const parts = rows[index + shift]?.phrases.flatMap(partsOf) ?? [];
          const header = label && firstOf(parts, (part) => match(part, label)?.words);
          const isStacked = header && shift > 0 && phrases.some((phrase) => distance(phrase, header) < 0);
          return header && { name, value, header, shift, offset: isStacked ? shift : 0 };
        }),
      );
    return findLabel((phrase) => [phrase]) ?? findLabel(endsOf) ?? [];
  });
  return columns.filter(({ shift }) => !shift).length * 2 >= ruled.length ? columns : [];
}

/**
 * The cell of a row that has one for each label. A number on the right of its column may be nearer to the next label,
 * where labels stand on the left.
 */
function findCellInOrder(
  row: Row | undefined,
  column: Column,
  columns: Column[],
  labels: RowWord[][],
): Found | undefined {
  const placeOf = ({ header }: Column) =>
    labels.findIndex((label) => header.every((word) => label.includes(word)));
  const place = placeOf(column);
  // Two labels that stand close together are one phrase.
  const isShared = columns.some((other) => other !== column && placeOf(other) === place);
  const cell = row?.phrases.length === labels.length && !isShared ? row.phrases[place] : undefined;
  if (!cell || labels.some((label, other) => other !== place && distance(cell, label) < 0)) return undefined;
  return firstOf(candidatesIn([cell], column), (words) => findIn(words, column.value, row?.page ?? 0));
}

/** The nearest phrase for a text, and the nearest word for a number. */
function findCell(row: Row | undefined, column: Column, columns: Column[], page: number): Found | undefined {
  // So do the cells.
  const isOther = (word: RowWord) =>
    columns.some(
      (other) =>
        other !== column &&
        other.value === valuePatterns.Number &&
        other.value.test(word.text) &&
        distance([word], other.header) < 0,
    );
  const phrases = (row?.page === page ? row.phrases : []).map((phrase) =>
    phrase.filter((word) => !isOther(word)),
  );
  const candidates = candidatesIn(phrases, column)
    .filter((words) => distance(words, column.header) < CELL_TOLERANCE)
    .sort((a, b) => distance(a, column.header) - distance(b, column.header));
  return firstOf(candidates, (words) => findIn(words, column.value, page));
}

/** Phrases for a text, and words for a number. In a scan, a point may follow it. */
function candidatesIn(phrases: RowWord[][], { value }: Column): RowWord[][] {
  if (value !== valuePatterns.Number) return phrases;
  return phrases.flat().map((word) => [{ ...word, text: word.text.replace(/(?<=\d)[.,;]$/, "") }]);
}

function firstOf<T, Result>(
  list: T[],
  find: (entry: T, index: number) => Result | undefined,
): Result | undefined {
  for (const [index, entry] of list.entries()) {
    const result = find(entry, index);
    if (result) return result;
  }
  return undefined;
}
