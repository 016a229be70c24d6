import openBidi from "bidi-js";
import type { Direction } from "../model.ts";

const bidi = openBidi();

/** Letters are drawn from left to right, whichever way their words run. Blanks at the end stay there, so they move no word. */
export function inDrawnOrder(text: string, direction?: Direction): string {
  const words = text.trimEnd();
  return bidi.getReorderedString(words, bidi.getEmbeddingLevels(words, direction)) + text.slice(words.length);
}
