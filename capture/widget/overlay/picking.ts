/** Turns a choice of OCR characters into text and rectangles. Everything is in image coordinates. */
import { type OcrCharacter, OcrWord, PageRectangle } from "#capture/library";
import { centerOf, type Point } from "../page/coordinates.ts";

export interface PickedText {
  /** Whole words, or their picked parts. */
  pieces: readonly OcrWord[];
  /** The text of each line, its words joined by blanks. */
  lines: string[];
  /** One for each line. */
  boxes: PageRectangle[];
  rectangle: PageRectangle;
}

/** The pieces are in reading order. */
export function joinPieces(pieces: readonly OcrWord[]): PickedText {
  const byLine: OcrWord[][] = [];
  for (const piece of pieces) {
    const line = byLine.at(-1);
    if (line?.[0]?.lineId === piece.lineId) line.push(piece);
    else byLine.push([piece]);
  }
  const lines = byLine
    .map((line) =>
      line
        .map(({ value }) => value)
        .join(" ")
        .trim(),
    )
    .filter(Boolean);
  const boxes = byLine
    .map((line) => PageRectangle.union(...line.map(({ rectangle }) => rectangle)))
    .filter(({ isEmpty }) => !isEmpty);
  return { pieces, lines, boxes, rectangle: PageRectangle.union(...boxes) };
}

/** What a rubber band touches. A character without a box of its own goes with its word. */
export function pickInBand(words: readonly OcrWord[], band: PageRectangle): PickedText {
  const isInside = ({ left, top, right, bottom }: PageRectangle) =>
    band.contains(left, top) && band.contains(right, bottom);
  const isTouched = (character: OcrCharacter) => character.rectangle.isEmpty || character.overlaps(band);
  return joinPieces(
    words
      .filter(({ rectangle }) => rectangle.overlaps(band))
      .map((word) => (isInside(word.rectangle) ? word : partOf(word, isTouched))),
  );
}

export function pickCollected(words: readonly OcrWord[], collected: ReadonlySet<OcrCharacter>): PickedText {
  const isCollected = (character: OcrCharacter) => collected.has(character);
  return joinPieces(
    words.filter(({ characters }) => characters.some(isCollected)).map((word) => partOf(word, isCollected)),
  );
}

const partOf = ({ characters, lineId }: OcrWord, isPicked: (character: OcrCharacter) => boolean) =>
  new OcrWord(characters.filter(isPicked), lineId);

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
