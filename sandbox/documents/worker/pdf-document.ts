import { A4, type Box, DocumentError, type Link, type Size } from "../model.ts";
import type { Script } from "./fonts.ts";
import type { OpenDocument, OwnText, Page } from "./page.ts";
import { Form } from "./pdf-form.ts";
import { readLinks } from "./pdf-links.ts";
import { hideReadText } from "./pdf-rest.ts";
import { findForeignScript, readPdfText } from "./pdf-text.ts";
import {
  allocate,
  fallbackFonts,
  free,
  heap,
  malloc,
  pdfium,
  readNumbers,
  sizeOf,
  withPage,
} from "./pdfium.ts";

const PASSWORD_ERROR = 4;
const BGRA = 4;
const RGBA_ORDER = 0x10;

const noText: OwnText = { lines: [], isScan: false, hidden: [] };

const POPUP = 16;
const FORM_FIELD = 20;

/**
 * Reads only the page sizes; a page's content is parsed when it is used.
 * @param hasFonts says that the file has a font for each letter that PDFium lacks
 */
export function openPdf(bytes: Uint8Array, hasFonts = false): OpenDocument {
  const pointer = allocate(bytes);
  const load = () => pdfium.FPDF_LoadMemDocument(pointer, bytes.length, "");
  const document = load();
  const isLocked = !document && pdfium.FPDF_GetLastError() === PASSWORD_ERROR;
  const length = document && pdfium.FPDF_GetPageCount(document);
  const sizes = Array.from({ length }, (_, index) => sizeOfPage(document, index));
  const file = new PdfFile(document, sizes);
  /** PDFium keeps the fonts that it has found for a document, so pages that need others have a document of their own. */
  const files = new Map([[undefined as Script | undefined, file]]);
  const scripts = new Map<number, Script | undefined>();
  const fileOf = (index: number): PdfFile => {
    if (hasFonts) return file;
    if (!scripts.has(index)) scripts.set(index, file.foreignScript(index));
    const script = scripts.get(index);
    const found = files.get(script) ?? new PdfFile(load(), sizes, script);
    files.set(script, found);
    return found;
  };
  const close = () => {
    if (document) for (const one of files.values()) one.close();
    free(pointer);
  };
  if (sizes.some(Boolean)) {
    return { format: "pdf", pages: sizes.map((size, index) => pdfPage(fileOf, index, size)), close };
  }
  close();
  throw new DocumentError(isLocked ? "The PDF is protected by a password" : "The PDF is damaged");
}

/** Undefined for a damaged page. */
function sizeOfPage(document: number, index: number): Size | undefined {
  const [width, height] = readNumbers("float", (out) =>
    pdfium.FPDF_GetPageSizeByIndexF(document, index, out),
  );
  return width > 0 && height > 0 ? { width, height } : undefined;
}

/** A damaged page has a place and no text, so that the others can be shown and searched. */
function pdfPage(fileOf: (index: number) => PdfFile, index: number, size?: Size): Page {
  const refuse = (): never => {
    throw new DocumentError(`Page ${index + 1} is damaged`);
  };
  return size
    ? {
        ...size,
        pixels: async (wanted) => fileOf(index).rasterize(index, wanted),
        ownText: () => fileOf(index).ownText(index),
        rest: (part) => fileOf(index).rest(index, part ?? { left: 0, top: 0, ...size }),
        links: () => fileOf(index).links(index),
        pdf: () => fileOf(index).flatCopy(index),
      }
    : {
        ...A4,
        pixels: refuse,
        ownText: () => noText,
        pdf: refuse,
      };
}

/**
 * Everything that is drawn, read or copied comes from flat pages, whose form fields and comments are part of their
 * content, and in the same fonts.
 */
class PdfFile {
  #form?: Form;
  readonly #completed = new Map<number, boolean>();
  /** The flat page that was used last, in a document of its own. */
  #flat?: { index: number; document: number };
  /** The document to copy pages from: the file's own if no page has annotations that show. */
  #copy?: number;
  readonly #flatPages = new Set<number>();

  constructor(
    private readonly document: number,
    /** Undefined for damaged pages. */
    private readonly sizes: (Size | undefined)[],
    /** The fonts with its letters stand in for those that the file lacks. */
    private readonly script?: Script,
  ) {}

  close(): void {
    this.#closeDocument();
    if (this.#copy && this.#copy !== this.document) pdfium.FPDF_CloseDocument(this.#copy);
  }

  rasterize(index: number, wanted: Size): Uint8Array {
    return this.#withFlatPage(index, (page) => draw(page, wanted));
  }

  ownText(index: number): OwnText {
    return this.#withFlatPage(index, (page) => readPdfText(page, (use) => this.#withFlatPage(index, use)));
  }

  rest(index: number, part: Box): Page | undefined {
    const hideText = (page: number) => hideReadText(page, (use) => this.#withFlatPage(index, use));
    const pixels = async (wanted: Size) =>
      this.#withFlatPage(index, (page) => {
        hideText(page);
        return draw(page, wanted, part);
      });
    return this.#withFlatPage(index, hideText)
      ? { width: part.width, height: part.height, origin: part, pixels, ownText: () => noText }
      : undefined;
  }

  links(index: number): Link[] {
    return withPage(this.document, index, (page) => readLinks(this.document, page));
  }

  #withFlatPage<T>(index: number, use: (page: number) => T): T {
    return this.#withFonts(() => this.#openFlatPage(index, use));
  }

  /** A document in which the page is flat. Its pages share their fonts and images as those of the file do. */
  flatCopy(index: number): number {
    return this.#withFonts(() => {
      if (!this.#copy) {
        const annotated = this.sizes.map((_, page) => this.#complete(page));
        this.#copy = annotated.includes(true) ? this.#copyAll() : this.document;
      }
      if (this.#copy !== this.document && !this.#flatPages.has(index))
        this.#flatten(this.#copy, index, index);
      this.#flatPages.add(index);
      return this.#copy;
    });
  }

  #withFonts<T>(use: () => T): T {
    return fallbackFonts.use(this.script, use);
  }

  /** What a page needs that neither the file nor PDFium has. */
  foreignScript(index: number): Script | undefined {
    return this.#openFlatPage(index, findForeignScript);
  }

  #openFlatPage<T>(index: number, use: (page: number) => T): T {
    if (!this.#complete(index)) return withPage(this.document, index, use);
    if (this.#flat?.index !== index) {
      this.#closeFlatPage();
      const document = copyPages(this.document, String(index + 1));
      this.#flat = { index, document };
      this.#flatten(document, 0, index);
    }
    return withPage(this.#flat.document, 0, use);
  }

  /** Makes the annotations of a copied page a part of it. */
  #flatten(copy: number, position: number, index: number): void {
    withPage(copy, position, (page) => pdfium.FPDFPage_Flatten(page, 0));
    withPage(copy, position, (page) => this.#form?.write(index, copy, page));
  }

  /** Draws the annotations that only describe their appearance. Returns whether the page has any that show. */
  #complete(index: number): boolean {
    const known = this.#completed.get(index);
    if (known !== undefined) return known;
    const count = pdfium.EPDFPage_GetAnnotCountRaw(this.document, index);
    const annotations = Array.from({ length: count }, (_, position) =>
      pdfium.EPDFPage_GetAnnotRaw(this.document, index, position),
    );
    const typeOf = (annotation: number) => pdfium.FPDFAnnot_GetSubtype(annotation);
    const hasAppearance = (annotation: number) => pdfium.EPDFAnnot_HasAppearanceStream(annotation, 0);
    const fields = annotations.filter((annotation) => typeOf(annotation) === FORM_FIELD);
    if (fields.length) this.#form ??= new Form(this.document);
    const hasValues = fields.length > 0 && this.#form?.complete(index, fields);
    for (const annotation of annotations)
      if (![POPUP, FORM_FIELD].includes(typeOf(annotation)) && !hasAppearance(annotation))
        pdfium.EPDFAnnot_GenerateAppearance(annotation);
    const shows = hasValues || annotations.some(hasAppearance);
    for (const annotation of annotations) pdfium.FPDFPage_CloseAnnot(annotation);
    this.#completed.set(index, shows);
    return shows;
  }

  /** Blank pages stand for the damaged ones. */
  #copyAll(): number {
    const readable = this.sizes.flatMap((size, page) => (size ? page + 1 : []));
    const copy = copyPages(this.document, readable.join());
    for (const [page, size] of this.sizes.entries())
      if (!size) pdfium.FPDF_ClosePage(pdfium.FPDFPage_New(copy, page, A4.width, A4.height));
    return copy;
  }

  #closeFlatPage(): void {
    if (this.#flat) pdfium.FPDF_CloseDocument(this.#flat.document);
    this.#flat = undefined;
  }

  #closeDocument(): void {
    this.#closeFlatPage();
    this.#form?.close();
    this.#form = undefined;
    this.#completed.clear();
    pdfium.FPDF_CloseDocument(this.document);
  }
}

function draw(page: number, { width, height }: Size, part: Box = { left: 0, top: 0, ...sizeOf(page) }) {
  const length = width * height * 4;
  const pixels = malloc(length);
  if (!pixels) throw new DocumentError("The page is too large");
  heap().fill(255, pixels, pixels + length);
  const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, BGRA, pixels, width * 4);
  const [across, down] = [width / part.width, height / part.height];
  const whole = sizeOf(page);
  const place = [-part.left * across, -part.top * down, whole.width * across, whole.height * down] as const;
  const [left, top, pageWidth, pageHeight] = place.map(Math.round) as [number, number, number, number];
  pdfium.FPDF_RenderPageBitmap(bitmap, page, left, top, pageWidth, pageHeight, 0, RGBA_ORDER);
  pdfium.FPDFBitmap_Destroy(bitmap);
  const copy = heap().slice(pixels, pixels + length);
  free(pixels);
  return copy;
}

/** Copied pages have as their own what they inherit in the file, which flattening doesn't see. */
function copyPages(source: number, range: string): number {
  const copy = pdfium.FPDF_CreateNewDocument();
  if (pdfium.FPDF_ImportPages(copy, source, range, 0)) return copy;
  pdfium.FPDF_CloseDocument(copy);
  throw new DocumentError("The pages could not be copied");
}
