import { invert, type Matrix } from "#base/matrix";
import type { Characters } from "./characters.ts";
import { type Bounds, mapBounds } from "./engine.ts";
import { widthOf } from "./given-text.ts";
import { placeInPrint } from "./print-width.ts";

/** How far letters such as "g" reach below the baseline, and how far print may lie beside its text, in heights of a line. */
const [descent, noDescent, printMargin] = [0.25, 0.05, 0.1];

/**
 * The box of a character, or of its print in a scan: text recognition lays invisible words over that. Often their font has no
 * shapes: all its letters have one width and end on the baseline, and a word is as wide as its print only with the blank after it.
 */
export function boxOfPrint(characters: Characters, position: number): Bounds {
  const box = characters.boxAt(position);
  if (!characters.isRecognized(position)) return box;
  const { a, b, c, d } = characters.matrixAt(position);
  if (a * d === b * c) return box;
  const [width, height] = [Math.hypot(a, b), Math.hypot(c, d)];
  const { x, y } = characters.originAt(position);
  const line: Matrix = { a: a / width, b: b / width, c: c / height, d: d / height, e: x, f: y };
  const toLine = invert(line);
  const onLine = (at: number) => mapBounds(toLine, characters.boxAt(at));

  let { left, right, bottom, top } = onLine(position);
  if (bottom < -noDescent * top) return box;
  bottom = -descent * top;
  const letters = lettersOfWord(characters, position);
  if (letters.length > 0) {
    const starts = letters.map((at) => onLine(at).left);
    const start = Math.min(...starts);
    const values = letters.map((at) => characters.characterAt(at));
    const [first, last] = placeInPrint(values, starts.filter((one) => one < left).length);
    const length = widthOf(characters.engine, characters.objectAt(position)) * width;
    [left, right] = [start + first * length, start + last * length];
  }
  const margin = printMargin * top;
  return mapBounds(line, { left: left - margin, right: right + margin, bottom, top });
}

/** The positions of a word's letters, if it is all that its text object holds. */
function lettersOfWord(characters: Characters, position: number): number[] {
  const object = characters.objectAt(position);
  const isIn = (at: number) => characters.objectAt(at) === object;
  const isLetter = (at: number) => isIn(at) && characters.characterAt(at) !== " ";
  let [first, last] = [position, position];
  while (isLetter(first - 1)) first--;
  while (isLetter(last + 1)) last++;
  if (isIn(first - 1) || isIn(last + 2)) return [];
  return Array.from({ length: last + 1 - first }, (_, at) => first + at);
}
