import type { HtmlEditor } from "#richtext/core";
import { isText } from "#richtext/html";

/**
 * Keeps the no-break spaces that somebody has written, as in "« oui »". Beside a change, browsers and the editor take
 * them for blanks that only hold the edge of a line, and make them ordinary ones.
 */
export class HardBlanks {
  #text: Text | undefined;
  /** Where they are in the text. */
  #places: number[] = [];
  /** The text's length before the change that is under way, and what that replaces. */
  #change: { length: number; start: number; end: number } | undefined;

  constructor(private readonly editor: HtmlEditor) {}

  /** Before each change. */
  find(): void {
    const range = this.editor.getRange();
    const text = range?.startContainer;
    this.#change = undefined;
    if (!range || !isText(text)) return;
    const { data, length } = text;
    const known = text === this.#text ? this.#places : [];
    // A blank that holds an edge has none of its own between two words.
    const isHard = (place: number) =>
      /^\S.\S$/.test(data.slice(place - 1, place + 2)) || known.includes(place);
    this.#text = text;
    this.#places = Array.from(data.matchAll(/\u00a0/g), ({ index }) => index).filter(isHard);
    const end = range.endContainer === text ? range.endOffset : length;
    this.#change = { length, start: range.startOffset, end };
  }

  /** After it. */
  restore(typed: string | null): void {
    const [text, change, range] = [this.#text, this.#change, this.editor.getRange()];
    this.#change = undefined;
    if (!text || !change || range?.startContainer !== text) return;
    const caret = range.startOffset;
    const behind = text.length - change.length;
    const places = this.#places.flatMap((place) => {
      if (place < change.start) return place < caret ? place : [];
      return place >= change.end && place + behind >= caret ? place + behind : [];
    });
    if (typed === "\u00a0") places.push(caret - 1);
    this.#places = places.filter((place) => /[ \u00a0]/.test(text.data.charAt(place)));
    for (const place of this.#places) {
      if (text.data[place] !== " ") continue;
      // Replacing it at once would move a caret behind it to its front.
      text.insertData(place, "\u00a0");
      text.deleteData(place + 1, 1);
    }
  }
}
