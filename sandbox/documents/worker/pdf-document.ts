import { DocumentError, type Size } from "../model.ts";
import type { OpenDocument, Page } from "./page.ts";
import { readPdfText } from "./pdf-text.ts";
import { allocate, free, heap, malloc, pdfium, readNumbers, withPage } from "./pdfium.ts";

const PASSWORD_ERROR = 4;
const BGRA = 4;
/** Draw annotations, and order the bytes as RGBA. */
const RENDER_FLAGS = 0x01 | 0x10;

/** Reads only the page sizes; a page's content is parsed when it is used. */
export function openPdf(bytes: Uint8Array): OpenDocument {
  const pointer = allocate(bytes);
  const document = pdfium.FPDF_LoadMemDocument(pointer, bytes.length, "");
  const isLocked = !document && pdfium.FPDF_GetLastError() === PASSWORD_ERROR;
  const length = document && pdfium.FPDF_GetPageCount(document);
  const close = () => {
    if (document) pdfium.FPDF_CloseDocument(document);
    free(pointer);
  };
  try {
    if (!length)
      throw new DocumentError(isLocked ? "The PDF is protected by a password" : "The PDF is damaged");
    return { format: "pdf", pages: Array.from({ length }, (_, index) => pdfPage(document, index)), close };
  } catch (error) {
    close();
    throw error;
  }
}

function pdfPage(document: number, index: number): Page {
  const [width, height] = readNumbers("float", (out) =>
    pdfium.FPDF_GetPageSizeByIndexF(document, index, out),
  );
  if (!(width > 0 && height > 0)) throw new DocumentError(`Page ${index + 1} is damaged`);
  let isFlat = false;
  const use = <T>(work: (page: number) => T): T => {
    if (!isFlat) withPage(document, index, flatten);
    isFlat = true;
    return withPage(document, index, work);
  };
  return {
    width,
    height,
    pixels: async (size) => use((page) => rasterize(page, size)),
    ownText: () => use(readPdfText),
    pdf: () => use(() => document),
  };
}

/** Makes form fields and annotations part of the content, so that their text is found and copied. */
function flatten(page: number): void {
  if (!pdfium.FPDFPage_GetAnnotCount(page)) return;
  // Flattening doesn't see boxes that the page inherits.
  const [left, top, right, bottom] = readNumbers("float", (out) => pdfium.FPDF_GetPageBoundingBox(page, out));
  pdfium.FPDFPage_SetMediaBox(page, left, bottom, right, top);
  pdfium.FPDFPage_SetCropBox(page, left, bottom, right, top);
  pdfium.FPDFPage_Flatten(page, 0);
}

function rasterize(page: number, { width, height }: Size): Uint8Array {
  const length = width * height * 4;
  const pixels = malloc(length);
  if (!pixels) throw new DocumentError("The page is too large");
  heap().fill(255, pixels, pixels + length);
  const bitmap = pdfium.FPDFBitmap_CreateEx(width, height, BGRA, pixels, width * 4);
  pdfium.FPDF_RenderPageBitmap(bitmap, page, 0, 0, width, height, 0, RENDER_FLAGS);
  const copy = heap().slice(pixels, pixels + length);
  pdfium.FPDFBitmap_Destroy(bitmap);
  free(pixels);
  return copy;
}
