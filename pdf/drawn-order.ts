import openBidi from "bidi-js";

const bidi = openBidi();

/**
 * Letters are drawn from left to right, whichever way their words run. Blanks at the end stay there, so they move no word.
 * @param direction of the text around, which decides where punctuation is drawn
 */
export function inDrawnOrder(text: string, direction?: "ltr" | "rtl"): string {
  const words = text.trimEnd();
  return bidi.getReorderedString(words, bidi.getEmbeddingLevels(words, direction)) + text.slice(words.length);
}
