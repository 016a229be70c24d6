import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { type GivenText, listOf, objectsIn } from "./given-text.ts";

const objectTypes = { text: 1, path: 2 };
/** Up to here, a path is a line, a box or an arrow, but no letter. */
const simplePath = 5;
/** Points. Drawing programs write letters as single strokes, up to this length. */
const longestStroke = 24;
/** PDFium leaves out a text that it takes for the shadow of one of so many before it. */
const shadowReach = 5;
/** What PostScript printers leave of a blank: its font then tells the numbers of its glyphs in place of letters. */
const numberOfBlank = 3;
/** Share of a font's letters. Fewer numbers that no letter has are stray control characters. */
const minNumbers = 0.02;
/**
 * Some PostScript printers name glyphs "a1", "a2" and so on, as dingbats are. Of real ones, hardly more different ones stand
 * beside others.
 */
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
  | "FPDFText_GetTextObject"
  | "FPDFText_GetUnicode"
  | "FPDFText_HasUnicodeMapError",
  (handle: number, position?: number) => number
>;

/** What a page shows beside the text that can be read from it. */
export class PageRest {
  readonly #fast: DirectFunctions;
  readonly #objects: number[];
  readonly #unread: Set<number>;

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

  /** Text objects whose font mostly doesn't tell its letters, or which PDFium leaves out. */
  #findUnknown(): number[] {
    const characters = this.pdfium.FPDFText_LoadPage(this.page);
    const count = this.pdfium.FPDFText_CountChars(characters);
    /** How many more letters are unknown than known. */
    const balance = new Map<number, number>();
    /** Of each font: how many letters it writes, and how many of them are numbers that no letter has. */
    const counts = new Map<number, [letters: number, numbers: number]>();
    const dingbats = new Set<number>();
    const signs: number[] = [];
    let others = 0;
    const codeAt = (position: number) => this.#fast.FPDFText_GetUnicode(characters, position);
    for (let position = 0; position < count; position++) {
      const object = this.#fast.FPDFText_GetTextObject(characters, position);
      const step = this.#fast.FPDFText_HasUnicodeMapError(characters, position) === 1 ? 1 : -1;
      balance.set(object, (balance.get(object) ?? 0) + step);
      const font = this.#fast.FPDFTextObj_GetFont(object);
      const [letters, numbers] = counts.get(font) ?? [0, 0];
      const code = codeAt(position);
      counts.set(font, [letters + 1, numbers + (isNumber(code) ? 1 : 0)]);
      if (isDingbat(code)) signs.push(code);
      else if (code > 32) others++;
      // One that stands alone is a sign, such as a check mark. Where most of a page are such ones, they are spaced letters.
      if (isDingbat(code) && (isDingbat(codeAt(position - 1)) || isDingbat(codeAt(position + 1))))
        dingbats.add(code);
    }
    this.pdfium.FPDFText_ClosePage(characters);
    const texts = this.#objects.filter(
      (object) => this.#fast.FPDFPageObj_GetType(object) === objectTypes.text,
    );
    if (dingbats.size > maxDingbats || (new Set(signs).size > maxDingbats && signs.length > 2 * others))
      return texts;
    return texts.filter((object, index) => {
      const [letters, numbers] = counts.get(this.#fast.FPDFTextObj_GetFont(object)) ?? [0, 0];
      if (numbers > minNumbers * letters) return true;
      const unknown = balance.get(object);
      if (unknown !== undefined) return unknown > 0;
      const before = texts.slice(Math.max(0, index - shadowReach), index);
      return before.some((other) => this.#isNextLine(object, other));
    });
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

/** The number of a blank or a digit. Layout programs leave other control characters, such as those of tabs. */
const isNumber = (code: number) => code === numberOfBlank || (code >= 19 && code <= 28);

/** Numbers in circles and arrows come later than any letter would. */
const isDingbat = (code: number) => code >= 0x2701 && code <= 0x2767;
