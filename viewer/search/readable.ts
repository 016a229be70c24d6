import { escapePattern } from "#base/pattern";
import type { Match } from "./matches.ts";
import { expressionFor, ligature } from "./searching.ts";

/**
 * What may stand between the letters of one word, and differ in each place. Some programs draw accents apart, and
 * underscores as lines.
 */
const gap = "[\\s\\p{Pd}\\p{Cf}\\p{M}\\p{Sk}_'\u02bc\u2018\u2019\u2032]";
const anyGap = new RegExp(gap, "u");
const gaps = new RegExp(`${gap}+`, "u");
/** Glyphs of several letters, known or not. */
const joined = "[\\ufffd\\ufb00-\\ufb06]";
/** From here on, a word with more letters than a term is one that is drawn several times. */
const drawnAgain = 1.5;

/**
 * Where a reader can make out a term that a search may miss: its letters may stand apart, be drawn several times or be
 * joined, their accents may be missing, and words may be broken anywhere.
 */
function findReadable(text: string, term: string): Match[] {
  const letters = lettersOf(term);
  if (letters.length === 0) return [];
  const expression = looseExpression(letters);
  const exact = new RegExp(expressionFor(term, {}), "iu");
  const plain = withoutAccents(text);
  const isInWord = (position: number) => /[\p{L}\p{N}]/u.test(plain.charAt(position));
  let otherWords: Set<string> | undefined;

  /** Neighboring words make up a term by chance, such as "in a" does "Ina". The text has them elsewhere, too. */
  function isByChance(found: string): boolean {
    const [parts, own] = [found, withoutAccents(term)].map((words) => words.toLowerCase().split(gaps));
    if (!parts || parts.length === 1 || parts.every((part) => own?.includes(part))) return false;
    if (parts.length > 2 && parts.every((part) => part.length === 1)) return false;
    otherWords ??= new Set(
      plain
        .replace(new RegExp(expression, "giu"), " ")
        .toLowerCase()
        .match(/[\p{L}\p{N}]+/gu),
    );
    return parts.every((part) => otherWords?.has(part));
  }

  const matches: Match[] = [];
  for (let match = expression.exec(plain); match; match = expression.exec(plain)) {
    const start = match.index;
    const found = match[0].replace(new RegExp(`${gap}+$`, "u"), "");
    const end = start + found.length;
    const asTyped = exact.exec(text.slice(start, end));
    const count = lettersOf(found).length;
    const isTerm = count <= letters.length || count > drawnAgain * letters.length;
    if (asTyped) matches.push({ start: start + asTyped.index, length: asTyped[0].length });
    else if (isTerm && !isInWord(start - 1) && !isInWord(end) && !isByChance(found))
      matches.push({ start, length: found.length });
    // The term may begin within what only looks like it.
    else expression.lastIndex = start + 1;
  }
  return matches;
}

/** Whether a reader can make out a term in a text of which `covered` shows what is left. */
export const isReadable = (text: string, covered: string, term: string): boolean =>
  findReadable(text, term).some(({ start, length }) =>
    [...text.slice(start, start + length)].some(
      (character, offset) => !anyGap.test(character) && covered.charAt(start + offset) === character,
    ),
  );

/** Finds at least the places where a term is readable, in words that the services' regular expressions know, too. */
export const readablePattern = (term: string): string =>
  [...term.normalize()]
    .filter((character) => !anyGap.test(character))
    .map(
      (character) =>
        `(${[...new Set([character, withoutAccents(character)])].map(escapePattern).join("|")})+`,
    )
    .join("[\\s\\-_'`\u00a8\u00ad\u00b4\u00b8\u02bc\u02c6-\u02dd\u0300-\u036f\u200b-\u2019\u2032]*");

/** Each character stays in its place. Arabic letters lose the forms that they have beside others. */
const withoutAccents = (text: string): string =>
  text.replace(/[^\0-\x7f]/g, (character) => {
    const [letter = "", ...others] = character.normalize("NFKD").replace(/\p{M}/gu, "");
    return letter.length === 1 && others.length === 0 ? letter : character;
  });

const lettersOf = (text: string): string[] =>
  [...withoutAccents(text.normalize())].filter((character) => !anyGap.test(character));

function looseExpression(letters: string[]): RegExp {
  // A letter that is drawn again looks like a double one.
  const runs = letters.join("").match(/(.)\1*/gisu) ?? [];
  const pattern = runs.map((run, position) => {
    const [letter = ""] = run;
    const [before, after] = [runs[position - 1]?.at(-1) ?? "", runs[position + 1]?.at(0) ?? ""];
    const one = escapePattern(letter);
    const forms = [`${one}(?:${gap}*${one}){${[...run].length - 1}}${one}*${gap}*`];
    if (ligature.test(run.slice(0, 2)) || ligature.test(letter + after)) forms.push(`${joined}${gap}*`);
    if (ligature.test(before + letter)) forms.push(`(?<=${joined}${gap}*)`);
    return `(?:${forms.join("|")})`;
  });
  return new RegExp(pattern.join(""), "giu");
}
