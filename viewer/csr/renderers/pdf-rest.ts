import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { type GivenText, listOf, objectsIn } from "./given-text.ts";

const objectTypes = { text: 1, path: 2 };
/** Up to here, a path is a line, a box or an arrow, but no letter. */
const simplePath = 5;
/** Points. Drawing programs write letters as single strokes, up to this length. */
const longestStroke = 24;
/** PDFium leaves out a text that it takes for the shadow of one of so many before it. */
const shadowReach = 5;
const invisible = 3;
const blank = 32;
const maxDingbats = 5;
/** PDFium's color of a pattern, which may hold anything. */
const patternGray = 0xbf;

/** What is called for each object or character goes without the library's checks, which take ten times as long. */
type DirectFunctions = Record<
  | "FPDFPageObj_GetType"
  | "FPDFPageObj_HasTransparency"
  | "FPDFPageObj_GetClipPath"
  | "FPDFClipPath_CountPaths"
  | "FPDFClipPath_CountPathSegments"
  | "FPDFPath_CountSegments"
  | "FPDFTextObj_GetFont"
  | "FPDFTextObj_GetTextRenderMode"
  | "FPDFText_GetTextObject"
  | "FPDFText_GetUnicode"
  | "FPDFText_IsGenerated"
  | "FPDFText_HasUnicodeMapError"
  | "FPDFText_GetCharBox"
  | "FPDFText_GetMatrix"
  | "FPDFText_GetFontSize",
  (handle: number, position?: number, ...outputs: number[]) => number
>;

/** What a font says that it draws, and how large it does draw that, in font sizes. */
type Letters = Map<number, [width: number, height: number] | undefined>;

/** What a page shows beside the text that can be read from it. */
export class PageRest {
  readonly #fast: DirectFunctions;
  readonly #objects: number[];
  readonly #unread: Set<number>;
  /** Those of PDFium's own fonts. */
  static #knownLetters?: Letters;

  /**
   * @param output is where PDFium writes its results
   * @param givenTexts by object
   */
  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    private readonly page: number,
    private readonly output: number,
    givenTexts: Map<number, GivenText>,
  ) {
    this.#fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
    this.#objects = objectsIn(pdfium, page);
    const hiding = [...givenTexts].flatMap(([object, { hidesLetters }]) => (hidesLetters ? object : []));
    this.#unread = new Set([...hiding, ...this.#findUnknown()]);
  }

  /** Whether there is text that shows other letters than are read from it. */
  get hasLetters(): boolean {
    return this.#unread.size > 0;
  }

  /** Whether there is anything but text, lines and boxes. */
  get hasDrawings(): boolean {
    return this.#objects.some((object) => {
      const type = this.#fast.FPDFPageObj_GetType(object);
      return type !== objectTypes.text && (type !== objectTypes.path || !this.#isSimple(object));
    });
  }

  /** Leaves only what isn't read when the page is drawn next. */
  hideOthers(): void {
    for (const object of this.#objects) {
      const type = this.#fast.FPDFPageObj_GetType(object);
      const isRead =
        type === objectTypes.text
          ? !this.#unread.has(object)
          : type === objectTypes.path && this.#isLine(object);
      if (isRead) this.pdfium.FPDFPageObj_SetIsActive(object, false);
    }
  }

  #isSimple(path: number): boolean {
    const fast = this.#fast;
    if (fast.FPDFPath_CountSegments(path) > simplePath) return false;
    if (this.#isStroke(path) && !this.#isLine(path)) return false;
    // Letters can also be cut out of a box, by its mask or its clip.
    if (fast.FPDFPageObj_HasTransparency(path) || this.#isCutOut(path)) return false;
    const { output } = this;
    const isKnown = this.pdfium.FPDFPageObj_GetFillColor(path, output, output + 4, output + 8, output + 12);
    return isKnown && this.#numbers(3).some((part) => part !== patternGray);
  }

  #isCutOut(object: number): boolean {
    const fast = this.#fast;
    const clip = fast.FPDFPageObj_GetClipPath(object);
    const lengths = clip
      ? listOf(fast.FPDFClipPath_CountPaths(clip), (at) => fast.FPDFClipPath_CountPathSegments(clip, at))
      : [];
    return lengths.some((length) => length > simplePath);
  }

  #isLine(path: number): boolean {
    if (this.#fast.FPDFPath_CountSegments(path) > simplePath || !this.#isStroke(path)) return false;
    const { left, bottom, right, top } = this.#boundsOf(path);
    return Math.max(right - left, top - bottom) > longestStroke;
  }

  #boundsOf(object: number) {
    const { output } = this;
    this.pdfium.FPDFPageObj_GetBounds(object, output, output + 4, output + 8, output + 12);
    const [left = 0, bottom = 0, right = 0, top = 0] = new Float32Array(this.#memory(), output, 4);
    return { left, bottom, right, top };
  }

  #isStroke(path: number): boolean {
    this.pdfium.FPDFPath_GetDrawMode(path, this.output, this.output + 4);
    return this.#numbers(1)[0] === 0;
  }

  /** Text objects that don't tell their letters, or tell others, or which PDFium leaves out. */
  #findUnknown(): number[] {
    const { balance, fonts } = this.#readLetters(this.page);
    PageRest.#knownLetters ??= new Map(
      ["ZapfDingbats", "Times-Roman"].flatMap((font) => [...this.#lettersOf(font)]),
    );
    const misnaming = findMisnaming(fonts, PageRest.#knownLetters);
    const texts = this.#objects.filter(
      (object) => this.#fast.FPDFPageObj_GetType(object) === objectTypes.text,
    );
    return texts.filter((object, index) => {
      if (misnaming.has(this.#fast.FPDFTextObj_GetFont(object))) return true;
      const unknown = balance.get(object);
      if (unknown !== undefined) return unknown > 0;
      const before = texts.slice(Math.max(0, index - shadowReach), index);
      return before.some((other) => this.#isNextLine(object, other));
    });
  }

  #readLetters(page: number) {
    const fast = this.#fast;
    /** Of each text object: how many more of its letters are unknown than known. */
    const balance = new Map<number, number>();
    const fonts = new Map<number, Letters>();
    const characters = this.pdfium.FPDFText_LoadPage(page);
    const count = this.pdfium.FPDFText_CountChars(characters);
    for (let position = 0; position < count; position++) {
      if (fast.FPDFText_IsGenerated(characters, position) === 1) continue;
      const object = fast.FPDFText_GetTextObject(characters, position);
      const font = fast.FPDFTextObj_GetFont(object);
      const code = fast.FPDFText_GetUnicode(characters, position);
      const letters: Letters = fonts.get(font) ?? new Map();
      if (!letters.has(code)) fonts.set(font, letters.set(code, this.#sizeOfLetter(characters, position)));
      // PDFium has 2 for a hyphen at the end of a line, and 0xfffd for an unknown letter.
      const isControl = code > 2 && code < 32 && letters.get(code) !== undefined;
      const isUnknown =
        isControl || code === 0xfffd || fast.FPDFText_HasUnicodeMapError(characters, position) === 1;
      balance.set(object, (balance.get(object) ?? 0) + (isUnknown ? 1 : -1));
    }
    this.pdfium.FPDFText_ClosePage(characters);
    return { balance, fonts };
  }

  #sizeOfLetter(characters: number, position: number): [number, number] | undefined {
    const { output } = this;
    const fast = this.#fast;
    const object = fast.FPDFText_GetTextObject(characters, position);
    if (fast.FPDFTextObj_GetTextRenderMode(object) === invisible) return undefined;
    fast.FPDFText_GetCharBox(characters, position, output, output + 8, output + 16, output + 24);
    fast.FPDFText_GetMatrix(characters, position, output + 32);
    const [left = 0, right = 0, bottom = 0, top = 0] = new Float64Array(this.#memory(), output, 4);
    const [a = 0, b = 0] = new Float32Array(this.#memory(), output + 32, 2);
    const fontSize = fast.FPDFText_GetFontSize(characters, position) * Math.hypot(a, b);
    const [across, up] = [(right - left) / fontSize, (top - bottom) / fontSize];
    const [width, height] = Math.abs(a) > Math.abs(b) ? [across, up] : [up, across];
    // A blank has hardly any height.
    return fontSize > 0 && height > 0.01 ? [width, height] : undefined;
  }

  #lettersOf(font: string): Letters {
    const { pdfium, output } = this;
    const document = pdfium.FPDF_CreateNewDocument();
    const page = pdfium.FPDFPage_New(document, 0, 100, 100);
    const object = pdfium.FPDFPageObj_NewTextObj(document, font, 1);
    new Uint32Array(this.#memory(), output, 256).set(Array.from({ length: 256 }, (_, code) => code));
    pdfium.FPDFText_SetCharcodes(object, output, 256);
    pdfium.FPDFPage_InsertObject(page, object);
    const [letters] = this.#readLetters(page).fonts.values();
    pdfium.FPDF_ClosePage(page);
    pdfium.FPDF_CloseDocument(document);
    return letters ?? new Map();
  }

  /** Whether a text is in the line below an equal one. Where the lines are close, PDFium may take it for a shadow. */
  #isNextLine(object: number, other: number): boolean {
    const [bounds, above] = [this.#boundsOf(object), this.#boundsOf(other)];
    const width = bounds.right - bounds.left;
    const distance = Math.hypot(bounds.left - above.left, bounds.bottom - above.bottom);
    return (
      Math.abs(above.right - above.left - width) < distance / 10 &&
      distance > this.#fontSizeOf(object) / 2 &&
      distance < Math.min(width, bounds.top - bounds.bottom)
    );
  }

  #fontSizeOf(text: number): number {
    const { output } = this;
    this.pdfium.FPDFTextObj_GetFontSize(text, output);
    this.pdfium.FPDFPageObj_GetMatrix(text, output + 4);
    const [size = 0, , , c = 0, d = 0] = new Float32Array(this.#memory(), output, 5);
    return size * Math.hypot(c, d);
  }

  /** What PDFium has written. */
  #numbers(count: number): number[] {
    return [...new Int32Array(this.#memory(), this.output, count)];
  }

  /** Is replaced whenever it grows. */
  #memory(): ArrayBufferLike {
    return (this.pdfium.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8.buffer;
  }
}

/**
 * The fonts that draw other letters than they say, as PostScript printers often leave them. In all others, an "m" is wider than
 * an "i" and lower than an "h".
 */
function findMisnaming(fonts: Map<number, Letters>, known: Letters): Set<number> {
  const misfits = [...fonts].map(([font, letters]) => ({
    font,
    isOdd: hasOddCodes(letters, known),
    ...compareSizes(letters, known),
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
function hasOddCodes(letters: Letters, known: Letters): boolean {
  const codes = [...letters.keys()];
  const hasOtherBlank = codes.some((code) => !letters.get(code) && (code < blank || known.get(code)));
  const dingbats = codes.filter((code) => code >= 0x2701 && code <= 0x2767);
  return (hasOtherBlank && !letters.has(blank)) || dingbats.length > maxDingbats;
}

/** How much letters differ in size from the known ones, and about how much they would if they were named at random. */
function compareSizes(letters: Letters, knownLetters: Letters) {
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
