import { type Box, boundsOf, type Word } from "../model.ts";
import { median } from "./ruling.ts";

export interface ReadWord extends Word {
  /** Of 100. */
  confidence: number;
  /** In the picture that was read, in which the lines are level. */
  place: Box;
}

/** What stands in one cell or column of a line. */
export type Part = ReadWord[];

/** In heights of a line. Words that are further apart stand in different cells or columns, and some that are closer. */
const [WIDE_GAP, NARROW_GAP] = [1, 0.5];

/** The same: how far apart two words are that start below each other, and the lines of one cell or column. */
const [LEVEL, MAX_STEP] = [0.2, 2.5];

/** The same: how wide the space between columns of running text is. */
const MIN_GUTTER = 0.8;

/** Running text has so many lines, so many words in most of them, and most fill such a share of its width. */
const PROSE = { lines: 4, words: 4, share: 0.75 };

/**
 * Parts the lines of a page at wide gaps, at the ruling of a table, and at narrow gaps before words that are level with the
 * start of other parts.
 * @param isRuled tells whether a line is drawn between two neighboring words
 */
export function partsOf(lines: ReadWord[][], isRuled: (before: Box, place: Box) => boolean): Part[][] {
  const split = (words: Part, isApart: (gap: number, place: Box, before: Box) => boolean): Part[] => {
    const height = Math.max(...words.map(({ place }) => place.height));
    const parts: Part[] = [];
    for (const [index, word] of words.entries()) {
      const before = words[index - 1]?.place;
      const gap = before ? (word.place.left - right(before)) / height : 0;
      if (!before || isApart(gap, word.place, before)) parts.push([]);
      parts.at(-1)?.push(word);
    }
    return parts;
  };
  const parted = lines.map((words) =>
    split(words, (gap, place, before) => gap > WIDE_GAP || isRuled(before, place)),
  );
  const starts = parted.flatMap((parts) => parts.map((part) => placeOf(part).left));
  const isStart = ({ left, height }: Box) => starts.some((start) => Math.abs(start - left) < LEVEL * height);
  return parted.map((parts) =>
    parts.flatMap((part) => split(part, (gap, place) => gap > NARROW_GAP && isStart(place))),
  );
}

/** Its letters, by how surely they are read. */
export const weigh = (words: Pick<ReadWord, "text" | "confidence">[]) =>
  words.reduce((sum, { text, confidence }) => sum + text.length * (confidence / 100) ** 4, 0);

/** Taken for several blocks, a page may also have lines that run upward. */
export const runsUp = (line: ReadWord[]) =>
  line.length > 0 && lettersIn(line) > 2 && placeOf(line).height > placeOf(line).width;

export const lettersIn = (words: ReadWord[]) => words.reduce((sum, { text }) => sum + text.length, 0);

/** The lines from top to bottom, in which level words stand together. Those that run upward come last. */
export function levelLines(read: ReadWord[][]): ReadWord[][] {
  const lines: ReadWord[][] = [];
  const words = read.filter((line) => !runsUp(line)).flat();
  for (const word of words.sort((a, b) => a.place.left - b.place.left)) {
    const distance = (line: ReadWord[]) => Math.abs(middleOf(line.at(-1) ?? word) - middleOf(word));
    const isLevel = (line: ReadWord[]) =>
      distance(line) < Math.max(word.place.height, line.at(-1)?.place.height ?? 0) / 3;
    const [nearest] = lines.filter(isLevel).sort((a, b) => distance(a) - distance(b));
    if (nearest) nearest.push(word);
    else lines.push([word]);
  }
  return [...lines.sort((a, b) => middleOf(a[0]) - middleOf(b[0])), ...read.filter(runsUp)];
}

const middleOf = (word: ReadWord | undefined) => (word ? word.place.top + word.place.height / 2 : 0);

/** Lines as a reader takes them: columns of running text one after the other, but the rows of a table. */
export function inReadingOrder(lines: Part[][]): Part[][] {
  for (const [start, line] of lines.entries()) {
    // The lines of neighboring columns may not be level.
    const places = [...line, ...(lines[start + 1] ?? [])].map(placeOf).sort((a, b) => a.left - b.left);
    for (const [index, place] of places.entries()) {
      const end = Math.max(...places.slice(0, index).map(right));
      const columns = index && end < place.left && findColumns(lines.slice(start), [end, place.left]);
      if (columns) return [...lines.slice(0, start), ...columns.flatMap((column) => inReadingOrder(column))];
    }
  }
  return lines;
}

/** The text left of a gap between two parts, that on its right, and the lines below both. Undefined if it isn't running text. */
function findColumns(lines: Part[][], gutter: [from: number, to: number]): Part[][][] | undefined {
  let [from, to] = gutter;
  let count = 0;
  for (const line of lines) {
    const places = line.flat().map(({ place }) => place);
    const gaps = [...places, undefined].map((place, index): [number, number] => {
      const before = places[index - 1];
      return [Math.max(from, before ? right(before) : from), Math.min(to, place?.left ?? to)];
    });
    const [widest = [0, 0]] = gaps.sort((a, b) => b[1] - b[0] - (a[1] - a[0]));
    if (widest[1] - widest[0] < MIN_GUTTER * boundsOf(places).height) break;
    [from, to] = widest;
    count++;
  }
  const sideOf = (isOnSide: (word: ReadWord) => boolean) =>
    lines
      .slice(0, count)
      .map((line) => line.map((part) => part.filter(isOnSide)).filter((part) => part.length))
      .filter((line) => line.length);
  const sides = [sideOf(({ place }) => place.left < to), sideOf(({ place }) => place.left >= to)];
  return sides.every(isProse) ? [...sides, lines.slice(count)] : undefined;
}

function isProse(lines: Part[][]): boolean {
  const widths = lines.map((line) => placeOf(line.flat()).width);
  return (
    lines.length >= PROSE.lines &&
    median(lines.flat().map((part) => part.length)) >= PROSE.words &&
    median(widths) >= PROSE.share * Math.max(...widths)
  );
}

/**
 * The cells and columns of a page, each from top to bottom, so that a name is whole that goes on in the next line of its cell.
 * Where several lead to the same line, each ends with it.
 */
export function downColumns(parts: Part[]): Part[] {
  const placed = parts.map((part) => ({ part, place: placeOf(part) }));
  type Placed = (typeof placed)[number];
  const findNext = ({ place }: Placed): Placed | undefined => {
    const below = placed.filter(
      ({ place: other }) =>
        other.left < right(place) &&
        place.left < right(other) &&
        isBelow(other, place) &&
        bottom(other) - bottom(place) < MAX_STEP * Math.max(place.height, other.height),
    );
    const nearest = below.filter(({ place: other }) => !below.some((one) => isBelow(other, one.place)));
    return nearest.sort((a, b) => a.place.left - b.place.left)[0];
  };
  const shown = new Set<Placed>();
  return placed.flatMap((first) => {
    const column: Part[] = [];
    for (let next: Placed | undefined = shown.has(first) ? undefined : first; next; next = findNext(next)) {
      column.push(next.part);
      if (shown.has(next)) break;
      shown.add(next);
    }
    return column;
  });
}

const isBelow = (one: Box, other: Box) => one.top + one.height / 2 > bottom(other);

const placeOf = (part: Part) => boundsOf(part.map(({ place }) => place));

const right = ({ left, width }: Box) => left + width;
const bottom = ({ top, height }: Box) => top + height;
