import { init } from "@embedpdf/pdfium";
import { DocumentError, type Size } from "../model.ts";
import { HIGHEST, LOWEST, provideFonts } from "./fonts.ts";
import { readWasm } from "./page.ts";

/** PDFium's C interface. Documents, pages and objects are handles, and 0 stands for a failure. */
export const pdfium = await init({ wasmBinary: await readWasm("@embedpdf/pdfium/pdfium.wasm") });
pdfium.PDFiumExt_Init();
export const fallbackFonts = provideFonts(pdfium);

export const { malloc, free } = pdfium.pdfium.wasmExports;

/** Some of the same functions without the library's checks, which take longer than the calls. */
export const raw = pdfium.pdfium.wasmExports as unknown as Record<
  | "FPDFPage_CountObjects"
  | "FPDFPage_GetObject"
  | "FPDFFormObj_CountObjects"
  | "FPDFFormObj_GetObject"
  | "FPDFPageObj_GetType"
  | "FPDFTextObj_GetFont"
  | "FPDFTextObj_GetTextRenderMode"
  | "FPDFFont_GetIsEmbedded"
  | "FPDFPath_CountSegments"
  | "FPDFPageObj_HasTransparency"
  | "FPDFPageObj_GetClipPath"
  | "FPDFClipPath_CountPaths"
  | "FPDFClipPath_CountPathSegments"
  | "FPDFPageObj_CountMarks"
  | "FPDFPageObj_GetMark"
  | "FPDFText_CountChars"
  | "FPDFText_GetTextObject"
  | "FPDFText_GetUnicode"
  | "FPDFText_IsGenerated"
  | "FPDFText_HasUnicodeMapError",
  (...parameters: number[]) => number
>;

const FORM_OBJECT = 5;

export type UserPoint = [x: number, y: number];

/** x' = a·x + c·y + e, y' = b·x + d·y + f */
export type Matrix = [a: number, b: number, c: number, d: number, e: number, f: number];

/** Device coordinates are whole numbers, so conversions use a fine grid. */
const GRID = 100_000;

const output = malloc(64);

/** PDFium's memory. The view is replaced whenever the memory grows, so don't keep it. */
export function heap(): Uint8Array {
  return (pdfium.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8;
}

/** Copies bytes into PDFium's memory; the caller frees them. */
export function allocate(bytes: Uint8Array): number {
  const pointer = malloc(bytes.length);
  if (!pointer) throw new DocumentError("The file is too large");
  heap().set(bytes, pointer);
  return pointer;
}

export function withBytes<T>(bytes: Uint8Array, use: (pointer: number) => T): T {
  const pointer = allocate(bytes);
  try {
    return use(pointer);
  } finally {
    free(pointer);
  }
}

/** Up to six numbers that `call` writes, one after the other, to the address that it is given. */
export function readNumbers(type: "int" | "float" | "double", call: (pointer: number) => unknown) {
  heap().fill(0, output, output + 64);
  call(output);
  const memory = new DataView(heap().buffer, output);
  const read = {
    int: (index: number) => memory.getInt32(index * 4, true),
    float: (index: number) => memory.getFloat32(index * 4, true),
    double: (index: number) => memory.getFloat64(index * 8, true),
  };
  const at = read[type];
  return [at(0), at(1), at(2), at(3), at(4), at(5)] as const;
}

/** The text that `write` puts at the address that it is given, where there is room for so many bytes. */
export function readUtf16(room: number, write: (pointer: number) => unknown): string {
  return withBytes(new Uint8Array(room), (pointer) => {
    write(pointer);
    return pdfium.pdfium.UTF16ToString(pointer);
  });
}

export function withPage<T>(document: number, index: number, use: (page: number) => T): T {
  const page = pdfium.FPDF_LoadPage(document, index);
  if (!page) throw new DocumentError(`Page ${index + 1} is damaged`);
  try {
    return use(page);
  } finally {
    pdfium.FPDF_ClosePage(page);
  }
}

export function sizeOf(page: number): Size {
  return { width: pdfium.FPDF_GetPageWidthF(page), height: pdfium.FPDF_GetPageHeightF(page) };
}

/** Maps the page as it is shown to the PDF's user space, which ignores rotation and crop box. */
export function shownToUserSpace(page: number): Matrix {
  const { width, height } = sizeOf(page);
  const at = (x: number, y: number) =>
    readNumbers("double", (out) => pdfium.FPDF_DeviceToPage(page, 0, 0, GRID, GRID, 0, x, y, out, out + 8));
  const [[e, f], [rightX, rightY], [downX, downY]] = [at(0, 0), at(GRID, 0), at(0, GRID)];
  return [(rightX - e) / width, (rightY - f) / width, (downX - e) / height, (downY - f) / height, e, f];
}

/** The way back. */
export function userToShown(page: number): (x: number, y: number) => { x: number; y: number } {
  const [a, b, c, d, e, f] = shownToUserSpace(page);
  const determinant = a * d - b * c;
  return (x, y) => ({
    x: (d * (x - e) - c * (y - f)) / determinant,
    y: (a * (y - f) - b * (x - e)) / determinant,
  });
}

/** All objects, in place of the forms that hold them. */
export function objectsIn(page: number): number[] {
  const resolve = (object: number): number[] =>
    raw.FPDFPageObj_GetType(object) === FORM_OBJECT ? objectsOfForm(object).flatMap(resolve) : [object];
  return objectsOf(page).flatMap(resolve);
}

export const objectsOf = (page: number): number[] =>
  Array.from({ length: raw.FPDFPage_CountObjects(page) }, (_, index) => raw.FPDFPage_GetObject(page, index));

export const objectsOfForm = (form: number): number[] =>
  Array.from({ length: raw.FPDFFormObj_CountObjects(form) }, (_, index) =>
    raw.FPDFFormObj_GetObject(form, index),
  );

/** Of a text object with all its blanks, in units of its own matrix. */
export function widthOf(object: number): number {
  const [left, bottom, right, top] = readNumbers("float", (out) =>
    pdfium.FPDFPageObj_GetBounds(object, out, out + 4, out + 8, out + 12),
  );
  const [a, b] = readNumbers("float", (out) => pdfium.FPDFPageObj_GetMatrix(object, out));
  return Math.abs(a) > Math.abs(b) ? (right - left) / Math.abs(a) : (top - bottom) / Math.abs(b);
}

/** Opposite corners of a letter's box, in user space, which are no higher than its line or what it draws. */
export function cornersOfLetter(text: number, index: number): UserPoint[] {
  const [left, top, right, bottom] = readNumbers("float", (out) =>
    pdfium.FPDFText_GetLooseCharBox(text, index, out),
  );
  const [inkLeft, inkRight, inkBottom, inkTop] = readNumbers("double", (out) =>
    pdfium.FPDFText_GetCharBox(text, index, out, out + 8, out + 16, out + 24),
  );
  const [x, y] = readNumbers("double", (out) => pdfium.FPDFText_GetCharOrigin(text, index, out, out + 8));
  const [a, b, c, d] = readNumbers("float", (out) => pdfium.FPDFText_GetMatrix(text, index, out));
  const size = pdfium.FPDFText_GetFontSize(text, index);
  const limit = (from: number, to: number, ...reach: number[]) => {
    const [lowest, highest] = [Math.min(...reach), Math.max(...reach)];
    // A letter whose text the file gives has no height if the font that stands in lacks it.
    return from === to
      ? [lowest, highest]
      : [from, to].map((value) => Math.max(lowest, Math.min(highest, value)));
  };
  if (Math.abs(b) < Math.abs(a) / 100) {
    const line = [y + LOWEST * size * d, y + HIGHEST * size * d];
    const [low = bottom, high = top] = limit(bottom, top, ...line, inkBottom, inkTop);
    return [
      [left, high],
      [right, low],
    ];
  }
  if (Math.abs(a) < Math.abs(b) / 100) {
    const line = [x + LOWEST * size * c, x + HIGHEST * size * c];
    const [from = left, to = right] = limit(left, right, ...line, inkLeft, inkRight);
    return [
      [from, top],
      [to, bottom],
    ];
  }
  return [
    [left, top],
    [right, bottom],
  ];
}
