import {
  A4,
  type Box,
  boundsOf,
  type Character,
  type Direction,
  type Drawing,
  type Font,
  type Line,
  type PageSpec,
  type Rotation,
  type Word,
  wordOf,
} from "./model.ts";

/** The part of a line that a range of text covers. */
export interface TextRun {
  box: Box;
  rotation: Rotation;
}

export interface Paragraph {
  text: string;
  /** Points; 10 by default. */
  size?: number;
  font?: Font;
}

const MARGIN = 56;
const LINE_HEIGHT = 1.4;

/** Share of a character's box that must be covered for it to count as redacted. Boxes of neighbors overlap a little. */
const COVERED = 0.25;

/** The same for a box that several characters share. */
const TOUCHED = 0.01;

/** Words joined by blanks, lines by line feeds. */
export function plainText(lines: Line[]): string {
  return lines.map(({ words }) => words.map(({ text }) => text).join(" ")).join("\n");
}

/** Where the range from `start` up to `end` of `plainText(lines)` lies, one run for each line. */
export function locateText(lines: Line[], start: number, end: number): TextRun[] {
  const runs: TextRun[] = [];
  if (start === end) return runs;
  let offset = 0;
  for (const { words, rotation } of lines) {
    if (offset >= end) break;
    const boxes: Box[] = [];
    for (const { characters } of words) {
      for (const { value, box } of characters) {
        if (offset < end && offset + value.length > start) boxes.push(box);
        offset += value.length;
      }
      offset++;
    }
    if (boxes.length) runs.push({ box: boundsOf(boxes), rotation });
  }
  return runs;
}

/** The lines without the words that `known` has in the same place. */
export function withoutWords(lines: Line[], known: Line[]): Line[] {
  const others = known.flatMap(({ words }) => words);
  const isNew = ({ box }: Word) => !others.some((other) => isSamePlace(other.box, box));
  return lines
    .map((line) => ({ ...line, words: line.words.filter(isNew) }))
    .filter(({ words }) => words.length);
}

/** Undefined unless both lie in the same place, such as a word of the page's text and what OCR reads there. */
export function uniteRuns(one: TextRun[], other: TextRun[]): TextRun[] | undefined {
  const united = one.flatMap(({ box, rotation }, index) => {
    const twin = other[index]?.box;
    return twin && isSamePlace(box, twin) ? { box: boundsOf([box, twin]), rotation } : [];
  });
  return united.length === Math.max(one.length, other.length) ? united : undefined;
}

const isSamePlace = (a: Box, b: Box) => covers(a, b) && covers(b, a);

/**
 * The text as invisible drawings, without the characters under the `redacted` boxes. The text of a scan may be wider than its
 * print, so of a number that is covered in part, no digit is left.
 */
export function textLayer(lines: Line[], redacted: Box[] = []): Drawing[] {
  return lines.flatMap(({ words, rotation }) =>
    words.flatMap(({ characters, text }) => {
      const pieces: Character[][] = [[]];
      for (const character of characters) {
        const share = character.isShared ? TOUCHED : COVERED;
        if (redacted.some((box) => covers(box, character.box, share))) pieces.push([]);
        else pieces.at(-1)?.push(character);
      }
      if (pieces.length > 1 && /\d/.test(text)) return [];
      return pieces
        .filter((piece) => piece.length)
        .map((piece): Drawing => {
          const { text, box } = wordOf(piece);
          return { kind: "hidden-text", text, box, rotation, direction: directionOf(piece, rotation) };
        });
    }),
  );
}

/** Told by the places of the first and the last character. */
function directionOf(characters: Character[], rotation: Rotation): Direction {
  const side = rotation % 180 ? "top" : "left";
  const [first = 0, last = 0] = [characters[0], characters.at(-1)].map((character) => character?.box[side]);
  return (rotation < 180 ? last < first : first < last) ? "rtl" : "ltr";
}

/** Sets paragraphs on A4 pages. Lines are broken by a character count, so the right margin is ragged. */
export function layOutText(paragraphs: Paragraph[]): PageSpec[] {
  const pages: Drawing[][] = [[]];
  let y = MARGIN;
  for (const { text, size = 10, font = "Helvetica" } of paragraphs) {
    const characterWidth = size * (font === "Courier" ? 0.6 : 0.54);
    const columns = Math.floor((A4.width - 2 * MARGIN) / characterWidth);
    for (const line of text
      .split(/\r*\n|[\r\v\f\u0085\u2028\u2029]/)
      .flatMap((line) => wrap(line, columns))) {
      y += size * LINE_HEIGHT;
      if (y > A4.height - MARGIN) {
        pages.push([]);
        y = MARGIN + size * LINE_HEIGHT;
      }
      if (line.trim()) pages.at(-1)?.push({ kind: "text", text: line, x: MARGIN, y, size, font });
    }
  }
  return pages.map((drawings) => ({ base: A4, drawings }));
}

/** Letters as wide as two others, after which a line may end. */
const WIDE = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff01-\uff60\uffe0-\uffe6]/g;

function wrap(line: string, columns: number): string[] {
  const piece = new RegExp(`.{1,${columns}}(?: |$|(?<=\0))|.{${columns}}`, "g");
  const pieces = line.replaceAll("\t", "    ").replace(WIDE, "$&\0").match(piece) ?? [""];
  return pieces.map((text) => text.replaceAll("\0", ""));
}

function covers(cover: Box, box: Box, share = COVERED): boolean {
  const width = Math.min(cover.left + cover.width, box.left + box.width) - Math.max(cover.left, box.left);
  const height = Math.min(cover.top + cover.height, box.top + box.height) - Math.max(cover.top, box.top);
  return width >= 0 && height >= 0 && width * height >= share * box.width * box.height;
}
