import type { Size } from "./engine.ts";
import type { PackedText } from "./page-text.ts";

/** On the page as it is shown: points from its top left corner, y downward. */
export interface Box extends Size {
  left: number;
  top: number;
}

export interface Character {
  value: string;
  box: Box;
  /** The box is that of several letters, whose own places aren't known. */
  isShared?: boolean;
}

export interface Word {
  text: string;
  box: Box;
  characters: Character[];
}

/** Degrees, clockwise. */
export type Rotation = 0 | 90 | 180 | 270;

export interface Line {
  /** Reading direction; 0 is left to right, 90 downward. */
  rotation: Rotation;
  words: Word[];
}

interface PlacedLine {
  rotation: Rotation;
  words: Character[][];
  isVertical?: boolean;
}

const isWrittenDownward = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー、。「」]/u;

/**
 * The words of a text in the lines that their places tell. PDFium also ends a line at the next column, and in vertical writing
 * after each letter.
 * @param text with corners as `Box` has them
 */
export function linesOf({ text, corners }: PackedText): Line[] {
  const lines: PlacedLine[] = [];
  let previous: Character | undefined;
  let isApart = true;
  let at = 0;
  for (const value of text) {
    const [x = 0, y = 0, endX = 0, endY = 0, farX = 0, farY = 0] = corners.subarray(8 * at, 8 * at + 6);
    at += value.length;
    // White space has no place.
    if (Number.isNaN(x)) {
      isApart = true;
      continue;
    }
    const box = {
      left: Math.min(x, farX),
      top: Math.min(y, farY),
      width: Math.abs(farX - x),
      height: Math.abs(farY - y),
    };
    const character: Character = { value, box };
    if (previous && isSame(previous.box, box)) previous.isShared = character.isShared = true;
    const rotation = endX > x ? 0 : endX < x ? 180 : endY < y ? 270 : endY > y ? 90 : 0;
    const line = lines.at(-1);
    if (line && previous && isWrittenBelow(character, previous)) {
      Object.assign(line, { rotation: 90, isVertical: true });
      line.words.at(-1)?.push(character);
    } else if (
      !line ||
      !previous ||
      line.rotation !== rotation ||
      line.isVertical ||
      (isApart && !isBeside(previous.box, box, rotation))
    )
      lines.push({ rotation, words: [[character]] });
    else if (isApart) line.words.push([character]);
    else line.words.at(-1)?.push(character);
    previous = character;
    isApart = false;
  }
  return lines.map(({ rotation, words }) => ({ rotation, words: words.map(wordOf) }));
}

export function wordOf(characters: Character[]): Word {
  const text = characters.map(({ value }) => value).join("");
  return { text, box: boundsOf(characters.map(({ box }) => box)), characters };
}

/** The smallest box that holds all the boxes. */
export function boundsOf(boxes: Box[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const box of boxes) {
    left = Math.min(left, box.left);
    top = Math.min(top, box.top);
    right = Math.max(right, box.left + box.width);
    bottom = Math.max(bottom, box.top + box.height);
  }
  return { left, top, width: right - left, height: bottom - top };
}

export const holdsCenter = ({ left, top, width, height }: Box, part: Box) =>
  Math.abs(part.left + part.width / 2 - left - width / 2) < width / 2 &&
  Math.abs(part.top + part.height / 2 - top - height / 2) < height / 2;

const isSame = (one: Box, other: Box) =>
  one.left === other.left &&
  one.top === other.top &&
  one.width === other.width &&
  one.height === other.height;

/** Whether two letters are in one line. */
function isBeside(one: Box, other: Box, rotation: Rotation): boolean {
  const [start, extent] = rotation % 180 ? (["left", "width"] as const) : (["top", "height"] as const);
  const overlap =
    Math.min(one[start] + one[extent], other[start] + other[extent]) - Math.max(one[start], other[start]);
  return overlap >= Math.min(one[extent], other[extent]) / 2;
}

/** Whether a letter of a script that is also written downward follows another in its column. */
function isWrittenBelow(character: Character, before: Character): boolean {
  if (!isWrittenDownward.test(character.value) || !isWrittenDownward.test(before.value)) return false;
  const [a, b] = [before.box, character.box];
  const step = b.top - a.top;
  return (
    Math.abs(b.left + b.width / 2 - a.left - a.width / 2) < a.width / 4 &&
    step > 0.6 * a.height &&
    step < 1.6 * a.height
  );
}
