import type { Point } from "#base/matrix";
import type { Size } from "./engine.ts";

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
  const { text, size: box, fontSize, start, isMultiline } = value;
  const left = Math.min(margin, box.width / 4);
  const width = box.width - 2 * left;
  const room = width - characterWidth * fontSize;
  const indent = Math.max(0, Math.min(2, Math.round((2 * (start - left)) / room))) / 2;
  const isLong = text.length * characterWidth * fontSize > 2 * width;
  if (isMultiline || isLong) {
    let size = fontSize;
    const linesIn = () => breakLines(text, width / (size * characterWidth));
    while (size > smallestSize && linesIn().length * size * lineHeight > box.height) size *= 0.9;
    return linesIn().map((line, index) => {
      const baseline = size * (ascent + index * lineHeight);
      return { text: line, left, width, baseline, fontSize: size, indent };
    });
  }
  const size = Math.min(fontSize, largestSize * box.height);
  const baseline = box.height / 2 + middle * size;
  return [{ text: text.replace(lineEnd, " "), left, width, baseline, fontSize: size, indent }];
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

/** @param color in gray, RGB or CMYK */
function toRgb(color: number[]): ValueStyle["color"] {
  const [red = 0, green = red, blue = red, black = 0] = color;
  const toByte = (part: number) => Math.round(255 * (color.length > 3 ? (1 - part) * (1 - black) : part));
  return [toByte(red), toByte(green), toByte(blue)];
}
