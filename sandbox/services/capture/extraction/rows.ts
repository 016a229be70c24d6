import { type Box, boundsOf, type Line } from "#sandbox/documents";
import type { Found, Row, RowWord } from "./model.ts";

/** A gap wider than so many text heights ends a phrase. */
const PHRASE_GAP = 1;

/** The height of a text in widths of its letters. In a scan, only that of the ink is known. */
const LETTERS_HIGH = 1.7;

/** A narrower gap parts the thousands of a number, which then is one word with no-break blanks. */
const GROUP_GAP = 0.6;

/** A word that stands so many text heights below the one before it begins a row. */
const ROW_STEP = 0.45;

const groupsBefore = /^[^\p{L}\d]*[1-9]\d{0,2}(?:\u00a0\d{3})*$/u;

/**
 * What stands between two words of one number, if they are: OCR tears the cents off a number in wide letters, and "CR" is
 * the sign of a credit. A digit that is much nearer to the text before it, as in "class 3", isn't part of the next column's
 * number.
 */
function signWithin(before: string, after: string, gap: number, gapBefore: number): string | undefined {
  const isGroup = gap < GROUP_GAP && (gapBefore <= 0 || gapBefore > gap / 2);
  if (isGroup && groupsBefore.test(before) && /^\d{3}(?!\d)/.test(after)) return "\u00a0";
  return gap < PHRASE_GAP && /\d,\n\d\d(?!\d)|[.,]\d\d\nCR$/.test(`${before}\n${after}`) ? "" : undefined;
}

/** Arranges a page's words in rows, whichever way the page is turned or skewed. */
export function rowsOf(lines: Line[], page: number): Row[] {
  const rotation = median(lines.flatMap(({ words, rotation }) => words.map(() => rotation)));
  const upright = lines.filter((line) => line.rotation === rotation);
  const angle = (rotation * Math.PI) / 180;
  const turned = upright.map(({ words }) =>
    words.map(({ text, box }) => ({ text, box, ...turn(box, angle) })),
  );
  const slope = median(
    turned.flatMap((words) => {
      const [first, last] = [words[0], words.at(-1)];
      return first && last && last.left - first.right > 50
        ? [(last.middle - first.middle) / (last.left - first.left)]
        : [];
    }),
  );
  const words = turned.flat().map((word) => ({ ...word, middle: word.middle - slope * word.left }));
  const height = median(words.map(({ height }) => height));
  const letter = median(words.map(({ left, right, text }) => (right - left) / text.length));

  const rows: (typeof words)[] = [];
  for (const word of words.sort((a, b) => a.middle - b.middle)) {
    const row = rows.at(-1);
    const below = (other?: typeof word) => (word.middle - (other?.middle ?? 0)) / height;
    // A large title beside an address lies between two of its lines, and must not join them.
    const isStacked = row?.some((other) => below(other) >= ROW_STEP && distance([other], [word]) < 0);
    if (row && !isStacked && below(row.at(-1)) < ROW_STEP && below(row[0]) < 1) row.push(word);
    else rows.push([word]);
  }
  return rows.map((row) => {
    const phrases: RowWord[][] = [];
    let end = Number.NEGATIVE_INFINITY;
    let gapBefore = Number.POSITIVE_INFINITY;
    for (const word of row.sort((a, b) => a.left - b.left)) {
      const gap = (word.left - end) / Math.max(height, word.height, LETTERS_HIGH * letter);
      const last = phrases.at(-1)?.at(-1);
      end = word.right;
      const sign = last && signWithin(last.text, word.text, gap, gapBefore);
      if (last && sign !== undefined) {
        const text = last.text + sign + word.text;
        Object.assign(last, { text, right: word.right, box: boundsOf([last.box, word.box]) });
        continue;
      }
      gapBefore = gap;
      if (gap > PHRASE_GAP) phrases.push([]);
      phrases.at(-1)?.push(word);
    }
    return { page, phrases };
  });
}

export function textOf(words: RowWord[]): string {
  return words.map(({ text }) => text).join(" ");
}

/** The first match in the words' text, with the words that it touches. */
export function match(words: RowWord[], pattern: RegExp): { text: string; words: RowWord[] } | undefined {
  const found = pattern.exec(textOf(words));
  if (!found?.[0]) return undefined;
  let end = -1;
  const touched = words.filter(({ text }) => {
    end += text.length + 1;
    return end > found.index && end - text.length < found.index + found[0].length;
  });
  return { text: found[0], words: touched };
}

export function findIn(words: RowWord[], pattern: RegExp, page: number): Found | undefined {
  const found = match(words, pattern);
  return found && { text: found.text, page, box: boundsOf(found.words.map(({ box }) => box)) };
}

/** Horizontal distance between two runs of words; negative where they overlap. */
export function distance(a: RowWord[], b: RowWord[]): number {
  const left = Math.max(...[a, b].map((words) => words[0]?.left ?? Number.POSITIVE_INFINITY));
  const right = Math.min(...[a, b].map((words) => words.at(-1)?.right ?? Number.NEGATIVE_INFINITY));
  return left - right;
}

/** Turns a box back by a multiple of a right angle. */
function turn({ left, top, width, height }: Box, angle: number) {
  const [cos, sin] = [Math.round(Math.cos(angle)), Math.round(Math.sin(angle))];
  const [x, y] = [left + width / 2, top + height / 2];
  const [length, thickness] = sin ? [height, width] : [width, height];
  const center = x * cos + y * sin;
  return {
    left: center - length / 2,
    right: center + length / 2,
    middle: y * cos - x * sin,
    height: thickness,
  };
}

function median(values: number[]): number {
  return values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
}
