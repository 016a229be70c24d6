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

interface Word {
  text: string;
  /** The same without the hyphens at the ends of lines, which may belong to the word or not. */
  joined: string;
  index: number;
  start: number;
  end: number;
  /** What follows on the next page. */
  rest?: Word;
}

interface Line {
  height: number;
  /** Lines of several pages that share one stand at the same height, and differ in the page's number at most. */
  keys: string[];
  /** Its numbers, each with the key that the line has if that is the page's. */
  numbers: { key: string; ahead: number }[];
  start: number;
  end: number;
}

/** Milliseconds. Long documents that have little in common would take minutes. */
const timeLimit = 3000;

/** Compares word by word across page breaks. Undefined when the documents differ too much. */
export function findTextChanges(first: ComparedPage[], second: ComparedPage[]): TextChange[] | undefined {
  const comparator = (one: Word, other: Word) => one.text === other.text || one.joined === other.joined;
  const documents = [first.map(withoutLineNumbers), second.map(withoutLineNumbers)] as const;
  const words = [wordsOf(documents[0]), wordsOf(documents[1])] as const;
  const runs = diffArrays(...words, { comparator, timeout: timeLimit });
  if (!runs) return undefined;
  const changes: TextChange[] = [];
  const passed: [number, number] = [0, 0];
  const pageAt = (side: 0 | 1) => (words[side][passed[side]] ?? words[side].at(-1))?.index ?? 0;
  const pageBefore = (side: 0 | 1) => words[side][passed[side] - 1]?.index;
  /** Text that goes on a page of one document stands beside that page in the other, not beside the next one. */
  const pagesAt = (onlyIn?: 0 | 1): [number, number] => {
    const pages: [number, number] = [pageAt(0), pageAt(1)];
    const other = onlyIn === 0 ? 1 : 0;
    if (onlyIn !== undefined && pageBefore(onlyIn) === pages[onlyIn])
      pages[other] = pageBefore(other) ?? pages[other];
    return pages;
  };
  for (const [position, { removed, added, value }] of runs.entries()) {
    const replaced = added && runs[position - 1]?.removed ? changes.at(-1) : undefined;
    if (replaced) replaced.added = passageOf(value, documents[1]);
    else if (removed || added) {
      changes.push({
        removed: passageOf(removed ? value : [], documents[0]),
        added: passageOf(added ? value : [], documents[1]),
        pages: pagesAt(added ? 1 : runs[position + 1]?.added ? undefined : 0),
      });
    }
    if (!added) passed[0] += value.length;
    if (!removed) passed[1] += value.length;
  }
  return changes;
}

/** Headers and footers would part the text that runs over their pages, so each comes once, before that text. */
function wordsOf(pages: ComparedPage[]): Word[] {
  const lines = withPageNumbers(pages.map(linesOf));
  const counts = new Map<string, number>();
  for (const key of lines.flat().flatMap(({ keys }) => keys)) counts.set(key, (counts.get(key) ?? 0) + 1);
  const repeatedKey = ({ keys }: Line) =>
    keys.find((key) => (counts.get(key) ?? 0) > Math.max(2, pages.length / 3));
  const isInMargin = marginsOf(lines.flat());
  const margins = new Map<string, Word[]>();
  const running = pages.flatMap((page, index) => {
    const own = lines[index] ?? [];
    const isOwn = (line: Line, headerDepth = 1) => !isInMargin(line, headerDepth) || !repeatedKey(line);
    const first = own.find((line) => isOwn(line, 3)) ?? own.find((line) => isOwn(line));
    const last = own.findLast((line) => isOwn(line));
    for (const line of own) {
      const key = repeatedKey(line);
      const isAtEdge = !first || !last || line.start < first.start || line.start > last.start;
      if (key && isAtEdge && !margins.has(key)) margins.set(key, wordsIn(page, index, line));
    }
    return first && last ? wordsIn(page, index, { start: first.start, end: last.end }) : [];
  });
  return [...margins.values(), joinOverPages(running)].flat();
}

/**
 * Timetables may repeat as well, at the same height of each page, but reach into its middle. Only above a page's own text is the
 * header deeper: that of a bank statement has an address and the head of its table.
 */
function marginsOf(lines: Line[]): (line: Line, headerDepth: number) => boolean {
  const heights = lines.map(({ height }) => height).sort((one, other) => one - other);
  const [lowest = 0, highest = 0] = [heights[0], heights.at(-1)];
  const depth = (highest - lowest) / 8;
  return ({ height }, headerDepth) => height <= lowest + depth || height >= highest - headerDepth * depth;
}

/** A word goes on after a hyphen at the end of a page, too. */
function joinOverPages(words: Word[]): Word[] {
  const joined: Word[] = [];
  for (const word of words) {
    const before = joined.at(-1);
    const goesOn =
      before && before.index < word.index && /\p{L}[-\u2010] \p{L}/u.test(`${before.text} ${word.text}`);
    if (!goesOn) joined.push(word);
    else
      joined[joined.length - 1] = {
        ...before,
        text: before.text + word.text,
        joined: before.joined.slice(0, -1) + word.joined,
        rest: word,
      };
  }
  return joined;
}

function linesOf({ text, quads }: ComparedPage, index: number): Line[] {
  return regexMatches(/[^\n]+/g, text).map(({ 0: line, index: start }) => {
    // Programs place the same line up to half a point higher or lower.
    const height = Math.round((quads[start]?.ll.y || 0) / 4) * 4;
    const numbers = regexMatches(/\d+/g, line).map(({ 0: digits, index: at }) => ({
      key: `${height} ${line.slice(0, at)}##${line.slice(at + digits.length)}`,
      ahead: Number(digits) - index,
    }));
    return { height, keys: [`${height} ${line}`], numbers, start, end: start + line.length };
  });
}

/**
 * A page's number grows from page to page. It needn't be as far ahead of the position in the whole document: pages
 * without a number may lie between. Left and right pages can differ.
 */
function withPageNumbers(pages: Line[][]): Line[][] {
  const known = pages.map(
    (lines) => new Set(lines.flatMap(({ numbers }) => numbers.map(({ key, ahead }) => `${ahead} ${key}`))),
  );
  return pages.map((lines, index) => {
    const near = [-2, -1, 1, 2].map((step) => known[index + step]);
    return lines.map((line) => {
      const own = line.numbers.filter(({ key, ahead }) => near.some((page) => page?.has(`${ahead} ${key}`)));
      return { ...line, keys: [...line.keys, ...own.map(({ key }) => key)] };
    });
  });
}

/** A word goes on after a hyphen at the end of a line. */
const wordPattern = /(?:\S*\p{L}[-\u2010]\n+(?=\p{L}))*\S+/gu;

const wordsIn = (
  { text }: ComparedPage,
  index: number,
  { start, end }: Pick<Line, "start" | "end">,
): Word[] =>
  regexMatches(wordPattern, text.slice(start, end)).map((match) => ({
    text: match[0].replaceAll("\n", ""),
    joined: match[0].replace(/.\n+/g, ""),
    index,
    start: start + match.index,
    end: start + match.index + match[0].length,
  }));

function passageOf(words: Word[], pages: ComparedPage[]): Passage {
  const parts = words.flatMap((word) => (word.rest ? [word, word.rest] : word));
  const places = [...new Set(parts.map(({ index }) => index))].flatMap((index) => {
    const [first, last] = [
      parts.find((part) => part.index === index),
      parts.findLast((part) => part.index === index),
    ];
    const page = pages[index];
    return page && first && last ? [{ index, quads: quadsOfRange(page, first.start, last.end) }] : [];
  });
  const shownText = ({ index, start, end, rest }: Word): string =>
    (pages[index]?.shownText.slice(start, end).replaceAll("\n", "") ?? "") + (rest ? shownText(rest) : "");
  return { text: words.map(shownText).join(" "), places };
}
