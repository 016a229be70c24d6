import { CONFIG } from "./config.ts";
import type { VerticalAlign } from "./figure-label.ts";

/** The width of a text on one line, in canvas units. */
export type Measure = (text: string) => number;

/** How far a line that was cut stays short of the width. */
export const wrapMargin = 2;

/**
 * Lines of a label as they are drawn. Empty lines at the end are dropped, others keep their space. Control characters,
 * which XML can't hold, become blanks.
 */
export function textLines(text: string, width: number | undefined, measure: Measure): string[] {
  const lines = text
    .replace(/[^\P{Cc}\r\n]/gu, " ")
    .replace(/ {2,}/g, " ")
    .split(/\r\n|\r|\n/)
    .map((line) => line.trim());
  while (lines.at(-1) === "") lines.pop();
  return width === undefined ? lines : lines.flatMap((line) => wrapLine(line, width, measure));
}

/**
 * A line that is too long is cut behind the last blank or punctuation mark before which it still fits, or within
 * a word that doesn't fit alone.
 */
function wrapLine(line: string, width: number, measure: Measure): string[] {
  const lines: string[] = [];
  let rest = line;
  while (rest.length > 1) {
    const start = startWiderThan(width, rest, measure);
    if (start === undefined) break;
    const end = fittingLength(start, width - wrapMargin, measure);
    const separator = lastSeparator(start, end);
    const cut = separator > 0 ? separator + 1 : graphemeBoundary(start, end);
    lines.push(rest.slice(0, cut).trim());
    rest = rest.slice(cut).trim();
  }
  return lines.length > 0 && rest === "" ? lines : [...lines, rest];
}

/**
 * A short beginning of the text that is too wide already, or `undefined` if the whole text fits. Measuring all the rest
 * for each line would take time by the square of the text's length.
 */
function startWiderThan(width: number, text: string, measure: Measure): string | undefined {
  for (let length = 64; ; length *= 2) {
    const start = text.slice(0, length);
    if (measure(start) > width) return start;
    if (length >= text.length) return undefined;
  }
}

/** How many characters fit, at least one. */
function fittingLength(text: string, width: number, measure: Measure): number {
  let fits = 1;
  let tooLong = text.length;
  while (tooLong - fits > 1) {
    const half = (fits + tooLong) >> 1;
    if (measure(text.slice(0, half)) > width) tooLong = half;
    else fits = half;
  }
  return fits;
}

const graphemes = new Intl.Segmenter();

/** The nearest index up to `end` that splits no emoji or accented letter; behind the first one at least. */
function graphemeBoundary(text: string, end: number): number {
  const { index = end, segment = "" } = graphemes.segment(text).containing(end) ?? {};
  return index > 0 ? index : segment.length;
}

/** The last separator that itself fits, or the blank right behind the text that fits. */
function lastSeparator(text: string, end: number): number {
  if (text.charAt(end) === " ") return end;
  for (let at = end - 1; at > 0; at--) if (" -.,;:".includes(text.charAt(at))) return at;
  return -1;
}

/** How far below the label's position the baseline of a line lies. Lines are the font size apart. */
export function lineOffset(index: number, count: number, align: VerticalAlign, fontSize: number): number {
  switch (align) {
    case "bottom":
      return (index + 1 - count) * fontSize;
    case "middle":
      return (index + 1 - count / 2) * fontSize - CONFIG.LABEL_LINE_DISTANCE / 2;
    case "top":
      return (index + 1) * fontSize;
  }
}
