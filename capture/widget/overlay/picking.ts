/** Turns a choice of OCR characters into text and rectangles. Everything is in image coordinates. */
import { type OcrCharacter, type OcrWord, PageRectangle } from "#capture/library";
import { centerOf, type Point } from "./coordinates.ts";

export interface PickedText {
  characters: OcrCharacter[];
  /** The text of each line, its words joined by blanks. */
  lines: string[];
  /** One for each line. */
  boxes: PageRectangle[];
  rectangle: PageRectangle;
}

/** The characters of `words`, which are in reading order, that pass the test. */
export function pickCharacters(
  words: readonly OcrWord[],
  isPicked: (character: OcrCharacter) => boolean = () => true,
): PickedText {
  const characters: OcrCharacter[] = [];
  const lines = new Map<number, { text: string; rectangles: PageRectangle[] }>();
  for (const word of words) {
    const line = lines.get(word.lineId) ?? { text: "", rectangles: [] };
    lines.set(word.lineId, line);
    if (line.text) line.text += " ";
    for (const character of word.characters.filter(isPicked)) {
      characters.push(character);
      line.text += character.value;
      line.rectangles.push(character.rectangle);
    }
  }
  const filled = [...lines.values()].filter(({ text }) => text);
  const boxes = filled.map(({ rectangles }) => PageRectangle.union(...rectangles));
  return {
    characters,
    lines: filled.map(({ text }) => text.trimEnd()),
    boxes,
    rectangle: PageRectangle.union(...boxes),
  };
}

/** What a rubber band touches. A character without a box of its own goes with its word. */
export const pickInBand = (words: readonly OcrWord[], band: PageRectangle): PickedText =>
  pickCharacters(
    words.filter(({ rectangle }) => !rectangle.isEmpty && rectangle.overlaps(band)),
    (character) => character.rectangle.isEmpty || character.overlaps(band),
  );

export const pickCollected = (words: readonly OcrWord[], collected: ReadonlySet<OcrCharacter>): PickedText =>
  pickCharacters(
    words.filter(({ characters }) => characters.some((character) => collected.has(character))),
    (character) => collected.has(character),
  );

/** Adds the characters that aren't collected yet, and takes out those that are. */
export function toggleCharacters(collected: Set<OcrCharacter>, characters: readonly OcrCharacter[]): void {
  for (const character of characters) if (!collected.delete(character)) collected.add(character);
}

export const joinLines = ({ lines }: PickedText, isMultiLine: boolean) =>
  lines.join(isMultiLine ? "\n" : " ");

export type Direction = "left" | "right" | "up" | "down";

/** Left and right follow the reading order; up and down go to the nearest word that way. */
export function neighborOf(words: readonly OcrWord[], from: OcrWord, direction: Direction): OcrWord {
  if (direction === "left" || direction === "right")
    return words[words.indexOf(from) + (direction === "left" ? -1 : 1)] ?? from;
  const { top, bottom } = from.rectangle;
  const isThatWay = ({ rectangle }: OcrWord) =>
    direction === "up" ? centerOf(rectangle).y < top : centerOf(rectangle).y > bottom;
  return nearestWord(words.filter(isThatWay), centerOf(from.rectangle)) ?? from;
}

/** A vertical distance weighs more, so that a step up or down doesn't skip a line with a short text. */
export function nearestWord(words: readonly OcrWord[], { x, y }: Point): OcrWord | undefined {
  const distance = ({ rectangle }: OcrWord) =>
    Math.max(0, rectangle.left - x, x - rectangle.right) + 4 * Math.abs(centerOf(rectangle).y - y);
  return words.reduce<OcrWord | undefined>(
    (best, word) => (!best || distance(word) < distance(best) ? word : best),
    undefined,
  );
}
