import { diffArrays } from "diff";
import { type PageText, type Quad, quadsOfRange, regexMatches } from "#viewer/services";
import { withoutLineNumbers } from "./line-numbers.ts";

export interface ComparedPage extends PageText {
  /** What the changes quote of `text`. It has the same length. */
  shownText: string;
}

/** Words that follow each other in a document, with their places by page index. */
export interface Passage {
  text: string;
  places: { index: number; quads: Quad[] }[];
}

/** What the first document has, and what the second has in its place. One of them may be empty. */
export interface TextChange {
  removed: Passage;
  added: Passage;
  /** The page indexes at which it begins in the first and in the second document. */
  pages: [first: number, second: number];
}

interface Line {
  text: string;
  /** Its text, and for each of its numbers what the line has in common with those of other pages if that is the page's. */
  keys: string[];
  index: number;
  start: number;
  /** The key of a header or footer. */
  running?: string;
}

interface Word {
  text: string;
  /** The same without the hyphen at the end of a line. */
  joined?: string;
  index: number;
  start: number;
  end: number;
  /** What follows in the next lines. */
  rest?: Word[];
  isRunning: boolean;
  /** Among the words of its document. */
  position: number;
  /** The same word in the other document. */
  match: Word | undefined;
}

/** What belongs to the first and to the second document. */
type Both<T> = [first: T, second: T];
type Side = 0 | 1;
const both = <T>(of: (side: Side, other: Side) => T): Both<T> => [of(0, 1), of(1, 0)];

/** A header stands at the margin at least once in so many times. The others are the heads of tables that begin on the page. */
const headerShare = 6;

/** Milliseconds. Long documents that have little in common would take minutes. */
const timeLimit = 3000;

/** Compares word by word across page breaks. Undefined when the documents differ too much. */
export function findTextChanges(first: ComparedPage[], second: ComparedPage[]): TextChange[] | undefined {
  const documents: Both<ComparedPage[]> = [withoutLineNumbers(first), withoutLineNumbers(second)];
  const pages = both((side) => documents[side].map(linesOf));
  const lines = both((side) => pages[side].flat());
  const running = runningKeys(pages.flatMap(marginsOf), countsOf(lines.flat().flatMap(({ keys }) => keys)));
  for (const line of lines.flat()) line.running = line.keys.find((key) => running.has(key));

  // What has changed in a header or footer counts once, and not on each page.
  const headers = both((side, other) => {
    const known = new Set(
      lines[other]
        .filter((line) => line.running)
        .flatMap(({ text, keys }) => keys.filter((key) => key === text || running.has(key))),
    );
    const changed = lines[side].filter(({ keys, running }) => running && !keys.some((key) => known.has(key)));
    const changedKeys = new Set(changed.map(({ running }) => running));
    const all = lines[side].filter(({ running }) => changedKeys.has(running));
    return new Map(all.reverse().map((line) => [line.running, line]));
  });
  const inHeaders = findChanges(
    documents,
    both((side) =>
      wordsOf([...headers[side].values()].reverse().map((line) => ({ ...line, running: undefined }))),
    ),
  );
  const inText = findChanges(
    documents,
    both((side) => wordsOf(lines[side].filter(({ running }) => !headers[side].has(running)))),
  );
  return inHeaders && inText && [...inHeaders, ...inText];
}

/**
 * Where the text has moved, a page ends in one of the documents only. The headers and footers that part the text there are left
 * out. Elsewhere they are compared like all else, since they may as well be the rows of a timetable.
 */
function findChanges(documents: Both<ComparedPage[]>, words: Both<Word[]>): TextChange[] | undefined {
  joinHyphenated(words.flat());
  const inText = ({ isRunning }: Word) => !isRunning;
  if (!match(both((side) => words[side].filter(inText)))) return undefined;
  const hasMoved = (gap: Both<Gap>) => {
    const [ended, others] = both(
      (side) => (gap[side].after?.index ?? documents[side].length) - (gap[side].before?.index ?? -1),
    );
    return ended !== others;
  };
  for (const gap of gapsIn(words)) if (!hasMoved(gap)) match([gap[0].words, gap[1].words]);
  return gapsIn(words).flatMap((gap) => {
    const changed = both((side) => (hasMoved(gap) ? gap[side].words.filter(inText) : gap[side].words));
    if (changed.flat().length === 0) return [];
    const pages = both((side, other) => {
      // Text that goes on a page of one document stands beside that page in the other, not beside the next one.
      const goesOn = gap[other].before?.index === changed[other][0]?.index;
      const near = (!goesOn && gap[side].after) || gap[side].before;
      return (changed[side][0] ?? near)?.index ?? 0;
    });
    const [removed, added] = both((side) => passageOf(changed[side], documents[side]));
    return { removed, added, pages };
  });
}

/** A hyphen at the end of a line belongs to a word that has it elsewhere, too. */
function joinHyphenated(words: Word[]) {
  const hyphenated = words.filter(({ joined }) => joined);
  const texts = new Set(hyphenated.map(({ text }) => text));
  for (const { joined, text } of words) if (!joined) texts.delete(text);
  for (const word of hyphenated) if (texts.has(word.text)) word.text = word.joined ?? word.text;
}

/** Programs replace typed signs by others, so between two editions each "l'" of a French text may have changed. */
const withTypedSigns = (text: string): string =>
  text
    .replace(/[\u2018\u2019]/g, "'")
    .replace(/[\u201c-\u201f]/g, '"')
    .replace(/[\u2010-\u2015]/g, "-");

/** Pairs the words that both have. Returns whether there was the time to. */
function match([first, second]: Both<Word[]>): boolean {
  const textsOf = (words: Word[]) => words.map(({ text }) => withTypedSigns(text));
  const runs = diffArrays(textsOf(first), textsOf(second), { timeout: timeLimit });
  let [at, otherAt] = [0, 0];
  for (const { removed, added, count } of runs ?? []) {
    if (!removed && !added)
      for (const [step, word] of first.slice(at, at + count).entries()) word.match = second[otherAt + step];
    if (!added) at += count;
    if (!removed) otherAt += count;
  }
  return runs !== undefined;
}

/** The words of a document between two that the other has as well. At its start and end there are none before or after. */
interface Gap {
  before?: Word;
  words: Word[];
  after?: Word;
}

function gapsIn(words: Both<Word[]>): Both<Gap>[] {
  const gaps: Both<Gap>[] = [];
  let start: Both<number> = [0, 0];
  for (const word of [...words[0], undefined]) {
    if (word && !word.match) continue;
    const end = [word?.position ?? words[0].length, word?.match?.position ?? words[1].length] as const;
    if (start[0] < end[0] || start[1] < end[1]) {
      const [from, to] = [start, end];
      gaps.push(
        both((side) => ({
          before: words[side][from[side] - 1],
          words: words[side].slice(from[side], to[side]),
          after: words[side][to[side]],
        })),
      );
    }
    start = [end[0] + 1, end[1] + 1];
  }
  return gaps;
}

function linesOf({ text }: ComparedPage, index: number): Line[] {
  return regexMatches(/[^\n]+/g, text).map(({ 0: line, index: start }) => {
    const masked = regexMatches(/\d+/g, line).map(
      ({ 0: digits, index: at }) =>
        `${Number(digits) - index}\n${line.slice(0, at)}#${line.slice(at + digits.length)}`,
    );
    return { text: line, keys: [line, ...masked], index, start };
  });
}

function countsOf(keys: string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const key of keys) counts.set(key, (counts.get(key) ?? 0) + 1);
  return counts;
}

/**
 * Of the lines at the margins, from the outermost one inwards. A heading or the end of a sentence can stand there as well, but is
 * found elsewhere far more often.
 */
function runningKeys(margins: string[][][], everywhere: Map<string, number>): Set<string> {
  const running = new Set<string>();
  for (let known = -1; known < running.size; ) {
    known = running.size;
    const next = margins.flatMap(
      (lines) => lines.find((keys) => !keys.some((key) => running.has(key))) ?? [],
    );
    for (const [key, count] of countsOf(next))
      if (headerShare * count >= (everywhere.get(key) ?? 0)) running.add(key);
  }
  return running;
}

/** What the lines at the top and at the bottom of a page share with those near it. Left and right pages can differ. */
function marginsOf(pages: Line[][]): string[][][] {
  return pages.flatMap((lines, index) => {
    const near = [-2, -1, 1, 2].flatMap((step) => [pages[index + step] ?? []]);
    const texts = new Set(near.flat().map(({ text }) => text));
    const sharedKeys = ({ keys }: Line, at: number) =>
      keys.filter((key) => near.some((page) => page.at(at)?.keys.includes(key)));
    // The head of a table stands lower on the page where it begins.
    const header = lines.map((line, at) => (texts.has(line.text) ? [line.text] : sharedKeys(line, at)));
    const footer = lines.map((line, at) => sharedKeys(line, at - lines.length)).reverse();
    // A page that is wholly like another one is a copy of it.
    return [header, footer].map((lines) =>
      lines.slice(
        0,
        Math.max(
          0,
          lines.findIndex(({ length }) => length === 0),
        ),
      ),
    );
  });
}

function wordsOf(lines: Line[]): Word[] {
  const words: Word[] = [];
  let latest: Word | undefined;
  for (const { text: line, index, start: lineStart, running } of lines) {
    const masked = running?.split("\n").at(-1)?.match(/\S+/g);
    let at = 0;
    for (const { 0: own, index: offset } of line.matchAll(/\S+/g)) {
      const start = lineStart + offset;
      const text = masked?.[at] ?? own;
      const isRunning = running !== undefined;
      const end = start + own.length;
      const word: Word = { text, index, start, end, isRunning, position: words.length, match: undefined };
      // A word goes on after a hyphen at the end of a line, and also of a page.
      if (at++ === 0 && !running && latest && /\p{L}[-\u2010] \p{L}/u.test(`${latest.text} ${text}`)) {
        latest.joined = (latest.joined ?? latest.text).slice(0, -1) + text;
        latest.text += text;
        latest.rest = [...(latest.rest ?? []), word];
      } else {
        words.push(word);
        if (!running) latest = word;
      }
    }
  }
  return words;
}

function passageOf(words: Word[], pages: ComparedPage[]): Passage {
  const partsOf = (word: Word) => [word, ...(word.rest ?? [])];
  const parts = words.flatMap(partsOf);
  const places = [...new Set(parts.map(({ index }) => index))].flatMap((index) => {
    const [first, last] = [
      parts.find((part) => part.index === index),
      parts.findLast((part) => part.index === index),
    ];
    const page = pages[index];
    return page && first && last ? [{ index, quads: quadsOfRange(page, first.start, last.end) }] : [];
  });
  const shownText = ({ index, start, end }: Word) => pages[index]?.shownText.slice(start, end) ?? "";
  return { text: words.map((word) => partsOf(word).map(shownText).join("")).join(" "), places };
}
