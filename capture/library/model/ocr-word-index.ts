import type { OcrCharacter } from "./ocr-data.ts";
import { type Box, PageRectangle } from "./page-rectangle.ts";

export class OcrWord {
  readonly value: string;
  readonly rectangle: PageRectangle;

  constructor(
    readonly characters: readonly OcrCharacter[],
    /** The word's line among those that aren't empty, counted from 0. */
    readonly lineId: number,
  ) {
    this.value = characters.map(({ value }) => value).join("");
    this.rectangle = PageRectangle.union(...characters.map(({ rectangle }) => rectangle));
  }
}

/** The words of one page, to be found by point or rectangle. */
export class OcrWordIndex {
  /** In reading order. */
  readonly words: readonly OcrWord[];

  /** Joins the words of a line with blanks, and lines with line feeds. */
  static getText(words: readonly Pick<OcrWord, "value" | "lineId">[]): string {
    return words
      .map(({ value, lineId }, index) => {
        const previous = words[index - 1];
        return previous ? (previous.lineId === lineId ? " " : "\n") + value : value;
      })
      .join("");
  }

  constructor(characters: readonly OcrCharacter[]) {
    this.words = splitAt(characters, "isLineSeparator").flatMap((line, lineId) =>
      splitAt(line, "isWordSeparator").map((word) => new OcrWord(word, lineId)),
    );
  }

  findWord(x: number, y: number): OcrWord | undefined {
    return this.words.find(({ rectangle }) => rectangle.contains(x, y));
  }

  findOverlappingWords(box: Box): OcrWord[] {
    return this.words.filter(({ rectangle }) => rectangle.overlaps(box));
  }
}

/** The runs between separators that aren't empty. */
function splitAt(characters: readonly OcrCharacter[], separator: "isLineSeparator" | "isWordSeparator") {
  const runs: OcrCharacter[][] = [[]];
  for (const character of characters) {
    if (character[separator]) runs.push([]);
    else runs.at(-1)?.push(character);
  }
  return runs.filter(({ length }) => length > 0);
}
