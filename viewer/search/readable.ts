import { escapePattern } from "#base/pattern";
import { expressionFor, isWithoutBlanks, ligature } from "#pdf";
import type { PageText } from "#viewer/services";
import {
  isLargeBefore,
  isRightToLeft,
  type Letter,
  type LinePart,
  lettersFromRight,
  lettersOf,
  linePartsOf,
  linesAtEdge,
  mayGoOn,
} from "./letters.ts";
import type { Match } from "./matches.ts";

/** How often a text may be drawn to look bold or softly shaded. */
const mostDrawings = 10;
/** From here on, words with more letters than a term show it several times. */
const drawnAgain = 1.5;

/**
 * Whether a reader can make out a term on a page of which `covered` shows what is left. This doesn't rely on the text as
 * a search does: letters may be parted, doubled or missing there, such as in "Hof mann" or "HHooffffmmaannnn", and those
 * from right to left may be jumbled, which only the `quads` tell.
 */
export function isReadable(
  { text, quads }: Pick<PageText, "text"> & Partial<PageText>,
  covered: string,
  term: string,
): boolean {
  const isLeft = (position: number) => covered.charAt(position) === text.charAt(position);
  for (const { index, 0: found } of text.matchAll(expressionFor(term))) {
    for (let offset = 0; offset < found.length; offset++)
      if (/[^\s\p{Pd}\p{M}]/u.test(found.charAt(offset)) && isLeft(index + offset)) return true;
  }

  if (quads && isSplitOnPage({ text: covered, quads }, term)) return true;
  const typed = lettersOf(term);
  const orders = [lettersOf(text, ligaturesOf(term))];
  if (quads && isRightToLeft(term)) orders.push(lettersFromRight({ text, quads }));
  return orders
    .flatMap((letters) => findLike(letters, typed, text))
    .some((found) => {
      const left = found.filter(({ position }) => isLeft(position)).length;
      return left > Math.max(0, found.length - typed.length);
    });
}

/**
 * Where a term surely stands, though a search misses it: its letters are drawn several times, such as in
 * "HHooffffmmaannnn", or parted, such as in "Vi l l iger".
 */
export function findMissed(text: string, term: string): Match[] {
  const joined = (letters: Letter[]) => letters.map(({ value }) => value).join("");
  const typed = lettersOf(term);
  const isSure = (words: Letter[]) => {
    const parts = wordsOf(words);
    if (words.length > typed.length)
      return parts.some((part) => /(.)\1\1/u.test(part)) || /^(?:(.)\1)+$/u.test(joined(words));
    return joined(words) === joined(typed) && parts.filter(({ length }) => length === 1).length > 1;
  };
  if (typed.length < 3 || /\p{N}/u.test(term)) return [];
  return findLike(lettersOf(text, ligaturesOf(term)), typed, text)
    .filter(isSure)
    .map((words) => {
      const [start = 0, end = 0] = [words[0]?.position, words.at(-1)?.position];
      return { start, length: end + 1 - start };
    })
    .filter(({ start, length }) => /^[\p{L}\p{M}\s\ufffd]+$/u.test(text.slice(start, start + length)));
}

/** The words, alone or in a row, that have the letters of a term and no others. */
function findLike(letters: Letter[], term: Letter[], text: string): Letter[][] {
  const typed = term.map(({ value }) => value);
  const own = new Set(typed);
  const runs = typed.filter((letter, index) => letter !== typed[index - 1]);
  const isFromRight = isRightToLeft(typed.join(""));
  const isNumber = typed.some((letter) => /\p{N}/u.test(letter));

  function isLike(words: Letter[]): boolean {
    const values = words.map(({ value }) => value);
    const count = (letter: string, all: string[]) => all.filter((other) => other === letter).length;
    const isMultiple = [...own].every(
      (letter) => count(letter, values) * typed.length === count(letter, typed) * values.length,
    );
    let next = 0;
    for (const value of values) if (value === runs[next]) next++;
    if (next < runs.length) return isMultiple && isFromRight;
    if (isMultiple || isNumber) return isMultiple;
    if (values.length >= drawnAgain * typed.length) return true;
    // Letters that are drawn again may be jumbled, but "ist ein" isn't "Stein".
    if (values[0] !== typed[0] || values.at(-1) !== typed.at(-1)) return false;
    // "Man" may be a "Mann" whose second "n" is missing, but "man" is a word of its own.
    const isName = !/\p{Ll}/u.test(text.charAt(words[0]?.position ?? 0));
    return runs.length > 4 || (runs.length > 2 && isName);
  }

  /** Also before an "s", as in "Hoffmanns". */
  const endsWord = (end: number) =>
    [end, !own.has("s") && letters[end]?.value === "s" ? end + 1 : end].some(
      (next) => letters[next]?.startsWord !== false,
    );

  const found: Letter[][] = [];
  for (const [start, { value, startsWord }] of letters.entries()) {
    if (!startsWord || !own.has(value)) continue;
    const limit = Math.min(letters.length, start + mostDrawings * typed.length);
    for (let end = start + 1; end <= limit && own.has(letters[end - 1]?.value ?? ""); end++) {
      if (!endsWord(end) || !isLike(letters.slice(start, end))) continue;
      found.push(letters.slice(start, end));
      break;
    }
  }
  if (isFromRight || found.length === 0) return found;

  // Neighboring words make up a term by chance, such as "in a" does "Ina". The text has them elsewhere, too.
  const inFound = new Set(found.flat());
  const otherWords = new Set(wordsOf(letters.filter((letter) => !inFound.has(letter))));
  const ownWords = wordsOf(term);
  return found.filter((words) => {
    const parts = wordsOf(words);
    if (parts.length === 1 || parts.every((part) => ownWords.includes(part))) return true;
    const isSpelled =
      parts.every(({ length }) => length === 1) && (parts.length > 2 || isWithoutBlanks.test(parts.join("")));
    return isSpelled || !parts.every((part) => otherWords.has(part));
  });
}

/**
 * Whether a term begins at the end of one page and goes on at the start of the next. Headers, footers, notes and the number of
 * its line may stand between.
 */
export function isSplit(before: string, after: string, term: string): boolean {
  const linesOf = (text: string) => text.split("\n").filter((line) => line.trim() !== "");
  const lines = linesOf(before);
  // Some programs write the numbers of all lines after the text.
  const ends = [lines, lines.filter((line) => /\D/.test(line))].flatMap((all) => all.slice(-linesAtEdge));
  const starts = linesOf(after)
    .slice(0, linesAtEdge)
    .flatMap((line) => [line, line.replace(/^\s*\d{1,3}\s+/, "")])
    .map((line) => `${spell(lettersOf(line))} `);
  return cutsOf(term).some(
    (cut) =>
      starts.some((line) => line.startsWith(` ${cut.tail} `)) && ends.some((line) => endsIn(line, cut)),
  );
}

/**
 * Whether a term goes on where a reader does, though the text goes on elsewhere. That of a table may run down its columns, and
 * that of columns across them.
 */
function isSplitOnPage(page: PageText, term: string): boolean {
  const cuts = cutsIn(page.text, term);
  const parts = cuts.length > 0 ? linePartsOf(page) : [];
  const wordsIn = ({ text }: LinePart) => spell(lettersOf(text));
  return cuts.some((cut) => {
    const tail = ` ${cut.tail}`;
    const ends = parts.filter((part) => endsIn(part.text, cut) || isInitial(wordsIn(part), cut));
    const starts = ends.length > 0 ? parts.filter((part) => `${wordsIn(part)} `.startsWith(`${tail} `)) : [];
    return ends.some((from) =>
      starts.some((to) =>
        endsIn(from.text, cut)
          ? mayGoOn(from, to, parts, wordsIn(from) === cut.head && wordsIn(to) === tail)
          : isLargeBefore(from, to),
      ),
    );
  });
}

/** Whether a text has words that may be the two parts of a term. Only the places of its letters tell whether they are. */
export const hasPartsOf = (text: string, term: string): boolean => cutsIn(text, term).length > 0;

/** A term that begins at the end of a line, and goes on in another. */
interface Cut {
  head: string;
  tail: string;
  isHyphenated: boolean;
}

function cutsOf(term: string): Cut[] {
  const typed = lettersOf(term);
  return typed.slice(1).map(({ startsWord }, before) => ({
    head: spell(typed.slice(0, before + 1)),
    tail: spell(typed.slice(before + 1)).trimStart(),
    isHyphenated: !startsWord,
  }));
}

const endsIn = (line: string, { head, isHyphenated }: Cut): boolean =>
  (!isHyphenated || /\p{Pd}\s*$/u.test(line)) && spell(lettersOf(line)).endsWith(head);

/** Whether some words are but the first letter of a term, as where a paragraph begins with a large one. */
const isInitial = (words: string, { head, isHyphenated }: Cut): boolean =>
  isHyphenated && words === head && head.trim().length === 1;

/** Those of whose both parts a text has. */
function cutsIn(text: string, term: string): Cut[] {
  const words = `${spell(lettersOf(text))} `;
  const hyphenated = text.split(/(?<=\p{Pd})\s/u);
  return cutsOf(term).filter((cut) => {
    const isApart = !cut.isHyphenated || isInitial(cut.head, cut);
    return (
      words.includes(` ${cut.tail} `) &&
      ((isApart && words.includes(`${cut.head} `)) || hyphenated.some((part) => endsIn(part, cut)))
    );
  });
}

const wordsOf = (letters: Letter[]): string[] => spell(letters).trim().split(" ");

/** With a blank before each word. */
const spell = (letters: Letter[]): string =>
  letters.map(({ value, startsWord }) => (startsWord ? ` ${value}` : value)).join("");

/** The letters of a term that a font may join. */
const ligaturesOf = (term: string): string =>
  [...term]
    .filter(
      (letter, index, all) =>
        ligature.test(letter + all[index + 1]) || ligature.test(all[index - 1] + letter),
    )
    .join("");

/**
 * Finds at least the places where a term is readable in text from left to right, or begins and may go on in another column or
 * on the next page. In words that the services' regular expressions know, too.
 */
export function readablePattern(term: string): string {
  const letters = lettersOf(term);
  const typed = letters.map(({ value }) => value);
  const runs = typed.filter((letter, index) => letter !== typed[index - 1]);
  if (runs.length === 0) return escapePattern(term.trim());
  // An "ö" may be written "oe", and "oe" an "ö".
  const others = new Set(/[äöüæø]/i.test(term.normalize()) ? [...typed, "e"] : typed);
  const othersThan = (next: string) => [...others].filter((letter) => letter !== next).join("");
  const whole = runs
    .map((letter, index) => {
      const isOptional = letter === "e" && /^[aou]$/.test(runs[index - 1] ?? "");
      const between = index > 0 ? `[${othersThan(letter)}${signs}${joinedOrAccented}]*` : "";
      return `${between}[${letter}${joinedOrAccented}]${isOptional ? "*" : "+"}`;
    })
    .join("");
  const spelled = (start: number, end?: number) =>
    typed
      .slice(start, end)
      .map((letter) => `[${letter}${joinedOrAccented}]`)
      .join(`[${signs}]*`);
  const followedBy = (next: string) => `[${signs}][\\s\\S]*[${signs}]${next}`;
  const beginning = letters.slice(0, -1).reduceRight((rest, { value }, index) => {
    const endsWord = letters[index + 1]?.startsWord;
    const goesOn = followedBy(spelled(index + 1));
    // The first letter may be a large one beside the others.
    const hyphen = `[-\u2010](?=\\s|$)${index === 0 ? `|(?=${goesOn})` : ""}`;
    const lineEnd = endsWord ? `(?=\\n|$|${goesOn})` : hyphen;
    return `[${value}${joinedOrAccented}](?:${lineEnd}${rest && `|${endsWord ? `[${signs}]+` : ""}${rest}`})`;
  }, "");
  // The next column may begin above, and so earlier in the text.
  const endings = letters.flatMap(({ startsWord }, index) =>
    startsWord && index > 0 ? `${spelled(index)}(?=${followedBy(spelled(0, index))}(?![a-z]))` : [],
  );
  return [whole, ...[beginning, ...endings].filter(Boolean).map((part) => `(?<![a-z])${part}`)].join("|");
}

const signs = "\\s!-/:-@\\[-`{-\u00bf\u02b0-\u036f\u2000-\u206f";
/** Latin, Greek and Cyrillic. */
const joinedOrAccented =
  "\u00c0-\u024f\u03ac-\u03b0\u03ca-\u03ce\u0439\u0450-\u045f\u1e00-\u1fff\ufb00-\ufb06\ufffd";
