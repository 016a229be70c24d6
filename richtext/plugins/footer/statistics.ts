/*
 * Derives the footer's figures from an element, or from an HTML text that it parses first. Words
 * and sentences come from a text with line ends put around blocks, the total of characters from
 * the plain text content.
 */
import { isBlockElement, isText, parseInert } from "#richtext/html";

export interface EditorStatistics {
  /** UTF-16 code units. */
  characters: number;
  charactersNoSpaces: number;
  words: number;
  sentences: number;
  paragraphs: number;
  /** Minutes. */
  readingTime: number;
}

const WORDS_PER_MINUTE = 200;

export class StatisticsCalculator {
  /** The end of a line separates words, but isn't a character. */
  calculate(content: string | HTMLElement): EditorStatistics {
    const root = typeof content === "string" ? parseInert(content) : content;
    // The plain text content of two lines "a" and "b" is "ab", a single word. The added line ends
    // make it two.
    const text = textWithLineEnds(root);
    const words = text.match(/\S+/g) ?? [];
    return {
      characters: root.textContent.length,
      charactersNoSpaces: words.reduce((sum, word) => sum + word.length, 0),
      words: words.length,
      sentences: text.split(/[.!?]+/).filter((sentence) => sentence.trim() !== "").length,
      paragraphs: Math.max(1, root.querySelectorAll("p, div:not(.editor-toolbar, .resize-handle)").length),
      readingTime: Math.max(1, Math.ceil(words.length / WORDS_PER_MINUTE)),
    };
  }
}

function textWithLineEnds(node: Node): string {
  if (isText(node)) return node.data;
  let text = "";
  for (let child = node.firstChild; child; child = child.nextSibling) text += textWithLineEnds(child);
  // Nested blocks give several line ends in a row, which count as one gap between words.
  return isBlockElement(node) || node.nodeName === "BR" ? `\n${text}\n` : text;
}
