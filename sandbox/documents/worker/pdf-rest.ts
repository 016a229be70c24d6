import { preferDrawnText, type WithCopy } from "./given-text.ts";
import { objectsIn, pdfium, raw, readNumbers } from "./pdfium.ts";

const TEXT = 1;
const PATH = 2;

/** Up to here, a path is a line, a box or an arrow, but no letter. */
const SIMPLE_PATH = 5;

/** Points. Drawing programs write letters as single strokes, up to this length. */
const LONGEST_STROKE = 24;

/** PDFium leaves out a text that it takes for the shadow of one of so many before it. */
const SHADOW_REACH = 5;

/** What PostScript printers leave of a blank: its font then tells the numbers of its glyphs in place of letters. */
const NUMBER_OF_BLANK = 3;
const BLANK = 32;

/** Share of a font's letters. Fewer numbers that no letter has are stray control characters. */
const MIN_NUMBERS = 0.02;

/**
 * Some PostScript printers name glyphs "a1", "a2" and so on, as dingbats are. Of real ones, hardly more different ones stand
 * beside others.
 */
const MAX_DINGBATS = 5;

/** PDFium's color of a pattern, which may hold anything. */
const PATTERN_GRAY = 0xbf;

/**
 * Hides the text whose letters can be read, and lines. Returns whether the page has anything else, which may be letters
 * in a picture, as outlines, or of a font that doesn't tell them.
 * @param withCopy loads the page once more
 */
export function hideReadText(page: number, withCopy: WithCopy): boolean {
  const objects = objectsIn(page);
  const unread = findUnread(page, objects, withCopy);
  let hasMore = false;
  for (const object of objects) {
    const type = raw.FPDFPageObj_GetType(object);
    if (type === TEXT ? !unread.has(object) : type === PATH && isLine(object))
      pdfium.FPDFPageObj_SetIsActive(object, false);
    else hasMore ||= type !== PATH || !isSimple(object);
  }
  return hasMore;
}

/** Letters can also be cut out of a box, by its clip or its mask. */
const isSimple = (path: number) =>
  raw.FPDFPath_CountSegments(path) <= SIMPLE_PATH &&
  (isLine(path) || !isStroke(path)) &&
  !raw.FPDFPageObj_HasTransparency(path) &&
  !hasPattern(path) &&
  !isCutOut(path);

function isCutOut(object: number): boolean {
  const clip = raw.FPDFPageObj_GetClipPath(object);
  const count = clip && raw.FPDFClipPath_CountPaths(clip);
  for (let index = 0; index < count; index++)
    if (raw.FPDFClipPath_CountPathSegments(clip, index) > SIMPLE_PATH) return true;
  return false;
}

function isLine(path: number): boolean {
  if (raw.FPDFPath_CountSegments(path) > SIMPLE_PATH || !isStroke(path)) return false;
  const [left, bottom, right, top] = boundsOf(path);
  return Math.max(right - left, top - bottom) > LONGEST_STROKE;
}

const boundsOf = (object: number) =>
  readNumbers("float", (out) => pdfium.FPDFPageObj_GetBounds(object, out, out + 4, out + 8, out + 12));

function isStroke(path: number): boolean {
  const [fillMode] = readNumbers("int", (out) => pdfium.FPDFPath_GetDrawMode(path, out, out + 4));
  return fillMode === 0;
}

function hasPattern(path: number): boolean {
  let isKnown = false;
  const color = readNumbers("int", (out) => {
    isKnown = pdfium.FPDFPageObj_GetFillColor(path, out, out + 4, out + 8, out + 12);
  });
  return !isKnown || color.slice(0, 3).every((part) => part === PATTERN_GRAY);
}

/** The text objects that show other letters than the page's text has for them. */
function findUnread(page: number, objects: number[], withCopy: WithCopy): Set<number> {
  const givenTexts = preferDrawnText(page, withCopy);
  const unread = new Set(
    [...givenTexts].flatMap(([object, { hidesLetters }]) => (hidesLetters ? object : [])),
  );

  const text = pdfium.FPDFText_LoadPage(page);
  /** Of each text object: how many more of its letters are unknown than known. */
  const balance = new Map<number, number>();
  const codesByFont = new Map<number, number[]>();
  const signs: number[] = [];
  let others = 0;
  for (let index = raw.FPDFText_CountChars(text) - 1; index >= 0; index--) {
    const object = raw.FPDFText_GetTextObject(text, index);
    const step = raw.FPDFText_HasUnicodeMapError(text, index) === 1 ? 1 : -1;
    balance.set(object, (balance.get(object) ?? 0) + step);
    if (raw.FPDFText_IsGenerated(text, index) === 1) continue;
    const code = raw.FPDFText_GetUnicode(text, index);
    if (isDingbat(code)) signs.push(code);
    else if (code > BLANK) others++;
    if (isSign(text, index)) continue;
    const font = raw.FPDFTextObj_GetFont(object);
    const codes = codesByFont.get(font) ?? [];
    codes.push(code);
    codesByFont.set(font, codes);
  }
  pdfium.FPDFText_ClosePage(text);
  for (const [object, unknown] of balance) if (unknown > 0) unread.add(object);

  const numberingFonts = new Set(
    [...codesByFont].flatMap(([font, codes]) => (areNumbers(codes) ? font : [])),
  );
  // The fonts of headings often write no blank. Among numbers, that of an equals sign looks like a real one.
  const codes = [...codesByFont.values()].flat();
  const isAllNumbers =
    (new Set(signs).size > MAX_DINGBATS && signs.length > 2 * others) ||
    (areNumbers(codes) && shareOf(BLANK, codes) <= shareOf(NUMBER_OF_BLANK, codes));

  const texts = objects.filter((object) => raw.FPDFPageObj_GetType(object) === TEXT);
  for (const [index, object] of texts.entries()) {
    const before = texts.slice(Math.max(0, index - SHADOW_REACH), index);
    const isLeftOut = !balance.has(object) && before.some((other) => isNextLine(object, other));
    const isNumbers = isAllNumbers || numberingFonts.has(raw.FPDFTextObj_GetFont(object));
    if (isLeftOut || isNumbers) unread.add(object);
  }
  return unread;
}

const areNumbers = (codes: number[]) =>
  codes.filter(isNumber).length / codes.length >= MIN_NUMBERS ||
  new Set(codes.filter(isDingbat)).size > MAX_DINGBATS;

/** The number of a blank or a digit. Layout programs leave other control characters, such as those of tabs. */
const isNumber = (code: number) => code === NUMBER_OF_BLANK || (code >= 19 && code <= 28);

/** Numbers in circles and arrows come later than any letter would. */
const isDingbat = (code: number) => code >= 0x2701 && code <= 0x2767;

/** A dingbat that stands alone, such as a check mark. Where most of a page are such ones, they are spaced letters. */
function isSign(text: number, index: number): boolean {
  const isDingbatAt = (position: number) => isDingbat(raw.FPDFText_GetUnicode(text, position));
  return isDingbatAt(index) && !isDingbatAt(index - 1) && !isDingbatAt(index + 1);
}

const shareOf = (code: number, codes: number[]) =>
  codes.filter((other) => other === code).length / codes.length;

/** Whether a text is in the line below an equal one. Where the lines are close, PDFium may take it for a shadow. */
function isNextLine(object: number, other: number): boolean {
  const [[left, bottom, right, top], [x, y, end]] = [boundsOf(object), boundsOf(other)];
  const width = right - left;
  const distance = Math.hypot(left - x, bottom - y);
  return (
    Math.abs(end - x - width) < distance / 10 &&
    distance > fontSizeOf(object) / 2 &&
    distance < Math.min(width, top - bottom)
  );
}

function fontSizeOf(object: number): number {
  const [size] = readNumbers("float", (out) => pdfium.FPDFTextObj_GetFontSize(object, out));
  const [, , c, d] = readNumbers("float", (out) => pdfium.FPDFPageObj_GetMatrix(object, out));
  return size * Math.hypot(c, d);
}
