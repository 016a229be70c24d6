import { A4, DocumentError, type Link, type Size } from "../model.ts";
import type { Script } from "./fonts.ts";
import type { OpenDocument, Page } from "./page.ts";
import { readLinks } from "./pdf-links.ts";
import { findForeignScript, readPdfText } from "./pdf-text.ts";
import { allocate, fallbackFonts, free, heap, malloc, pdfium, readNumbers, withPage } from "./pdfium.ts";

const PASSWORD_ERROR = 4;
const BGRA = 4;
/** Draw annotations, and order the bytes as RGBA. */
const RENDER_FLAGS = 0x01 | 0x10;

const POPUP = 16;
const FORM_FIELD = 20;

/** Reads only the page sizes; a page's content is parsed when it is used. */
export function openPdf(bytes: Uint8Array): OpenDocument {
  const pointer = allocate(bytes);
  const load = () => pdfium.FPDF_LoadMemDocument(pointer, bytes.length, "");
  const document = load();
  const isLocked = !document && pdfium.FPDF_GetLastError() === PASSWORD_ERROR;
  const length = document && pdfium.FPDF_GetPageCount(document);
  const sizes = Array.from({ length }, (_, index) => sizeOfPage(document, index));
  const file = new PdfFile(document, sizes, load);
  const close = () => {
    if (document) file.close();
    free(pointer);
  };
  if (sizes.some(Boolean)) {
    return { format: "pdf", pages: sizes.map((size, index) => pdfPage(file, index, size)), close };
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
function pdfPage(file: PdfFile, index: number, size?: Size): Page {
  const refuse = (): never => {
    throw new DocumentError(`Page ${index + 1} is damaged`);
  };
  return size
    ? {
        ...size,
        pixels: async (wanted) => file.rasterize(index, wanted),
        ownText: () => file.withFlatPage(index, readPdfText),
        links: () => file.links(index),
        pdf: () => file.flatCopy(index),
      }
    : {
        ...A4,
        pixels: refuse,
        ownText: () => ({ lines: [], isScan: false, hasPictures: false, hidden: [] }),
        pdf: refuse,
      };
}

class PdfFile {
  /** Needed to draw form fields. */
  #form?: { info: number; environment: number };
  /** The document to copy pages from: the file's own if no page has annotations. */
  #copy?: number;
  readonly #flatPages = new Set<number>();
  readonly #completed = new Set<number>();
  /** The script that needs a font which the file lacks. */
  #foreignScript?: Script;
  /** The file as it was first opened, once it is open again. */
  #earlier?: number;

  constructor(
    private document: number,
    /** Undefined for damaged pages. */
    private readonly sizes: (Size | undefined)[],
    private readonly load: () => number,
  ) {}

  close(): void {
    this.#closeForm();
    for (const document of new Set([this.document, this.#earlier, this.#copy]))
      if (document) pdfium.FPDF_CloseDocument(document);
  }

  rasterize(index: number, { width, height }: Size): Uint8Array {
    this.#provideFonts(index);
    const hasAnnotations = this.#complete(index);
    return withPage(this.document, index, (page) => {
      const length = width * height * 4;
      const pixels = malloc(length);
      if (!pixels) throw new DocumentError("The page is too large");
      heap().fill(255, pixels, pixels + length);
      const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, BGRA, pixels, width * 4);
      const area = [0, 0, width, height, 0, RENDER_FLAGS] as const;
      pdfium.FPDF_RenderPageBitmap(bitmap, page, ...area);
      if (hasAnnotations) pdfium.FPDF_FFLDraw(this.#formEnvironment(), bitmap, page, ...area);
      pdfium.FPDFBitmap_Destroy(bitmap);
      const copy = heap().slice(pixels, pixels + length);
      free(pixels);
      return copy;
    });
  }

  /** Blank pages stand for the damaged ones. */
  #copyAll(): number {
    const readable = this.sizes.flatMap((size, page) => (size ? page + 1 : []));
    const copy = copyPages(this.document, readable.join());
    for (const [page, size] of this.sizes.entries())
      if (!size) pdfium.FPDF_ClosePage(pdfium.FPDFPage_New(copy, page, A4.width, A4.height));
    return copy;
  }

  links(index: number): Link[] {
    return withPage(this.document, index, (page) => readLinks(this.document, page));
  }

  /** Uses a page whose form fields and comments are part of its content, so that their text is found. */
  withFlatPage<T>(index: number, use: (page: number) => T): T {
    if (!this.#complete(index)) return withPage(this.document, index, use);
    const copy = copyPages(this.document, String(index + 1));
    try {
      withPage(copy, 0, flatten);
      return withPage(copy, 0, use);
    } finally {
      pdfium.FPDF_CloseDocument(copy);
    }
  }

  /** A document in which the page is flat. Its pages share their fonts and images as those of the file do. */
  flatCopy(index: number): number {
    if (!this.#copy) {
      const annotated = this.sizes.map((_, page) => this.#complete(page));
      this.#copy = annotated.includes(true) ? this.#copyAll() : this.document;
    }
    if (this.#copy !== this.document && !this.#flatPages.has(index)) withPage(this.#copy, index, flatten);
    this.#flatPages.add(index);
    return this.#copy;
  }

  /** PDFium keeps the fonts that it has found for a document, so one that needs others is opened again. */
  #provideFonts(index: number): void {
    if (!this.#foreignScript) {
      fallbackFonts.script = undefined;
      this.#foreignScript = withPage(this.document, index, findForeignScript);
      if (this.#foreignScript) {
        this.#closeForm();
        this.#earlier = this.document;
        this.document = this.load();
        this.#completed.clear();
      }
    }
    fallbackFonts.script = this.#foreignScript;
  }

  /** Draws the annotations that only describe their looks. Returns whether the page has any annotations. */
  #complete(index: number): boolean {
    const count = pdfium.EPDFPage_GetAnnotCountRaw(this.document, index);
    for (let position = 0; position < count && !this.#completed.has(index); position++) {
      const annotation = pdfium.EPDFPage_GetAnnotRaw(this.document, index, position);
      const type = pdfium.FPDFAnnot_GetSubtype(annotation);
      if (type !== POPUP && !pdfium.EPDFAnnot_HasAppearanceStream(annotation, 0)) {
        if (type === FORM_FIELD) pdfium.EPDFAnnot_GenerateFormFieldAP(annotation);
        else pdfium.EPDFAnnot_GenerateAppearance(annotation);
      }
      pdfium.FPDFPage_CloseAnnot(annotation);
    }
    this.#completed.add(index);
    return count > 0;
  }

  #closeForm(): void {
    if (!this.#form) return;
    pdfium.PDFiumExt_ExitFormFillEnvironment(this.#form.environment);
    pdfium.PDFiumExt_CloseFormFillInfo(this.#form.info);
    this.#form = undefined;
  }

  #formEnvironment(): number {
    if (!this.#form) {
      const info = pdfium.PDFiumExt_OpenFormFillInfo();
      this.#form = { info, environment: pdfium.PDFiumExt_InitFormFillEnvironment(this.document, info) };
    }
    return this.#form.environment;
  }
}

/** Copied pages have as their own what they inherit in the file, which flattening doesn't see. */
function copyPages(source: number, range: string): number {
  const copy = pdfium.FPDF_CreateNewDocument();
  if (pdfium.FPDF_ImportPages(copy, source, range, 0)) return copy;
  pdfium.FPDF_CloseDocument(copy);
  throw new DocumentError("The pages could not be copied");
}

function flatten(page: number): void {
  pdfium.FPDFPage_Flatten(page, 0);
}
