/** Documents are of one kind if the same sender's name stands at the same place on them. */
import { diffChars } from "diff";
import type { Example, Found, Learned, Row } from "./model.ts";
import { findIn, textOf } from "./rows.ts";

/** Points between the places of a text in two documents of a kind. */
const PLACE_TOLERANCE = 20;

/** Of so many letters of a word, one may be misread. */
const LETTERS_PER_MISTAKE = 6;

/** The words of the first page. */
export function wordsOf(rows: Row[]): string[] {
  const text = rows
    .filter(({ page }) => !page)
    .map(({ phrases }) => textOf(phrases.flat()))
    .join(" ");
  return [...new Set(text.toLowerCase().match(/\p{L}{3,}/gu))];
}

/** What the first page says in its largest letters: mostly what it is, such as an invoice or a credit memo. */
export function titleOf(rows: Row[]): string {
  const phrases = phrasesOf(rows.filter(({ page }) => !page));
  const { text = "" } = phrases.sort((a, b) => b.box.height - a.box.height)[0] ?? {};
  return text.toLowerCase();
}

/** From 0 to 1: the share of words that two first pages have in common. */
export function likeness(a: string[], b: string[]): number {
  const known = new Set(b);
  return a.filter((word) => known.has(word)).length / Math.max(1, a.length, b.length);
}

/** In reading order. */
export const phrasesOf = (rows: Row[]): Found[] =>
  rows.flatMap(({ page, phrases }) => phrases.flatMap((phrase) => findIn(phrase, /.+/, page) ?? []));

/** The number of misread letters if the two are the same phrase at the same place, else infinite. */
export function mistakesBetween(one: Found, other: Found): number {
  const [x, y] = [one.box.left - other.box.left, one.box.top - other.box.top];
  const [words, others] = [lastingWords(one), lastingWords(other)];
  if (one.page !== other.page || Math.hypot(x, y) > PLACE_TOLERANCE || words.length !== others.length)
    return Number.POSITIVE_INFINITY;
  return words.reduce((sum, word, index) => sum + misreadLetters(word, others[index] ?? ""), 0);
}

/** A long number or a date is another one in each document. */
const lastingWords = ({ text }: Found): string[] =>
  text
    .toLowerCase()
    .replace(/\d[\d./-]{2,}/g, "")
    .match(/[\p{L}\d]+/gu) ?? [text];

function misreadLetters(word: string, other: string): number {
  const same = diffChars(word, other).filter(({ added, removed }) => !added && !removed);
  const mistakes = Math.max(word.length, other.length) - same.reduce((sum, { count }) => sum + count, 0);
  return mistakes * LETTERS_PER_MISTAKE <= word.length ? mistakes : Number.POSITIVE_INFINITY;
}

/** The examples of the document's kind, that with the most similar name first. A sender's name stands above the customer's. */
export function examplesFor(rows: Row[], { examples }: Learned): Example[] {
  return phrasesOf(rows).flatMap((phrase) =>
    examples
      .map((example) => ({ example, mistakes: mistakesBetween(example.sender, phrase) }))
      .filter(({ mistakes }) => Number.isFinite(mistakes))
      .sort((a, b) => a.mistakes - b.mistakes)
      .map(({ example }) => example),
  );
}
