import { init, type WrappedPdfiumModule } from "@embedpdf/pdfium";
import { applyToPoint, invert, type Matrix } from "#base/matrix";
import type { Size, WorldBox } from "#viewer/services";
import { FallbackFonts, type FontScript, type FontUrls } from "./fallback-fonts.ts";
import { fontToWrite } from "./field-values.ts";
import { type GivenText, objectsIn, preferDrawnText } from "./given-text.ts";
import { Annotations } from "./pdf-fields.ts";
import { PageRest } from "./pdf-rest.ts";
import { loadUpright, PageCharacters } from "./pdf-text.ts";
import { printLooks, showsPrint } from "./print.ts";
import {
  damagedFile,
  type PackedText,
  type PageLink,
  protectedFile,
  type Renderer,
  type TextRange,
} from "./renderer.ts";
import { serveRenderer } from "./serve.ts";

const passwordError = 4;
const fourBytesPerPixel = 4;
const rgbaOrder = 0x10;
/** PDFium's device coordinates are whole numbers, so conversions use a fine grid. */
const grid = 100_000;
const longestAddress = 4096;
/** Of a picture. Some files have pages of many kilometers. */
const [maxPixels, longestSide] = [20_000_000, 16_000];
const textObject = 1;
const mostFlatPages = 20;
/** Letter, for a page that tells no size. */
const standardSize: Size = { width: 612, height: 792 };

export interface PdfAssets {
  wasmUrl: string;
  /** What is at that address, compiled. */
  module: WebAssembly.Module;
  fontUrls: FontUrls;
}

/** What is called for each object or character goes without the library's checks, which take ten times as long. */
type DirectFunctions = Record<
  "FPDFPageObj_GetType" | "FPDFTextObj_GetFont" | "FPDFFont_GetIsEmbedded" | "FPDFText_GetUnicode",
  (handle: number, position?: number) => number
>;

interface FlatPages {
  document: number;
  /** There, by page index. */
  positions: Map<number, number>;
}

interface HeldPage {
  index: number;
  page: number;
  characters?: number;
  text?: PageCharacters;
}

/** Documents, pages and links are handles of PDFium's C interface, where 0 stands for none. */
class PdfRenderer implements Renderer {
  readonly pages: Size[];
  #document: number;
  /** Where PDFium writes its results. */
  readonly #output: number;
  readonly #fast: DirectFunctions;
  /** Where pages are drawn. Fresh memory for each would take longer than most drawings. */
  #pixels = { start: 0, length: 0 };
  #annotations: Annotations;
  /** The flat pages that were used last, in a document of their own. */
  #flat?: FlatPages;
  readonly #fonts: FallbackFonts;
  readonly #load: () => number;
  /** By page index: the scripts that stay without a font. */
  readonly #missingScripts = new Map<number, string[]>();
  /** The page that was used last. */
  #held?: HeldPage;

  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    file: ArrayBuffer,
    fontUrls: FontUrls,
  ) {
    pdfium.PDFiumExt_Init();
    this.#fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
    this.#fonts = new FallbackFonts(pdfium, fontUrls);
    this.#output = this.#allocate(longestAddress);
    const bytes = this.#allocate(file.byteLength);
    this.#heap().set(new Uint8Array(file), bytes);
    this.#load = () => pdfium.FPDF_LoadMemDocument(bytes, file.byteLength, "");
    this.#document = this.#load();
    if (!this.#document)
      throw new Error(pdfium.FPDF_GetLastError() === passwordError ? protectedFile : damagedFile);
    const sizes = this.#readSizes();
    if (!sizes.some(Boolean)) throw new Error(damagedFile);
    this.pages = sizes.map((size) => size ?? standardSize);
    this.#annotations = new Annotations(pdfium, this.#document);
  }

  async render(index: number, scale: number): Promise<ImageBitmap> {
    return this.#withHeldPage(index, ({ page }, size) => {
      const { pixels, width, height } = this.#draw(page, size, scale);
      return createImageBitmap(new ImageData(pixels, width, height));
    });
  }

  showsMoreWords(index: number): boolean {
    return this.#withFlatPage(index, (page, size) => {
      const rest = new PageRest(this.pdfium, page, this.#output, this.#preferDrawnText(index, page));
      if (rest.hasLetters || !rest.hasDrawings) return rest.hasLetters;
      rest.hideOthers();
      return printLooks.some((look) => showsPrint(this.#draw(page, size, look.scale), look));
    });
  }

  /** The pixels are overwritten by the next drawing. */
  #draw(page: number, size: Size, scale: number) {
    const { pdfium } = this;
    const limit = Math.min(
      Math.sqrt(maxPixels / (size.width * size.height)),
      longestSide / Math.max(size.width, size.height),
    );
    const [width = 1, height = 1] = [size.width, size.height].map((side) =>
      Math.ceil(side * Math.min(scale, limit)),
    );
    const length = width * height * 4;
    if (this.#pixels.length < length) {
      pdfium.pdfium.wasmExports.free(this.#pixels.start);
      this.#pixels = { start: 0, length: 0 };
      this.#pixels = { start: this.#allocate(length), length };
    }
    const { start } = this.#pixels;
    this.#heap().fill(255, start, start + length);
    const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, fourBytesPerPixel, start, width * 4);
    pdfium.FPDF_RenderPageBitmap(bitmap, page, 0, 0, width, height, 0, rgbaOrder);
    pdfium.FPDFBitmap_Destroy(bitmap);
    const pixels = new Uint8ClampedArray(this.#heap().buffer as ArrayBuffer, start, length);
    return { pixels, width, height };
  }

  missingScripts(index: number): string[] {
    return this.#missingScripts.get(index) ?? [];
  }

  /** A page that has its fonts is ready at once. After a failure, the next call tries again. */
  async prepare(index: number): Promise<void> {
    if (this.#missingScripts.has(index)) return;
    const [needed, missing] = [new Set<FontScript>(), new Set<string>()];
    this.#withHeldPage(index, (held) => {
      const values = [...this.#annotations.textOf(index)].flatMap((letter) => fontToWrite(letter) ?? []);
      const own = this.#lacksFonts(held.page) ? this.#charactersOf(index).needs() : [];
      for (const { font, missing: script } of [...values, ...own]) {
        if (font) needed.add(font);
        if (script) missing.add(script);
      }
    });
    const isNew = await this.#fonts.load([...needed]);
    this.#missingScripts.set(index, [...missing]);
    if (!isNew) return;
    // PDFium keeps the fonts that it has found for a document.
    this.#release();
    this.#closeFlatPage();
    this.#annotations.close();
    this.pdfium.FPDF_CloseDocument(this.#document);
    this.#document = this.#load();
    // PDFium finds the annotations behind a damaged page only if it has come to the pages in order.
    this.#readSizes();
    this.#annotations = new Annotations(this.pdfium, this.#document);
  }

  /** The page stays open until another one is used, since it is looked through for fonts, drawn and read. */
  #withHeldPage<Result>(index: number, use: (held: HeldPage, size: Size) => Result): Result {
    const size = this.pages[index];
    if (this.#held?.index !== index) {
      this.#release();
      const flat = this.#annotations.complete(index)
        ? this.#flat?.positions.has(index)
          ? this.#flat
          : this.#addFlatPage(index)
        : undefined;
      const page = this.pdfium.FPDF_LoadPage(
        flat?.document ?? this.#document,
        flat?.positions.get(index) ?? index,
      );
      if (!page) throw new Error(damagedFile);
      this.#held = { index, page };
    }
    if (!size) throw new Error(damagedFile);
    return use(this.#held, size);
  }

  #charactersOf(index: number): PageCharacters {
    return this.#withHeldPage(index, (held) => {
      if (held.text) return held.text;
      const givenTexts = this.#preferDrawnText(index, held.page);
      const rotation = this.pdfium.FPDFPage_GetRotation(held.page);
      held.characters = loadUpright(this.pdfium, held.page);
      this.pdfium.FPDFPage_SetRotation(held.page, rotation);
      held.text = new PageCharacters(this.pdfium, held.characters, this.#output, givenTexts);
      return held.text;
    });
  }

  #release() {
    if (this.#held?.characters) this.pdfium.FPDFText_ClosePage(this.#held.characters);
    if (this.#held) this.pdfium.FPDF_ClosePage(this.#held.page);
    this.#held = undefined;
  }

  /** Undefined for damaged pages. */
  #readSizes(): (Size | undefined)[] {
    const count = this.pdfium.FPDF_GetPageCount(this.#document);
    return Array.from({ length: count }, (_, index) => {
      const [width, height] = this.#floats((out) =>
        this.pdfium.FPDF_GetPageSizeByIndexF(this.#document, index, out),
      );
      return width > 0 && height > 0 ? { width, height } : undefined;
    });
  }

  #lacksFonts(page: number): boolean {
    const fast = this.#fast;
    return objectsIn(this.pdfium, page).some(
      (object) =>
        fast.FPDFPageObj_GetType(object) === textObject &&
        !fast.FPDFFont_GetIsEmbedded(fast.FPDFTextObj_GetFont(object)),
    );
  }

  text(index: number, hasPlaces: boolean, ranges?: TextRange[]): PackedText {
    return this.#withHeldPage(index, ({ page }, size) =>
      this.#charactersOf(index).read(hasPlaces ? this.#userToWorld(page, size) : undefined, ranges),
    );
  }

  #preferDrawnText(index: number, page: number): Map<number, GivenText> {
    return preferDrawnText(this.pdfium, page, (use) => this.#withFlatPage(index, use), this.#output);
  }

  links(index: number): PageLink[] {
    const { pdfium } = this;
    return this.#withPage(index, (page, size) => {
      const toWorld = this.#userToWorld(page, size);
      return Array.from({ length: pdfium.FPDFPage_GetAnnotCount(page) }).flatMap((_, position) => {
        const annotation = pdfium.FPDFPage_GetAnnot(page, position);
        const link = pdfium.FPDFAnnot_GetLink(annotation);
        const target = link ? this.#linkTarget(link) : undefined;
        const [left, top, right, bottom] = this.#floats((out) => pdfium.FPDFAnnot_GetRect(annotation, out));
        pdfium.FPDFPage_CloseAnnot(annotation);
        const [one, other] = [
          applyToPoint(toWorld, { x: left, y: top }),
          applyToPoint(toWorld, { x: right, y: bottom }),
        ];
        const box: WorldBox = {
          llx: Math.min(one.x, other.x),
          lly: Math.min(one.y, other.y),
          urx: Math.max(one.x, other.x),
          ury: Math.max(one.y, other.y),
        };
        return target ? [{ ...target, box }] : [];
      });
    });
  }

  #linkTarget(link: number): Omit<PageLink, "box"> | undefined {
    const { pdfium } = this;
    const destination = pdfium.FPDFLink_GetDest(this.#document, link);
    if (destination)
      return { type: 2, uri: String(pdfium.FPDFDest_GetDestPageIndex(this.#document, destination)) };
    const action = pdfium.FPDFLink_GetAction(link);
    const length =
      action && pdfium.FPDFAction_GetURIPath(this.#document, action, this.#output, longestAddress);
    if (length <= 1 || length > longestAddress) return undefined;
    return {
      type: 1,
      uri: new TextDecoder().decode(this.#heap().subarray(this.#output, this.#output + length - 1)),
    };
  }

  /** The file's user space ignores the page's rotation and crop box; world units don't. */
  #userToWorld(page: number, { width, height }: Size): Matrix {
    const userPointAt = (x: number, y: number) => {
      this.pdfium.FPDF_DeviceToPage(page, 0, 0, grid, grid, 0, x, y, this.#output, this.#output + 8);
      const [userX = 0, userY = 0] = new Float64Array(this.#heap().buffer, this.#output, 2);
      return { x: userX, y: userY };
    };
    const [origin, right, top] = [userPointAt(0, grid), userPointAt(grid, grid), userPointAt(0, 0)];
    return invert({
      a: (right.x - origin.x) / width,
      b: (right.y - origin.y) / width,
      c: (top.x - origin.x) / height,
      d: (top.y - origin.y) / height,
      e: origin.x,
      f: origin.y,
    });
  }

  /** Uses a page whose form fields and comments are part of its content, so that all of it is drawn and read alike. */
  #withFlatPage<Result>(index: number, use: (page: number, size: Size) => Result): Result {
    if (!this.#annotations.complete(index)) return this.#withPage(index, use);
    const flat = this.#flat?.positions.has(index) ? this.#flat : this.#addFlatPage(index);
    return this.#withPage(index, use, flat);
  }

  #addFlatPage(index: number): FlatPages {
    const { pdfium } = this;
    // A document holds the fonts of the values that are written, which takes long. So pages with such share it.
    const count = this.#annotations.textOf(index) === "" ? mostFlatPages : (this.#flat?.positions.size ?? 0);
    if (count >= mostFlatPages) this.#closeFlatPage();
    this.#flat ??= { document: pdfium.FPDF_CreateNewDocument(), positions: new Map() };
    const { document, positions } = this.#flat;
    const position = pdfium.FPDF_GetPageCount(document);
    // A copied page has as its own what it inherits in the file, which flattening doesn't see.
    if (!pdfium.FPDF_ImportPages(document, this.#document, String(index + 1), position))
      throw new Error(damagedFile);
    positions.set(index, position);
    this.#withPage(index, (page) => pdfium.FPDFPage_Flatten(page, 0), this.#flat);
    this.#withPage(index, (page) => this.#annotations.write(index, document, page, this.#fonts), this.#flat);
    return this.#flat;
  }

  #closeFlatPage() {
    if (this.#flat) {
      this.#release();
      this.#fonts.release(this.#flat.document);
      this.pdfium.FPDF_CloseDocument(this.#flat.document);
    }
    this.#flat = undefined;
  }

  #withPage<Result>(index: number, use: (page: number, size: Size) => Result, flat?: FlatPages): Result {
    const page = this.pdfium.FPDF_LoadPage(
      flat?.document ?? this.#document,
      flat?.positions.get(index) ?? index,
    );
    const size = this.pages[index];
    if (!page || !size) throw new Error(damagedFile);
    const rotation = this.pdfium.FPDFPage_GetRotation(page);
    try {
      return use(page, size);
    } finally {
      this.pdfium.FPDFPage_SetRotation(page, rotation);
      this.pdfium.FPDF_ClosePage(page);
    }
  }

  #floats(write: (output: number) => unknown): [number, number, number, number] {
    this.#heap().fill(0, this.#output, this.#output + 16);
    write(this.#output);
    const [a = 0, b = 0, c = 0, d = 0] = new Float32Array(this.#heap().buffer, this.#output, 4);
    return [a, b, c, d];
  }

  #allocate(length: number): number {
    const pointer = this.pdfium.pdfium.wasmExports.malloc(length);
    if (!pointer) throw new Error("clientSideRenderingTooLarge");
    return pointer;
  }

  /** The view is replaced whenever the memory grows. */
  #heap(): Uint8Array {
    return (this.pdfium.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8;
  }
}

serveRenderer<PdfAssets>(async (file, { wasmUrl, module, fontUrls }) => {
  const instantiateWasm: EmscriptenModule["instantiateWasm"] = (imports, receive) => {
    const instance = new WebAssembly.Instance(module, imports);
    receive(instance);
    return instance.exports;
  };
  // Without `locateFile` the library resolves an address against the worker's own, which as a blob is no base.
  const renderer = new PdfRenderer(
    await init({ instantiateWasm, locateFile: () => wasmUrl }),
    file,
    fontUrls,
  );
  // Most documents open at their first page. This worker looks for its fonts while the viewer prepares to show it.
  setTimeout(() => renderer.prepare(0).catch(() => undefined));
  return renderer;
});
