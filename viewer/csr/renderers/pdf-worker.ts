import { init, type WrappedPdfiumModule } from "@embedpdf/pdfium";
import { applyToPoint, invert, type Matrix } from "#base/matrix";
import type { Size, WorldBox } from "#viewer/services";
import { FallbackFonts, type FontScript, type FontUrls, fontNeededFor } from "./fallback-fonts.ts";
import { damagedFile, type PackedText, type PageLink, protectedFile, type Renderer } from "./renderer.ts";
import { serveRenderer } from "./serve.ts";

const passwordError = 4;
const fourBytesPerPixel = 4;
/** Draws annotations, and orders the bytes as RGBA. */
const renderFlags = 0x01 | 0x10;
/** PDFium's device coordinates are whole numbers, so conversions use a fine grid. */
const grid = 100_000;
const longestAddress = 4096;
/** Of a picture. Some files have pages of many kilometers. */
const [maxPixels, longestSide] = [20_000_000, 16_000];
const annotationTypes = { popup: 16, formField: 20 };
/** Letter, for a page that tells no size. */
const standardSize: Size = { width: 612, height: 792 };

export interface PdfAssets {
  wasmUrl: string;
  /** What is at that address, compiled. */
  module: WebAssembly.Module;
  fontUrls: FontUrls;
}

/** What is called for each character goes without the library's checks, which take ten times as long. */
type CharacterFunctions = Record<
  "FPDFText_GetUnicode" | "FPDFText_IsHyphen" | "FPDFText_GetCharAngle" | "FPDFText_GetLooseCharBox",
  (characters: number, position: number, output?: number) => number
>;

/** Documents, pages and links are handles of PDFium's C interface, where 0 stands for none. */
class PdfRenderer implements Renderer {
  readonly pages: Size[];
  #document: number;
  /** Where PDFium writes its results. */
  readonly #output: number;
  readonly #fast: CharacterFunctions;
  /** Where pages are drawn. Fresh memory for each would take longer than most drawings. */
  #pixels = { start: 0, length: 0 };
  /** Needed to draw form fields. */
  #form?: number;
  readonly #completed = new Set<number>();
  readonly #fonts: FallbackFonts;
  /** Of the fonts that there were when the document was last opened. */
  #fontCount = 0;
  readonly #load: () => number;
  /** By page index: the scripts that stay without a font, once the others have theirs. */
  readonly #missingScripts = new Map<number, Promise<string[]>>();

  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    file: ArrayBuffer,
    fontUrls: FontUrls,
  ) {
    pdfium.PDFiumExt_Init();
    this.#fast = pdfium.pdfium.wasmExports as unknown as CharacterFunctions;
    this.#fonts = new FallbackFonts(pdfium, fontUrls);
    this.#output = this.#allocate(longestAddress);
    const bytes = this.#allocate(file.byteLength);
    this.#heap().set(new Uint8Array(file), bytes);
    this.#load = () => pdfium.FPDF_LoadMemDocument(bytes, file.byteLength, "");
    this.#document = this.#load();
    if (!this.#document)
      throw new Error(pdfium.FPDF_GetLastError() === passwordError ? protectedFile : damagedFile);
    const sizes = Array.from({ length: pdfium.FPDF_GetPageCount(this.#document) }, (_, index) => {
      const [width, height] = this.#floats((out) =>
        pdfium.FPDF_GetPageSizeByIndexF(this.#document, index, out),
      );
      return width > 0 && height > 0 ? { width, height } : undefined;
    });
    if (!sizes.some(Boolean)) throw new Error(damagedFile);
    this.pages = sizes.map((size) => size ?? standardSize);
  }

  async render(index: number, scale: number): Promise<ImageBitmap> {
    const { pdfium } = this;
    await this.missingScripts(index);
    const hasAnnotations = this.#complete(index);
    return this.#withPage(index, (page, size) => {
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
      const end = start + length;
      this.#heap().fill(255, start, end);
      const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, fourBytesPerPixel, start, width * 4);
      const area = [0, 0, width, height, 0, renderFlags] as const;
      pdfium.FPDF_RenderPageBitmap(bitmap, page, ...area);
      if (hasAnnotations) {
        this.#form ??= pdfium.PDFiumExt_InitFormFillEnvironment(
          this.#document,
          pdfium.PDFiumExt_OpenFormFillInfo(),
        );
        pdfium.FPDF_FFLDraw(this.#form, bitmap, page, ...area);
      }
      pdfium.FPDFBitmap_Destroy(bitmap);
      const pixels = new Uint8ClampedArray(this.#heap().buffer as ArrayBuffer, start, length);
      return createImageBitmap(new ImageData(pixels, width, height));
    });
  }

  missingScripts(index: number): Promise<string[]> {
    const missing = this.#missingScripts.get(index) ?? this.#provideFonts(index);
    this.#missingScripts.set(index, missing);
    return missing;
  }

  /** Loads the fonts that the page needs and the file lacks. Resolves to the scripts for which there are none. */
  async #provideFonts(index: number): Promise<string[]> {
    const { pdfium } = this;
    const needed = new Map<string, [script: FontScript, isBold: boolean]>();
    const missing = new Set<string>();
    this.#withPage(index, (page) => {
      const characters = pdfium.FPDFText_LoadPage(page);
      const count = pdfium.FPDFText_CountChars(characters);
      for (let position = 0; position < count; position++) {
        if (this.#fast.FPDFText_GetUnicode(characters, position) < 128) continue;
        const need = fontNeededFor(this.#characterAt(characters, position));
        const object = need && pdfium.FPDFText_GetTextObject(characters, position);
        const font = object ? pdfium.FPDFTextObj_GetFont(object) : 0;
        if (!need || !font || pdfium.FPDFFont_GetIsEmbedded(font)) continue;
        const isBold = pdfium.FPDFFont_GetWeight(font) > 500;
        if (need.font) needed.set(`${need.font} ${isBold}`, [need.font, isBold]);
        if (need.missing) missing.add(need.missing);
      }
      pdfium.FPDFText_ClosePage(characters);
    });
    await Promise.all([...needed.values()].map((font) => this.#fonts.load(...font)));
    if (this.#fonts.count === this.#fontCount) return [...missing];
    // PDFium keeps the fonts that it has found for a document.
    this.#fontCount = this.#fonts.count;
    if (this.#form) pdfium.PDFiumExt_ExitFormFillEnvironment(this.#form);
    pdfium.FPDF_CloseDocument(this.#document);
    this.#document = this.#load();
    this.#form = undefined;
    this.#completed.clear();
    return [...missing];
  }

  #characterAt(characters: number, position: number): string {
    const code = this.#fast.FPDFText_GetUnicode(characters, position);
    return String.fromCodePoint(code >= 0 && code <= 0x10ffff ? code : 0xfffd);
  }

  /** What a character is in the text: nothing for a control character, and a new line after a hyphen that ends one. */
  #unitsAt(characters: number, position: number): string {
    const code = this.#fast.FPDFText_GetUnicode(characters, position);
    // Nearly all, and quickly done.
    if (code >= 32 && code < 127) return String.fromCharCode(code);
    if (this.#fast.FPDFText_IsHyphen(characters, position) === 1) return "-\n";
    return this.#characterAt(characters, position).replace(/[^\P{Cc}\n]/u, "");
  }

  text(index: number, hasPlaces: boolean): PackedText {
    const { pdfium } = this;
    return this.#withFlatPage(index, (page, size) => {
      const toWorld = hasPlaces && this.#userToWorld(page, size);
      // PDFium finds the lines of a page as it is shown, and fails on those that its rotation turns sideways.
      pdfium.FPDFPage_SetRotation(page, 0);
      const characters = pdfium.FPDFText_LoadPage(page);
      const count = pdfium.FPDFText_CountChars(characters);
      let text = "";
      const positions: number[] = [];
      for (let position = 0; position < count; position++) {
        const units = this.#unitsAt(characters, position);
        text += units;
        for (let unit = 0; toWorld && unit < units.length; unit++) positions.push(position);
      }
      const corners = toWorld ? this.#cornersOf(characters, text, positions, toWorld) : new Float32Array();
      pdfium.FPDFText_ClosePage(characters);
      return { text, corners };
    });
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

  /** @param positions of the UTF-16 units of `text` among the page's characters */
  #cornersOf(
    characters: number,
    text: string,
    positions: number[],
    { a, b, c, d, e, f }: Matrix,
  ): Float32Array {
    const corners = new Float32Array(positions.length * 8).fill(Number.NaN);
    const box = new Float32Array(this.#heap().buffer, this.#output, 4);
    for (let unit = 0; unit < positions.length; unit++) {
      if (/\s/.test(text.charAt(unit))) continue;
      const position = positions[unit] as number;
      box.fill(0);
      this.#fast.FPDFText_GetLooseCharBox(characters, position, this.#output);
      const [left = 0, top = 0, right = 0, bottom = 0] = box;
      const clockwiseTurns = Math.round(
        this.#fast.FPDFText_GetCharAngle(characters, position) / (Math.PI / 2),
      );
      for (let corner = 0; corner < 4; corner++) {
        const turn = (corner + 8 - clockwiseTurns) % 4;
        const x = turn === 1 || turn === 2 ? right : left;
        const y = turn < 2 ? bottom : top;
        corners[unit * 8 + corner * 2] = a * x + c * y + e;
        corners[unit * 8 + corner * 2 + 1] = b * x + d * y + f;
      }
    }
    return corners;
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

  /** Draws the annotations that only describe their looks. Returns whether the page has any annotations. */
  #complete(index: number): boolean {
    const { pdfium } = this;
    const count = pdfium.EPDFPage_GetAnnotCountRaw(this.#document, index);
    for (let position = 0; position < count && !this.#completed.has(index); position++) {
      const annotation = pdfium.EPDFPage_GetAnnotRaw(this.#document, index, position);
      const type = pdfium.FPDFAnnot_GetSubtype(annotation);
      if (type !== annotationTypes.popup && !pdfium.EPDFAnnot_HasAppearanceStream(annotation, 0)) {
        if (type === annotationTypes.formField) pdfium.EPDFAnnot_GenerateFormFieldAP(annotation);
        else pdfium.EPDFAnnot_GenerateAppearance(annotation);
      }
      pdfium.FPDFPage_CloseAnnot(annotation);
    }
    this.#completed.add(index);
    return count > 0;
  }

  /** Uses a page whose form fields and comments are part of its content, so that their text is found. */
  #withFlatPage<Result>(index: number, use: (page: number, size: Size) => Result): Result {
    const { pdfium } = this;
    if (!this.#complete(index)) return this.#withPage(index, use);
    // A copied page has as its own what it inherits in the file, which flattening doesn't see.
    const copy = pdfium.FPDF_CreateNewDocument();
    try {
      pdfium.FPDF_ImportPages(copy, this.#document, String(index + 1), 0);
      this.#withPage(index, (page) => pdfium.FPDFPage_Flatten(page, 0), copy);
      return this.#withPage(index, use, copy);
    } finally {
      pdfium.FPDF_CloseDocument(copy);
    }
  }

  /** @param copy holds this page only */
  #withPage<Result>(index: number, use: (page: number, size: Size) => Result, copy?: number): Result {
    const page = this.pdfium.FPDF_LoadPage(copy ?? this.#document, copy === undefined ? index : 0);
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
  setTimeout(() => renderer.missingScripts(0).catch(() => undefined));
  return renderer;
});
