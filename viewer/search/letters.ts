import { rotation } from "#base/matrix";
import { asciiLetters } from "#base/names";
import { isWithoutBlanks } from "#pdf";
import { deviceRectOf, type PageText, readingAngle } from "#viewer/services";

/** A letter or digit, without its case, accents and the form that it has beside others. */
export interface Letter {
  value: string;
  /** In the text. */
  position: number;
  startsWord: boolean;
}

/** A part of a line. What stands in another column is another part, also where the text goes on from one to the other. */
export interface LinePart {
  text: string;
  angle: number;
  left: number;
  right: number;
  /** Upward, as all places here. */
  bottom: number;
  height: number;
}

/** How many lines at the end or start of a page or column may hold a part of a term that goes on there. */
export const linesAtEdge = 10;

/** Shares of a line's height. Even in narrow fonts, a blank is wider than this gap. */
const [smallestGap, sameLine] = [0.06, 0.5];
/** The same. Columns are further apart than words, and the lines of a paragraph closer than this. */
const [columnGap, paragraphGap] = [1, 2.5];
/** In heights of the other letters. */
const largeLetter = 1.3;

export const isRightToLeft = (text: string): boolean => /[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text);

/** @param unknown is what a glyph of unknown letters stands for */
export function lettersOf(text: string, unknown = ""): Letter[] {
  const letters: Letter[] = [];
  let [position, startsWord] = [0, true];
  for (const character of text) {
    // A blank may be missing, such as in "HoffmannOtto".
    if (/\p{Lu}/u.test(character) && /\p{Ll}/u.test(text.charAt(position - 1))) startsWord = true;
    const known = character === "\ufffd" ? unknown : character;
    const values = /^[a-z]$/.test(known)
      ? known
      : asciiLetters(known)
          .replace(/[^\p{L}\p{N}]/gu, "")
          // "ς" is "Σ" in capitals.
          .toUpperCase()
          .toLowerCase();
    for (const value of values) {
      const isWord = isWithoutBlanks.test(value);
      letters.push({ value, position, startsWord: startsWord || isWord });
      startsWord = isWord;
    }
    if (values === "" && !/[\p{M}\p{Cf}]/u.test(character)) startsWord = true;
    position += character.length;
  }
  return letters;
}

/**
 * The letters of a page from right to left, line by line, as they stand there. The order of the text is unsure where
 * letters have vowel marks or a shadow.
 */
export function lettersFromRight({ text, quads }: PageText): Letter[] {
  const placed = lettersOf(text).flatMap((letter) => {
    const quad = quads[letter.position];
    if (!quad) return [];
    const angle = Math.round(readingAngle(quad));
    const { left, top, width, height } = deviceRectOf(quad, rotation(-angle));
    return { letter, angle, left, right: left + width, top, height };
  });
  const lines: (typeof placed)[] = [];
  // A letter's box may be as low as the letter. The highest tell the lines.
  for (const one of placed.sort((a, b) => b.height - a.height)) {
    const line = lines.find(([highest = one]) => {
      const end = Math.min(highest.top + highest.height, one.top + one.height);
      return highest.angle === one.angle && end - Math.max(highest.top, one.top) >= sameLine * one.height;
    });
    if (line) line.push(one);
    else lines.push([one]);
  }
  return lines.flatMap((line) => {
    const gap = smallestGap * (line[0]?.height ?? 0);
    let end = Number.POSITIVE_INFINITY;
    let before = "";
    return line
      .sort((a, b) => b.right - a.right || a.letter.position - b.letter.position)
      .map(({ letter, left, right }) => {
        const isApart = end - right > gap || isRightToLeft(before) !== isRightToLeft(letter.value);
        end = Math.min(end, left);
        before = letter.value;
        return { ...letter, startsWord: letter.startsWord || isApart };
      });
  });
}

export function linePartsOf({ text, quads }: PageText): LinePart[] {
  const parts: (LinePart & { start: number })[] = [];
  for (const [position, quad] of quads.entries()) {
    if (!quad) continue;
    const angle = Math.round(readingAngle(quad));
    const { left, top: bottom, width, height } = deviceRectOf(quad, rotation(-angle));
    const part = parts.at(-1);
    const gap = part && part.angle === angle ? left - part.right : Number.NaN;
    if (
      part &&
      Math.abs(gap) < columnGap * height &&
      Math.abs(part.bottom - bottom) < sameLine * Math.max(height, part.height)
    ) {
      part.right = Math.max(part.right, left + width);
      part.text = text.slice(part.start, position + 1);
    } else
      parts.push({
        start: position,
        text: text.charAt(position),
        angle,
        left,
        right: left + width,
        bottom,
        height,
      });
  }
  return parts;
}

const isInColumn = (one: LinePart, other: LinePart) => one.left < other.right && other.left < one.right;

const isBelow = (one: LinePart, other: LinePart) =>
  other.bottom - one.bottom > sameLine * Math.min(one.height, other.height);

const isBeside = (one: LinePart, other: LinePart) => !isBelow(one, other) && !isBelow(other, one);

/** Whether a large letter stands before a line, or reaches down from there to lines below it. */
export const isLargeBefore = (letter: LinePart, line: LinePart): boolean =>
  letter.angle === line.angle &&
  letter.height > largeLetter * line.height &&
  Math.abs(line.left - letter.right) < columnGap * line.height &&
  line.bottom < letter.bottom + letter.height &&
  letter.bottom < line.bottom + line.height;

/**
 * Whether a reader may go on from one part of a line to another: on the same line, on the next one, or in a column further to
 * the right. Headers, footers and notes may stand between columns, but nothing between the cells of a table.
 */
export function mayGoOn(from: LinePart, to: LinePart, parts: LinePart[], areCells: boolean): boolean {
  if (from.angle !== to.angle) return false;
  const countPassed = (isPassed: (part: LinePart) => boolean) =>
    parts.filter((part) => part.angle === from.angle && part !== from && part !== to && isPassed(part))
      .length;
  const isBeforeTo = (part: LinePart) => isBelow(to, part) || (isBeside(to, part) && part.left < to.left);
  if (!isBeside(from, to) && isInColumn(from, to)) {
    const isNear = isBelow(to, from) && from.bottom - to.bottom < paragraphGap * from.height;
    return (
      isNear && countPassed((part) => isInColumn(part, from) && isBelow(part, from) && isBeforeTo(part)) === 0
    );
  }
  if (to.left < from.right) return false;
  if (isBeside(from, to))
    return countPassed((part) => isBeside(from, part) && from.left < part.left && isBeforeTo(part)) === 0;
  const passed = countPassed((part) => {
    if (!isInColumn(part, from)) return isInColumn(part, to) && isBelow(to, part);
    // A title or a footer of both columns counts only where it parts them.
    return isBelow(part, from) ? !isInColumn(part, to) : isInColumn(part, to) && isBelow(part, to);
  });
  return passed < (areCells || isBelow(to, from) ? 1 : linesAtEdge);
}
