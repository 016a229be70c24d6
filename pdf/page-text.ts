import { applyToPoint, type Matrix } from "#base/matrix";
import type { Characters } from "./characters.ts";
import { type Bounds, enclose, listOf } from "./engine.ts";
import { isInWord } from "./letter-spacing.ts";
import { isRadical, letterOf } from "./radicals.ts";
import { isInOrder, isRightToLeft, orderNames, turnBrackets } from "./reading-order.ts";
import { boxOfPrint } from "./recognized-text.ts";

/** A page's text as it passes between threads. */
export interface PackedText {
  text: string;
  /**
   * Of each UTF-16 unit the x and y of four corners: lower left, lower right, upper right and upper left of a letter that stands
   * upright. NaN for white space. Empty where only the text was asked for.
   */
  corners: Float32Array;
}

/** UTF-16 units of a text. */
export interface TextRange {
  start: number;
  length: number;
}

/** The most letters of a ligature, after which they may be drawn again. */
const ligatureLength = 4;
/** Characters. */
const longLine = 200;
/** How far a letter that is drawn again lies from the first, in font sizes. Even two narrow letters are further apart. */
const shadow = 0.13;

const [blank, lastEnglish] = [32, 126];
/** Of a text, for one character: a hyphen and the end of a line. */
const mostUnits = 2;
const utf16 = new TextDecoder("utf-16le");

/**
 * Without `toPoints` only the text, in a fraction of the time.
 * @param ranges of the text, if the places of all others aren't needed
 */
export function readText(characters: Characters, toPoints?: Matrix, ranges?: TextRange[]): PackedText {
  const { text, positions, copies } = textOf(characters);
  if (!toPoints) return { text, corners: new Float32Array() };
  const corners = new Float32Array(text.length * 8).fill(Number.NaN);
  for (const { start, length } of ranges ?? [{ start: 0, length: text.length }])
    for (let unit = start; unit < start + length; unit++) {
      if (/\s/.test(text.charAt(unit))) continue;
      const position = positions[unit] as number;
      let box = boxOfPrint(characters, position);
      for (const copy of copies.get(position) ?? []) box = enclose(box, boxOfPrint(characters, copy));
      const clockwiseTurns = Math.round(characters.angleAt(position) / (Math.PI / 2));
      writeCorners(corners, unit * 8, box, clockwiseTurns, toPoints);
    }
  return { text, corners };
}

function writeCorners(
  corners: Float32Array,
  start: number,
  { left, right, bottom, top }: Bounds,
  clockwiseTurns: number,
  toPoints: Matrix,
) {
  for (let corner = 0; corner < 4; corner++) {
    const turn = (corner + 8 - clockwiseTurns) % 4;
    const point = { x: turn === 1 || turn === 2 ? right : left, y: turn < 2 ? bottom : top };
    const { x, y } = applyToPoint(toPoints, point);
    corners[start + corner * 2] = x;
    corners[start + corner * 2 + 1] = y;
  }
}

function textOf(characters: Characters) {
  const order = characters.isEnglish ? undefined : readingOrder(characters);
  const units = new Uint16Array(mostUnits * characters.count);
  /** The character that each unit stands for. */
  const positions = new Uint32Array(units.length);
  let length = 0;
  const add = (unit: number, position: number) => {
    units[length] = unit;
    positions[length++] = position;
  };
  /** Of each character that is drawn several times: its other drawings. */
  const copies = new Map<number, number[]>();
  /** Of the latest letter: its object, and the unit of the text that it has drawn again. */
  let [previousObject, original] = [0, -1];
  for (let at = 0; at < characters.count; at++) {
    const position = order?.[at] ?? at;
    const code = characters.codeAt(position);
    // Most characters are such, and go without a string of their own.
    const isPlain = code >= blank && code <= lastEnglish && !characters.hasGivenTexts;
    const letters = isPlain ? "" : lettersAt(characters, position);
    const isBlank = isPlain ? code === blank : letters === " " || letters === "\n";
    if ((!isPlain && letters === "") || (isBlank && isInWord(characters, position))) continue;
    // The blanks of a text that is drawn again are there already.
    if (code === blank && original >= 0 && original + 1 < length && units[original + 1] === blank) continue;
    if (!isBlank) {
      const object = characters.objectAt(position);
      if (object !== previousObject || original >= 0) {
        original = findOriginal(characters, position, positions.subarray(0, length), original);
        previousObject = object;
        if (original >= 0) {
          const first = positions[original] as number;
          copies.set(first, [...(copies.get(first) ?? []), position]);
          continue;
        }
      }
    }
    if (isPlain) add(code, position);
    else for (let unit = 0; unit < letters.length; unit++) add(letters.charCodeAt(unit), position);
  }
  const text = utf16.decode(units.subarray(0, length));
  return { text: order ? turnBrackets(text) : text, positions, copies };
}

/** PDFium reverses what runs from right to left, and with it the letters of a ligature, which the file has in order. */
function readingOrder(characters: Characters): number[] {
  const order: number[] = [];
  for (let first = 0, last = 0; first < characters.count; first = last + 1) {
    last = endOfJoined(characters, first);
    let letters = "";
    for (let position = first; last > first && position <= last; position++)
      letters += characters.characterAt(position);
    const isOrdered = isInOrder(letters);
    for (let position = first; position <= last; position++)
      order.push(isOrdered ? position : first + last - position);
  }
  orderNames(
    order,
    (position) => characters.characterAt(position).charAt(0),
    (position) => characters.placeInLine(position),
  );
  return order;
}

/** The last of the letters from right to left that belong to one glyph. */
function endOfJoined(characters: Characters, first: number): number {
  let last = first;
  for (let next = first + 1; isRightToLeft.test(characters.characterAt(last)); next++) {
    const isLetter = isRightToLeft.test(characters.characterAt(next));
    if (!(isLetter || characters.characterAt(next) === " ") || !characters.isSameGlyph(first, next)) break;
    if (isLetter) last = next;
  }
  return last;
}

/** What a character is in the text: nothing for one that doesn't show, and a new line after a hyphen that ends one. */
function lettersAt(characters: Characters, position: number): string {
  if (characters.givenTextAt(position)?.isRepeated) return "";
  if (characters.isHyphen(position)) return "-\n";
  const character = characters.characterAt(position);
  if (isRadical.test(character)) return letterOf(character, () => hasKana(characters));
  if (!/[\p{Cc}\p{Cf}]/u.test(character) || character === "\n") return character;
  if (characters.isUnknown(position)) return "\ufffd";
  // Some fonts tell their blank as a tab, or as nothing.
  const isBlank = /\p{Cc}/u.test(character) && !characters.isMadeUp(position);
  return isBlank && !characters.drawnSizeAt(position) ? " " : "";
}

const hasKana = (characters: Characters): boolean =>
  /[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(
    listOf(characters.count, (position) => characters.characterAt(position)).join(""),
  );

/**
 * Shadows and outlines are often the same text, drawn again beside itself. Gives where the text has the same letter, or -1.
 * @param latest where it has the letter before, if that is drawn again, too
 */
function findOriginal(characters: Characters, position: number, text: Uint32Array, latest: number): number {
  const next = latest + 1;
  for (const unit of latest < 0 ? [] : [next, next + 1])
    if (unit < text.length && isDrawnAgain(characters, text[unit] as number, position)) return unit;
  // A whole word is drawn again from its start.
  const goesOn = characters.placeInLine(position) > characters.placeInLine(text.at(-1) ?? position);
  const first = Math.max(0, text.length - (goesOn ? ligatureLength : longLine));
  for (let unit = text.length - 1; unit >= first; unit--)
    if (isDrawnAgain(characters, text[unit] as number, position)) return unit;
  return -1;
}

/**
 * Equal letters of one text may be as close as drawings of one letter: in a ligature they share their place, and in
 * "محمد" one may stand above the other.
 */
function isDrawnAgain(characters: Characters, original: number, position: number): boolean {
  const code = characters.codeAt(position);
  const isHalf = code >= 0xd800 && code < 0xe000;
  if (characters.codeAt(original) !== code || code <= blank || isHalf) return false;
  if (characters.objectAt(original) === characters.objectAt(position)) return false;
  const [from, to] = [characters.originAt(original), characters.originAt(position)];
  return (
    Math.max(Math.abs(from.x - to.x), Math.abs(from.y - to.y)) < shadow * characters.fontSizeAt(position)
  );
}
