import { compose, identity, invert, type Matrix } from "#base/matrix";
import { Annotations } from "./annotations.ts";
import { Characters } from "./characters.ts";
import { type Bounds, type Engine, listOf, mapBounds, objectTypes, PdfError, type Size } from "./engine.ts";
import { fontNeededFor, type Script, type StandInFonts } from "./fonts.ts";
import { type GivenText, preferDrawnText } from "./given-text.ts";
import { findHiddenObjects, hasLayers } from "./hidden-layers.ts";
import { type Box, type Line, linesOf } from "./lines.ts";
import { type PdfLink, readLinks } from "./links.ts";
import { type PackedText, readText, type TextRange } from "./page-text.ts";
import type { FieldWriter } from "./text-writer.ts";

/** What the letters of a page need that neither the file nor PDFium has. */
interface FontNeeds {
  script?: Script;
  /** The codes of scripts that have no font. */
  missing: string[];
}

const passwordError = 4;
const fourBytesPerPixel = 4;
const rgbaOrder = 0x10;
/** PDFium's device coordinates are whole numbers, so conversions use a fine grid. */
const grid = 100_000;
/** A document whose pages can be flattened side by side gets slower the more it has. */
const mostFlatPages = 20;
const standardSize: Size = { width: 595, height: 842 };

/** A PDF as it shows: with its form fields and comments, and with other fonts in place of those that it lacks. */
export class PdfFile {
  /** Undefined for damaged pages. */
  readonly sizes: (Size | undefined)[];
  /** Where PDFium has the file. */
  readonly #start: number;
  readonly #length: number;
  readonly #needs = new Map<number, FontNeeds>();
  /** PDFium keeps the fonts that it has found for a document, so pages that need others have a document of their own. */
  readonly #documents = new Map<Script | undefined, FlatDocument>();

  /** @param hasFonts says that the file has a font for each letter that PDFium lacks */
  constructor(
    private readonly engine: Engine,
    file: Uint8Array,
    private readonly fonts: StandInFonts,
    private readonly writer: FieldWriter,
    private readonly hasFonts = false,
  ) {
    this.#length = file.length;
    this.#start = engine.allocate(file.length);
    engine.memory.set(file, this.#start);
    try {
      this.sizes = this.#documentFor(undefined).sizes;
      if (!this.sizes.some(Boolean)) throw new PdfError("damaged");
    } catch (error) {
      this.close();
      throw error;
    }
  }

  /** The page stays open until another one is used, since it is looked through for fonts, drawn and read. */
  page(index: number): Page {
    return this.#documentOf(index).page(index);
  }

  /** Uses the page, loaded once more, whose objects may be changed. */
  withCopy<Result>(index: number, use: (page: Page) => Result): Result {
    return this.#documentOf(index).withCopy(index, use);
  }

  /** A document in which the page has its annotations. Its pages share their fonts and images as those of the file do. */
  flatCopy(index: number): number {
    return this.#documentOf(index).flatCopy(index);
  }

  links(index: number): PdfLink[] {
    return this.#documentFor(undefined).links(index);
  }

  /** Whether a copy of the page would show layers that the file hides. */
  hidesLayers(index: number): boolean {
    return this.#documentFor(undefined).hiddenObjects(index).length > 0;
  }

  needsOf(index: number): FontNeeds {
    if (this.hasFonts) return { missing: [] };
    const known = this.#needs.get(index);
    if (known) return known;
    const document = this.#documentFor(undefined);
    const page = document.page(index);
    const needed = this.#lacksFonts(page) ? page.characters.fontsNeeded() : [];
    const values = [...document.annotations.valuesOf(index).join("")].flatMap(
      (letter) => fontNeededFor(letter) ?? [],
    );
    const needs = {
      script: needed.find(({ script }) => script)?.script,
      missing: [...new Set([...needed, ...values].flatMap(({ missing }) => missing ?? []))],
    };
    this.#needs.set(index, needs);
    return needs;
  }

  copy(): ArrayBuffer {
    return this.engine.memory.slice(this.#start, this.#start + this.#length).buffer;
  }

  /** The next page that is used looks for its fonts again. */
  releaseFonts(): void {
    for (const document of this.#documents.values()) document.close();
    this.#documents.clear();
  }

  close(): void {
    this.releaseFonts();
    this.engine.free(this.#start);
  }

  #documentOf(index: number): FlatDocument {
    return this.#documentFor(this.needsOf(index).script);
  }

  #documentFor(script: Script | undefined): FlatDocument {
    const { api } = this.engine;
    const known = this.#documents.get(script);
    if (known) return known;
    const document = api.FPDF_LoadMemDocument(this.#start, this.#length, "");
    if (!document) throw new PdfError(api.FPDF_GetLastError() === passwordError ? "protected" : "damaged");
    const opened = new FlatDocument(this.engine, document, this.fonts, this.writer, script);
    this.#documents.set(script, opened);
    return opened;
  }

  /** Looking for the fonts is faster than reading the text. */
  #lacksFonts({ handle }: Page): boolean {
    const { fast } = this.engine;
    return this.engine
      .objectsIn(handle)
      .some(
        (object) =>
          fast.FPDFPageObj_GetType(object) === objectTypes.text &&
          !fast.FPDFFont_GetIsEmbedded(fast.FPDFTextObj_GetFont(object)),
      );
  }
}

/** Pages in a document of their own. */
interface FlatPages {
  document: number;
  /** There, by page index. */
  positions: Map<number, number>;
}

/** Gives the pages of a document with their annotations as a part of them, so that all of it is drawn and read alike. */
class FlatDocument {
  readonly sizes: (Size | undefined)[];
  readonly annotations: Annotations;
  /** Those that were used last. */
  #flat?: FlatPages;
  #held?: { index: number; page: Page };
  /** The document to copy pages from: its own if no page has annotations that show. */
  #copy?: number;
  readonly #copied = new Set<number>();
  /** By page index: the positions of objects on hidden layers. */
  readonly #hidden = new Map<number, number[]>();

  constructor(
    private readonly engine: Engine,
    private readonly document: number,
    private readonly fonts: StandInFonts,
    private readonly writer: FieldWriter,
    /** The fonts with its letters stand in for those that the file lacks. */
    private readonly script?: Script,
  ) {
    const { api } = engine;
    // PDFium finds the annotations behind a damaged page only if it has come to the pages in order.
    this.sizes = listOf(api.FPDF_GetPageCount(document), (index) => {
      const [width, height] = engine.numbers("float", (out) =>
        api.FPDF_GetPageSizeByIndexF(document, index, out),
      );
      return width > 0 && height > 0 ? { width, height } : undefined;
    });
    this.annotations = new Annotations(engine, document);
  }

  page(index: number): Page {
    if (this.#held?.index !== index) {
      this.#release();
      this.#held = { index, page: this.#open(index) };
    }
    return this.#held.page;
  }

  withCopy<Result>(index: number, use: (page: Page) => Result): Result {
    const page = this.#open(index);
    try {
      return this.fonts.use(this.script, () => use(page));
    } finally {
      page.close();
    }
  }

  links(index: number): PdfLink[] {
    // A flat page has lost its links.
    const page = this.#load(index);
    try {
      return readLinks(this.engine, this.document, page.handle, (bounds) => page.boxOf(bounds));
    } finally {
      page.close();
    }
  }

  hiddenObjects(index: number): number[] {
    const known = this.#hidden.get(index);
    if (known) return known;
    const page = this.#load(index);
    try {
      const hidden = findHiddenObjects(this.engine, page.handle);
      this.#hidden.set(index, hidden);
      return hidden;
    } finally {
      page.close();
    }
  }

  flatCopy(index: number): number {
    return this.fonts.use(this.script, () => {
      if (!this.#copy) {
        const annotated = this.sizes.map((_, page) => this.annotations.complete(page));
        this.#copy = annotated.includes(true) ? this.#copyAll() : this.document;
      }
      if (this.#copy !== this.document && !this.#copied.has(index)) this.#flatten(this.#copy, index, index);
      this.#copied.add(index);
      return this.#copy;
    });
  }

  close(): void {
    this.#closeFlatPages();
    this.annotations.close();
    if (this.#copy && this.#copy !== this.document) this.#closeDocument(this.#copy);
    this.engine.api.FPDF_CloseDocument(this.document);
  }

  #open(index: number): Page {
    return this.fonts.use(this.script, () =>
      this.#load(index, this.annotations.complete(index) ? this.#flatPages(index) : undefined),
    );
  }

  #load(index: number, flat?: FlatPages): Page {
    const { api } = this.engine;
    const size = this.sizes[index];
    const page = api.FPDF_LoadPage(flat?.document ?? this.document, flat?.positions.get(index) ?? index);
    if (!page || !size) throw new PdfError("damaged");
    for (const position of flat && hasLayers(this.engine, page) ? this.hiddenObjects(index) : [])
      api.FPDFPageObj_SetIsActive(api.FPDFPage_GetObject(page, position), false);
    return new Page(this.engine, page, size, this.fonts, this.script, (use) => this.withCopy(index, use));
  }

  #flatPages(index: number): FlatPages {
    if (this.#flat?.positions.has(index)) return this.#flat;
    const { api } = this.engine;
    // A document holds the fonts of the values that are written, which takes long. So pages with such share it.
    const count =
      this.annotations.valuesOf(index).length > 0 ? (this.#flat?.positions.size ?? 0) : mostFlatPages;
    if (count >= mostFlatPages) this.#closeFlatPages();
    this.#flat ??= { document: api.FPDF_CreateNewDocument(), positions: new Map() };
    const { document, positions } = this.#flat;
    const position = api.FPDF_GetPageCount(document);
    this.#import(document, String(index + 1), position);
    positions.set(index, position);
    this.#flatten(document, position, index);
    return this.#flat;
  }

  /** Copied pages have as their own what they inherit in the file, which flattening doesn't see. */
  #import(document: number, range: string, position: number) {
    if (!this.engine.api.FPDF_ImportPages(document, this.document, range, position))
      throw new PdfError("damaged");
  }

  /** Makes the annotations of a copied page a part of it. */
  #flatten(document: number, position: number, index: number) {
    const { api } = this.engine;
    const withPage = (use: (page: number) => void) => {
      const page = api.FPDF_LoadPage(document, position);
      if (!page) throw new PdfError("damaged");
      use(page);
      api.FPDF_ClosePage(page);
    };
    withPage((page) => api.FPDFPage_Flatten(page, 0));
    withPage((page) => this.annotations.write(index, document, page, this.writer));
  }

  /** Blank pages stand for the damaged ones. */
  #copyAll(): number {
    const { api } = this.engine;
    const copy = api.FPDF_CreateNewDocument();
    this.#import(copy, this.sizes.flatMap((size, page) => (size ? page + 1 : [])).join(), 0);
    for (const [page, size] of this.sizes.entries())
      if (!size) api.FPDF_ClosePage(api.FPDFPage_New(copy, page, standardSize.width, standardSize.height));
    return copy;
  }

  #release() {
    this.#held?.page.close();
    this.#held = undefined;
  }

  #closeFlatPages() {
    this.#release();
    if (this.#flat) this.#closeDocument(this.#flat.document);
    this.#flat = undefined;
  }

  #closeDocument(document: number) {
    this.writer.release(document);
    this.engine.api.FPDF_CloseDocument(document);
  }
}

/**
 * Maps points from the upper left corner of a page, as it is shown, to the file's user space, which ignores the page's rotation
 * and crop box.
 */
export function toUserSpace(engine: Engine, page: number, { width, height }: Size): Matrix {
  const userPointAt = (x: number, y: number) =>
    engine.numbers("double", (out) =>
      engine.api.FPDF_DeviceToPage(page, 0, 0, grid, grid, 0, x, y, out, out + 8),
    );
  const [[e, f], [rightX, rightY], [downX, downY]] = [
    userPointAt(0, 0),
    userPointAt(grid, 0),
    userPointAt(0, grid),
  ];
  return {
    a: (rightX - e) / width,
    b: (rightY - f) / width,
    c: (downX - e) / height,
    d: (downY - f) / height,
    e,
    f,
  };
}

/** A page that is open. Its operations come to an end before another page of the file is used. */
export class Page {
  #characters?: Characters;
  #givenTexts?: Map<number, GivenText>;
  #lines?: Line[];
  #boxMatrix?: Matrix;

  constructor(
    private readonly engine: Engine,
    readonly handle: number,
    /** As it is shown. */
    readonly size: Size,
    private readonly fonts: StandInFonts,
    private readonly script: Script | undefined,
    private readonly withCopy: <Result>(use: (page: Page) => Result) => Result,
  ) {}

  /** By object: what the file says that the page shows, where its letters don't tell it. */
  get givenTexts(): Map<number, GivenText> {
    this.#givenTexts ??= this.fonts.use(this.script, () =>
      preferDrawnText(this.engine, this.handle, (use) => this.withCopy(({ handle }) => use(handle))),
    );
    return this.#givenTexts;
  }

  get characters(): Characters {
    const { givenTexts } = this;
    this.#characters ??= this.fonts.use(
      this.script,
      () => new Characters(this.engine, this.handle, givenTexts),
    );
    return this.#characters;
  }

  /** Maps user space to points from the page's lower left corner. */
  get toPoints(): Matrix {
    return compose({ ...identity, d: -1, f: this.size.height }, this.#toBoxes);
  }

  /** Without `toPoints` only the text, in a fraction of the time. */
  read(toPoints?: Matrix, ranges?: TextRange[]): PackedText {
    return readText(this.characters, toPoints, ranges);
  }

  /** The words, unless most are in fonts that hold only the shapes of their letters. */
  get lines(): Line[] {
    this.#lines ??= this.characters.tellLetters ? linesOf(this.read(this.#toBoxes)) : [];
    return this.#lines;
  }

  boxOf(bounds: Bounds): Box {
    const { left, right, bottom: top, top: bottom } = mapBounds(this.#toBoxes, bounds);
    return { left, top, width: right - left, height: bottom - top };
  }

  get #toBoxes(): Matrix {
    this.#boxMatrix ??= invert(toUserSpace(this.engine, this.handle, this.size));
    return this.#boxMatrix;
  }

  /**
   * Four bytes (RGBA) for each pixel, on white, until the next drawing.
   * @param part of the page, from its upper left corner
   */
  draw(
    { width, height }: Size,
    part: Size & { left: number; top: number } = { left: 0, top: 0, ...this.size },
  ): Uint8ClampedArray<ArrayBuffer> {
    const { api } = this.engine;
    const rowLength = width * fourBytesPerPixel;
    const length = height * rowLength;
    const start = this.engine.allocatePixels(length);
    this.engine.memory.fill(255, start, start + length);
    const bitmap = api.FPDFBitmap_CreateEx(width, height, fourBytesPerPixel, start, rowLength);
    const [across, down] = [width / part.width, height / part.height];
    const [left = 0, top = 0, pageWidth = 0, pageHeight = 0] = [
      -part.left * across,
      -part.top * down,
      this.size.width * across,
      this.size.height * down,
    ].map(Math.round);
    this.fonts.use(this.script, () =>
      api.FPDF_RenderPageBitmap(bitmap, this.handle, left, top, pageWidth, pageHeight, 0, rgbaOrder),
    );
    api.FPDFBitmap_Destroy(bitmap);
    return new Uint8ClampedArray(this.engine.memory.buffer, start, length);
  }

  close(): void {
    this.#characters?.close();
    this.engine.api.FPDF_ClosePage(this.handle);
  }
}
