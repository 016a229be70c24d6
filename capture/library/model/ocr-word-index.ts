import { OcrCharacter } from "./ocr-data.ts";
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

/** In character widths. The columns of a table lie further apart. */
const maxGroupGap = 1.5;

/** Makes one word of each number whose thousands are parted by blanks, such as "3 825,21". */
export function joinDigitGroups(words: readonly OcrWord[]): OcrWord[] {
  const joined: OcrWord[] = [];
  let lastGroup: OcrWord | undefined;
  for (const [index, word] of words.entries()) {
    const number = joined.at(-1);
    const isFirst = number === lastGroup;
    const gap = gapBetween(lastGroup, word);
    const gapBefore = gapBetween(words[index - 2], lastGroup);
    // The "3" of "class 3" belongs to its text, also if the next column's 640 follows closely. OCR measures gaps roughly.
    const endsText = isFirst && gapBefore > 0 && gapBefore <= gap / 2;
    const goesOn =
      number !== undefined &&
      lastGroup !== undefined &&
      !endsText &&
      (isFirst ? /^[^\p{L}\d]*[1-9]\d{0,2}$/u : /^\d{3}$/).test(lastGroup.value) &&
      /^\d{3}(?!\d)/.test(word.value) &&
      gap < (maxGroupGap * word.rectangle.width) / word.characters.length;
    if (goesOn) {
      const blank = new OcrCharacter({ value: " ", isWordSeparator: true });
      joined.splice(-1, 1, new OcrWord([...number.characters, blank, ...word.characters], word.lineId));
    } else joined.push(word);
    lastGroup = word;
  }
  return joined;
}

const gapBetween = (left: OcrWord | undefined, right: OcrWord | undefined) =>
  left && right && left.lineId === right.lineId
    ? right.rectangle.left - left.rectangle.right
    : Number.POSITIVE_INFINITY;

/** A number of the page without what ends its sentence, which would count as a separator: "38.50,". */
export const withoutSentenceEnd = (text: string): string => text.replace(/(?<=\d)[.,;:]+$/, "");

/** The runs between separators that aren't empty. */
function splitAt(characters: readonly OcrCharacter[], separator: "isLineSeparator" | "isWordSeparator") {
  const runs: OcrCharacter[][] = [[]];
  for (const character of characters) {
    if (character[separator]) runs.push([]);
    else runs.at(-1)?.push(character);
  }
  return runs.filter(({ length }) => length > 0);
}
