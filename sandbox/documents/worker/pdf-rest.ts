import { type Box, boxAround, type Line } from "../model.ts";
import { preferDrawnText, type WithCopy } from "./given-text.ts";
import { readPdfText } from "./pdf-text.ts";
import { cornersOfLetter, objectsIn, pdfium, raw, readNumbers, userToShown, withBytes } from "./pdfium.ts";

const TEXT = 1;
const PATH = 2;
const IMAGE = 3;

/** Up to here, a path is a line, a box or an arrow, but no letter. */
const SIMPLE_PATH = 5;

/** Points. Drawing programs write letters as single strokes, up to this length. */
const LONGEST_STROKE = 24;

/** PDFium leaves out a text that it takes for the shadow of one of so many before it. */
const SHADOW_REACH = 5;

const INVISIBLE = 3;
const BLANK = 32;
const MAX_DINGBATS = 5;

/** In heights of a line. Letters of a word are closer than this, and words aren't. */
const LETTER_GAP = 0.1;

/** Points. */
const LARGEST_LETTER = 100;

/** In font sizes, but Type 3 fonts may have a measure of their own. */
const [LOWEST_LETTER, HIGHEST_LETTER, OWN_MEASURE] = [0.35, 0.99, 10];

/** How many kinds of check marks and bullets a page may have. */
const MAX_SIGNS = 5;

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

  const { balance, fonts } = readLetters(page);
  const misnaming = findMisnaming(fonts);
  const texts = objects.filter((object) => raw.FPDFPageObj_GetType(object) === TEXT);
  for (const [index, object] of texts.entries()) {
    const before = texts.slice(Math.max(0, index - SHADOW_REACH), index);
    const isLeftOut = !balance.has(object) && before.some((other) => isNextLine(object, other));
    const isUnknown = (balance.get(object) ?? 0) > 0 || misnaming.has(raw.FPDFTextObj_GetFont(object));
    if (isLeftOut || isUnknown) unread.add(object);
  }
  const drawings = objects.filter(isSmallDrawing).map(boundsOf);
  if (!unread.size && !drawings.length) return unread;
  const { lines } = readPdfText(page, withCopy);
  // Some printers spread the letters of a name over several fonts, and draw some. If those are hidden that can be read, it's misread.
  return areSigns(page, unread, lines) && !hasDrawnLetter(page, drawings, lines) ? unread : new Set(texts);
}

/** Whether an object may draw a letter. */
function isSmallDrawing(object: number): boolean {
  const type = raw.FPDFPageObj_GetType(object);
  if (type !== IMAGE && type !== PATH) return false;
  const [left, bottom, right, top] = boundsOf(object);
  const isSmall = Math.max(right - left, top - bottom) < LARGEST_LETTER;
  return isSmall && (type === IMAGE || (!isSimple(object) && !isBorder(object)));
}

/** Such as that of a link. */
function isBorder(path: number): boolean {
  const count = raw.FPDFPath_CountSegments(path);
  const last = pdfium.FPDFPath_GetPathSegment(path, count - 1);
  return isStroke(path) && count <= SIMPLE_PATH && pdfium.FPDFPathSegment_GetClose(last);
}

/** Whether a drawing stands in a word, as large as a letter. */
function hasDrawnLetter(page: number, drawings: ReturnType<typeof boundsOf>[], lines: Line[]): boolean {
  const toShown = userToShown(page);
  const boxes = drawings.map(([left, bottom, right, top]) =>
    boxAround([toShown(left, bottom), toShown(right, top)]),
  );
  return lines.some(({ words, rotation }) =>
    words.some(({ box, characters }) => {
      const side = rotation % 180 ? "width" : "height";
      const gapTo = (one: Box, other: Box) => Math.max(...gapsBetween(one, other)) / box[side];
      const spacings = characters
        .slice(1)
        .map((letter, index) => gapTo(letter.box, characters[index]?.box ?? box));
      const spacing = spacings.length ? Math.max(0, Math.min(...spacings)) : 0;
      return boxes.some(
        (drawing) =>
          drawing[side] > LOWEST_LETTER * box[side] &&
          Math.max(drawing.width, drawing.height) < box[side] &&
          gapTo(box, drawing) < LETTER_GAP + spacing &&
          Math.min(...gapsBetween(box, drawing)) < (-LOWEST_LETTER / 2) * box[side],
      );
    }),
  );
}

/** Across and down. Where boxes overlap, they are negative. */
const gapsBetween = (a: Box, b: Box): [number, number] => [
  Math.max(a.left, b.left) - Math.min(a.left + a.width, b.left + b.width),
  Math.max(a.top, b.top) - Math.min(a.top + a.height, b.top + b.height),
];

/** Whether texts are only brackets, check marks and the like: signs of other heights than letters, and a few that stand alone. */
function areSigns(page: number, objects: Set<number>, lines: Line[]): boolean {
  if (!objects.size) return true;
  const toShown = userToShown(page);
  const words = lines.flatMap((line) => line.words).filter(({ characters }) => characters.length > 1);
  const text = pdfium.FPDFText_LoadPage(page);
  const count = raw.FPDFText_CountChars(text);
  const [seen, signs] = [new Set<number>(), new Set<string>()];
  let isLetter = false;
  for (let index = 0; index < count && !isLetter; index++) {
    const object = raw.FPDFText_GetTextObject(text, index);
    if (!objects.has(object) || raw.FPDFText_IsGenerated(text, index) === 1) continue;
    seen.add(object);
    const [width, height] = sizeOfLetter(text, index) ?? [0, 0];
    if (height < LOWEST_LETTER || (height > HIGHEST_LETTER && height < OWN_MEASURE)) continue;
    signs.add(`${width.toFixed(1)} ${height.toFixed(1)}`);
    const box = boxAround(cornersOfLetter(text, index).map((corner) => toShown(...corner)));
    // Printers write only single letters in such fonts, also where letters stand apart.
    isLetter = height > OWN_MEASURE || words.some((word) => holdsCenter(word.box, box));
  }
  pdfium.FPDFText_ClosePage(text);
  return !isLetter && seen.size === objects.size && signs.size <= MAX_SIGNS;
}

const holdsCenter = ({ left, top, width, height }: Box, part: Box) =>
  Math.abs(part.left + part.width / 2 - left - width / 2) < width / 2 &&
  Math.abs(part.top + part.height / 2 - top - height / 2) < height / 2;

/** What a font says that it draws, and how large it does draw that, in font sizes. */
type Letters = Map<number, [width: number, height: number] | undefined>;

function readLetters(page: number) {
  /** Of each text object: how many more of its letters are unknown than known. */
  const balance = new Map<number, number>();
  const fonts = new Map<number, Letters>();
  const text = pdfium.FPDFText_LoadPage(page);
  for (let index = raw.FPDFText_CountChars(text) - 1; index >= 0; index--) {
    if (raw.FPDFText_IsGenerated(text, index) === 1) continue;
    const object = raw.FPDFText_GetTextObject(text, index);
    const font = raw.FPDFTextObj_GetFont(object);
    const code = raw.FPDFText_GetUnicode(text, index);
    const letters: Letters = fonts.get(font) ?? new Map();
    if (!letters.has(code)) fonts.set(font, letters.set(code, sizeOfLetter(text, index)));
    // PDFium has 2 for a hyphen at the end of a line, and 0xfffd for an unknown letter.
    const isControl = code > 2 && code < 32 && letters.get(code) !== undefined;
    const isUnknown = isControl || code === 0xfffd || raw.FPDFText_HasUnicodeMapError(text, index) === 1;
    balance.set(object, (balance.get(object) ?? 0) + (isUnknown ? 1 : -1));
  }
  pdfium.FPDFText_ClosePage(text);
  return { balance, fonts };
}

function sizeOfLetter(text: number, index: number): [number, number] | undefined {
  const object = raw.FPDFText_GetTextObject(text, index);
  if (raw.FPDFTextObj_GetTextRenderMode(object) === INVISIBLE) return undefined;
  const [left, right, bottom, top] = readNumbers("double", (out) =>
    pdfium.FPDFText_GetCharBox(text, index, out, out + 8, out + 16, out + 24),
  );
  const [a, b] = readNumbers("float", (out) => pdfium.FPDFText_GetMatrix(text, index, out));
  const fontSize = Math.abs(pdfium.FPDFText_GetFontSize(text, index)) * Math.hypot(a, b);
  const [across, up] = [(right - left) / fontSize, (top - bottom) / fontSize];
  const [width, height] = Math.abs(a) > Math.abs(b) ? [across, up] : [up, across];
  // A blank has hardly any height.
  return fontSize > 0 && height > 0.01 ? [width, height] : undefined;
}

/** Those of PDFium's own fonts. */
const knownLetters: Letters = new Map([...lettersOf("ZapfDingbats"), ...lettersOf("Times-Roman")]);

function lettersOf(font: string): Letters {
  const document = pdfium.FPDF_CreateNewDocument();
  const page = pdfium.FPDFPage_New(document, 0, 100, 100);
  const object = pdfium.FPDFPageObj_NewTextObj(document, font, 1);
  const codes = Uint32Array.from({ length: 256 }, (_, code) => code);
  withBytes(new Uint8Array(codes.buffer), (start) =>
    pdfium.FPDFText_SetCharcodes(object, start, codes.length),
  );
  pdfium.FPDFPage_InsertObject(page, object);
  const [letters] = readLetters(page).fonts.values();
  pdfium.FPDF_ClosePage(page);
  pdfium.FPDF_CloseDocument(document);
  return letters ?? new Map();
}

/**
 * The fonts that draw other letters than they say, as PostScript printers often leave them. In all others, an "m" is wider than
 * an "i" and lower than an "h".
 */
function findMisnaming(fonts: Map<number, Letters>): Set<number> {
  const misfits = [...fonts].map(([font, letters]) => ({
    font,
    isOdd: hasOddCodes(letters),
    ...compareSizes(letters),
  }));
  const difference = sum(misfits.map((misfit) => misfit.difference));
  const spread = sum(misfits.map((misfit) => misfit.spread));
  // A few letters can differ by chance. So those of the whole page count too, like one more font, unless the codes are odd.
  const weight = Math.min(1, 2 / spread);
  const misnaming = misfits.filter(
    (own) =>
      own.difference + weight * difference > 0.6 * (own.spread + weight * spread + 0.1) ||
      (own.isOdd && own.difference > 0.5 * (own.spread + 0.1)),
  );
  return new Set(misnaming.map(({ font }) => font));
}

/** Whether a font draws a blank only where it says another letter, or has more dingbats than stand beside others. */
function hasOddCodes(letters: Letters): boolean {
  const codes = [...letters.keys()];
  const hasOtherBlank = codes.some((code) => !letters.get(code) && (code < BLANK || knownLetters.get(code)));
  const dingbats = codes.filter((code) => code >= 0x2701 && code <= 0x2767);
  return (hasOtherBlank && !letters.has(BLANK)) || dingbats.length > MAX_DINGBATS;
}

/** How much letters differ in size from the known ones, and about how much they would if they were named at random. */
function compareSizes(letters: Letters) {
  const pairs = [...letters].flatMap(([code, drawn]) => {
    const known = knownLetters.get(code);
    return known && drawn ? [{ known, drawn }] : [];
  });
  const scale = sum(pairs.flatMap(({ known }) => known)) / sum(pairs.flatMap(({ drawn }) => drawn));
  let [difference, spread] = [0, 0];
  for (const side of [0, 1] as const) {
    difference += spreadOf(pairs.map(({ known, drawn }) => known[side] - scale * drawn[side]));
    spread += spreadOf(pairs.map(({ known }) => known[side]));
    spread += spreadOf(pairs.map(({ drawn }) => scale * drawn[side]));
  }
  return { difference, spread };
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

function spreadOf(values: number[]): number {
  const mean = sum(values) / values.length;
  return sum(values.map((value) => (value - mean) ** 2));
}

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
