import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import openBidi from "bidi-js";
import type { Point } from "#base/matrix";
import type { Size } from "#viewer/services";
import { type FallbackFonts, fontNeededFor } from "./fallback-fonts.ts";

export interface ValueStyle {
  fontSize: number;
  /** Points from the left edge to a short text. */
  start: number;
  color: [red: number, green: number, blue: number];
}

export interface FieldValue extends ValueStyle {
  text: string;
  /** Of the field, in user space. */
  center: Point;
  /** As its text runs. */
  size: Size;
  /** Cosine and sine of the text's direction. */
  direction: [cos: number, sin: number];
  isMultiline: boolean;
  /** How many letters have a place of their own. */
  cells: number;
}

interface Piece {
  text: string;
  left: number;
  width: number;
  baseline: number;
  fontSize: number;
  /** How much of the room that is left lies before it. */
  indent: number;
}

/** In font sizes. */
const [lineHeight, ascent, characterWidth] = [1.2, 0.9, 0.54];
/** Points. */
const [margin, usualSize, smallestSize] = [2, 12, 1];
/** Of text in one line, as shares of its field's height. */
const [largestSize, middle] = [0.85, 0.35];

const lineEnd = /\r\n|[\n\r\v\f\u0085\u2028\u2029]/g;
/** Letters as wide as two others, after which a line may end. */
const wide = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff01-\uff60\uffe0-\uffe6]/g;
const wordPattern = new RegExp(`${wide.source} *|(?:(?!${wide.source})[^ ])+ *| +`, "g");

/** What Helvetica has when text is written in it. */
const western = /[\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/;

const bidi = openBidi();

/** Such as marks that tell the direction of a text. */
const invisibleSigns = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** Letters are drawn from left to right, whichever way their words run. */
const inDrawnOrder = (text: string): string => bidi.getReorderedString(text, bidi.getEmbeddingLevels(text));

/** Told by how PDFium has drawn a short text. */
export function styleIn(appearance: string): ValueStyle {
  const [, fontSize] = /([\d.]+) Tf/.exec(appearance) ?? [];
  const [, color = "0", start] = /([\d. ]+) (?:g|rg|k)\s+([-\d.]+) [-\d.]+ Td/.exec(appearance) ?? [];
  return {
    fontSize: Number(fontSize) || usualSize,
    start: Number(start) || 0,
    color: toRgb(color.trim().split(" ").map(Number)),
  };
}

/** All of a value shows, also if it is too long for its field. */
export function layOutValue(value: FieldValue): Piece[] {
  const { text, size: box, fontSize, start, isMultiline, cells } = value;
  const left = Math.min(margin, box.width / 4);
  const width = box.width - 2 * left;
  const room = width - characterWidth * fontSize;
  const indent = Math.max(0, Math.min(2, Math.round((2 * (start - left)) / room))) / 2;
  const isLong = cells === 0 && text.length * characterWidth * fontSize > 2 * width;
  if (isMultiline || isLong) {
    let size = fontSize;
    const linesIn = () => breakLines(text, width / (size * characterWidth));
    while (size > smallestSize && linesIn().length * size * lineHeight > box.height) size *= 0.9;
    return linesIn().map((line, index) => {
      const baseline = size * (ascent + index * lineHeight);
      return { text: inDrawnOrder(line), left, width, baseline, fontSize: size, indent };
    });
  }
  const size = Math.min(fontSize, largestSize * box.height);
  const line = { baseline: box.height / 2 + middle * size, fontSize: size };
  const words = text.replace(lineEnd, " ");
  const drawn = inDrawnOrder(words);
  // Single letters from right to left would be read the other way round.
  if (cells === 0 || drawn !== words) return [{ text: drawn, left, width, indent, ...line }];
  const letters = [...words];
  const cell = box.width / Math.max(cells, letters.length);
  return letters.map((letter, index) => ({
    text: letter,
    left: index * cell,
    width: cell,
    indent: 0.5,
    ...line,
  }));
}

/** Between words, which stay whole also if they are longer. */
function breakLines(text: string, columns: number): string[] {
  return text.split(lineEnd).flatMap((paragraph) => {
    const lines = [""];
    for (const word of paragraph.match(wordPattern) ?? []) {
      const line = lines.at(-1) + word;
      if (lines.at(-1) && line.trimEnd().replace(wide, "$&$&").length > columns) lines.push(word);
      else lines[lines.length - 1] = line;
    }
    return lines;
  });
}

/** The font that a character is written in, or the code of its script if there is none. Undefined for Helvetica. */
export const fontToWrite = (character: string): ReturnType<typeof fontNeededFor> =>
  western.test(character)
    ? undefined
    : (fontNeededFor(character) ?? { font: /[\u2160-\u2bff]/.test(character) ? "chinese" : "european" });

/** Text objects, with where each of them starts and ends. */
export function writeText(
  pdfium: WrappedPdfiumModule,
  document: number,
  text: string,
  fontSize: number,
  fonts: FallbackFonts,
): { object: number; start: number; end: number }[] {
  let start = 0;
  return partsOf(text.replace(invisibleSigns, "").replace(/\s/g, " ")).map((part) => {
    const font = part.font && fonts.embed(document, part.font);
    const object = font
      ? pdfium.FPDFPageObj_CreateTextObj(document, font, fontSize)
      : pdfium.FPDFPageObj_NewTextObj(document, "Helvetica", fontSize);
    withText(pdfium, part.text, (pointer) => pdfium.FPDFText_SetText(object, pointer));
    const widths = Array.from(part.text, (letter) => {
      const own = pdfium.FPDFTextObj_GetFont(object);
      return readFloats(pdfium, (out) =>
        pdfium.FPDFFont_GetGlyphWidth(own, letter.charCodeAt(0), fontSize, out),
      )[0];
    });
    const placed = { object, start, end: start + widths.reduce((sum, width) => sum + width, 0) };
    start = placed.end;
    return placed;
  });
}

/** Each letter is in a font that has it. */
function partsOf(text: string) {
  const characters = [...text].map((character) => ({ character, font: fontToWrite(character)?.font }));
  const parts = [{ text: "", font: characters.find(({ font }) => font)?.font }];
  for (const { character, font } of characters) {
    const last = parts.at(-1);
    if (last && (!font || last.font === font)) last.text += character;
    else parts.push({ text: character, font });
  }
  return parts.filter((part) => part.text !== "");
}

/** @param color in gray, RGB or CMYK */
function toRgb(color: number[]): ValueStyle["color"] {
  const [red = 0, green = red, blue = red, black = 0] = color;
  const toByte = (part: number) => Math.round(255 * (color.length > 3 ? (1 - part) * (1 - black) : part));
  return [toByte(red), toByte(green), toByte(blue)];
}

export function withText<Result>(
  { pdfium }: WrappedPdfiumModule,
  text: string,
  use: (pointer: number) => Result,
): Result {
  const room = 2 * text.length + 2;
  const pointer = pdfium.wasmExports.malloc(room);
  pdfium.stringToUTF16(text, pointer, room);
  try {
    return use(pointer);
  } finally {
    pdfium.wasmExports.free(pointer);
  }
}

/** Up to four numbers that `write` puts at the address that it is given. */
export function readFloats(
  { pdfium }: WrappedPdfiumModule,
  write: (pointer: number) => unknown,
): [number, number, number, number] {
  const pointer = pdfium.wasmExports.malloc(16);
  const memory = () => (pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8.buffer;
  new Float32Array(memory(), pointer, 4).fill(0);
  write(pointer);
  const [a = 0, b = 0, c = 0, d = 0] = new Float32Array(memory(), pointer, 4);
  pdfium.wasmExports.free(pointer);
  return [a, b, c, d];
}
