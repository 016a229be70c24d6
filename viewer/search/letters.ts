import { rotation } from "#base/matrix";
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

/** Shares of a line's height. Even in narrow fonts, a blank is wider than this gap. */
const [smallestGap, sameLine] = [0.06, 0.5];
/** The same. Columns are further apart than words, and the lines of a paragraph closer than this. */
const [columnGap, paragraphGap] = [1, 2.5];

/** Scripts that have no blanks between words. */
export const isWithoutBlanks =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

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
      : known
          .normalize("NFKD")
          .replace(/[^\p{L}\p{N}]/gu, "")
          // "ß" is "SS" in capitals, and "ς" is "Σ".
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

/** Where a text may go on after a part of a line: on the next line, or at the top of a column beside it. */
export function nextParts(part: LinePart, parts: LinePart[]): LinePart[] {
  const others = parts.filter(({ angle }) => angle === part.angle);
  const isInColumn = (one: LinePart, other: LinePart) => one.left < other.right && other.left < one.right;
  const isBelow = (one: LinePart, other: LinePart) =>
    other.bottom - one.bottom > sameLine * other.height && isInColumn(one, other);
  const below = others.filter((other) => isBelow(other, part));
  const highest = Math.max(...below.map(({ bottom }) => bottom));
  if (part.bottom - highest < paragraphGap * part.height) {
    const line = below.filter(({ bottom }) => highest - bottom < sameLine * part.height);
    return line.sort((one, other) => one.left - other.left).slice(0, 1);
  }
  // Names in a table, and the sender above a letter, begin no column that goes on from here.
  const followsLine = (one: LinePart) =>
    others.some(
      (other) =>
        isBelow(one, other) &&
        other.bottom - one.bottom < paragraphGap * one.height &&
        Math.abs(other.left - one.left) < sameLine * one.height,
    );
  const isBeyondLine = (one: LinePart) => others.some((other) => isBelow(other, one) && isBelow(part, other));
  return others.filter(
    (other) =>
      other.left >= part.right && other.bottom > part.bottom && !followsLine(other) && !isBeyondLine(other),
  );
}
