import type { WrappedPdfiumModule } from "@embedpdf/pdfium";

const objectTypes = { text: 1, path: 2, form: 5 };
/** Up to here, a path is a line, a box or an arrow, but no letter. */
const simplePath = 5;
/** Points. Drawing programs write letters as single strokes, up to this length. */
const longestStroke = 24;
/** PDFium's color of a pattern, which may hold anything. */
const patternGray = 0xbf;
/** `/ActualText` of so many characters only explains a ligature or a hyphen. */
const shortText = 3;

/** What is called for each object or character goes without the library's checks, which take ten times as long. */
type DirectFunctions = Record<
  | "FPDFPage_CountObjects"
  | "FPDFPage_GetObject"
  | "FPDFFormObj_CountObjects"
  | "FPDFFormObj_GetObject"
  | "FPDFPageObj_GetType"
  | "FPDFPageObj_CountMarks"
  | "FPDFPageObj_GetMark"
  | "FPDFPageObj_HasTransparency"
  | "FPDFPageObj_GetClipPath"
  | "FPDFClipPath_CountPaths"
  | "FPDFClipPath_CountPathSegments"
  | "FPDFPath_CountSegments"
  | "FPDFText_GetTextObject"
  | "FPDFText_HasUnicodeMapError",
  (handle: number, position?: number) => number
>;

/** What a page shows beside the text that can be read from it. */
export class PageRest {
  readonly #fast: DirectFunctions;
  readonly #objects: number[];
  readonly #unread: Set<number>;

  /** @param output is where PDFium writes its results */
  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    private readonly page: number,
    private readonly output: number,
  ) {
    this.#fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
    const resolve = (object: number): number[] =>
      this.#fast.FPDFPageObj_GetType(object) === objectTypes.form
        ? listOf(this.#fast.FPDFFormObj_CountObjects(object), (at) =>
            this.#fast.FPDFFormObj_GetObject(object, at),
          ).flatMap(resolve)
        : [object];
    this.#objects = listOf(this.#fast.FPDFPage_CountObjects(page), (at) =>
      this.#fast.FPDFPage_GetObject(page, at),
    ).flatMap(resolve);
    this.#unread = new Set([...this.#findReplaced(), ...this.#findUnknown()]);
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
    const { output } = this;
    this.pdfium.FPDFPageObj_GetBounds(path, output, output + 4, output + 8, output + 12);
    const [left = 0, bottom = 0, right = 0, top = 0] = new Float32Array(this.#memory(), output, 4);
    return Math.max(right - left, top - bottom) > longestStroke;
  }

  #isStroke(path: number): boolean {
    this.pdfium.FPDFPath_GetDrawMode(path, this.output, this.output + 4);
    return this.#numbers(1)[0] === 0;
  }

  /** Text objects whose font mostly doesn't tell its letters. */
  #findUnknown(): number[] {
    const characters = this.pdfium.FPDFText_LoadPage(this.page);
    const count = this.pdfium.FPDFText_CountChars(characters);
    /** How many more letters are unknown than known. */
    const balance = new Map<number, number>();
    for (let position = 0; position < count; position++) {
      const object = this.#fast.FPDFText_GetTextObject(characters, position);
      const step = this.#fast.FPDFText_HasUnicodeMapError(characters, position) === 1 ? 1 : -1;
      balance.set(object, (balance.get(object) ?? 0) + step);
    }
    this.pdfium.FPDFText_ClosePage(characters);
    return [...balance].flatMap(([object, unknown]) => (unknown > 0 ? object : []));
  }

  /** Text objects in whose place the page's text has other letters. */
  #findReplaced(): number[] {
    const replaced = this.#objects.flatMap((object) => {
      const mark = this.#replacementOf(object);
      return mark ? { object, mark } : [];
    });
    if (replaced.length === 0) return [];
    const before = this.#letters();
    for (const { object, mark } of replaced) this.pdfium.FPDFPageObj_RemoveMark(object, mark);
    return this.#letters() === before ? [] : replaced.map(({ object }) => object);
  }

  /** The mark that gives a text object another text. */
  #replacementOf(object: number): number | undefined {
    if (this.#fast.FPDFPageObj_GetType(object) !== objectTypes.text) return undefined;
    const marks = listOf(this.#fast.FPDFPageObj_CountMarks(object), (at) =>
      this.#fast.FPDFPageObj_GetMark(object, at),
    );
    return marks.find((mark) => {
      const hasText = this.pdfium.FPDFPageObjMark_GetParamStringValue(mark, "ActualText", 0, 0, this.output);
      return hasText && (this.#numbers(1)[0] ?? 0) > 2 * (shortText + 1);
    });
  }

  /** In any order, since PDFium places a replaced text otherwise. */
  #letters(): string {
    const { pdfium } = this;
    const characters = pdfium.FPDFText_LoadPage(this.page);
    const count = pdfium.FPDFText_CountChars(characters);
    const target = pdfium.pdfium.wasmExports.malloc(2 * count + 2);
    const length = pdfium.FPDFText_GetText(characters, 0, count, target);
    const text = length > 0 ? pdfium.pdfium.UTF16ToString(target) : "";
    pdfium.pdfium.wasmExports.free(target);
    pdfium.FPDFText_ClosePage(characters);
    return [...text.normalize("NFKD").replace(/[^\p{L}\p{N}]/gu, "")].sort().join("");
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

const listOf = (length: number, at: (position: number) => number): number[] =>
  Array.from({ length }, (_, position) => at(position));
