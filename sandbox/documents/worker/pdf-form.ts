import { inDrawnOrder } from "./drawn-order.ts";
import { pdfium, readUtf16, withBytes } from "./pdfium.ts";

/** Text is shown by these, or by another object. */
const SHOWS_SOMETHING = /\b(?:Tj|TJ|Do)\b|\)\s*['"]/;

const TEXT_FIELD = 6;
const MULTILINE = 1 << 12;

/** The types of fields whose value is a text: lists of both kinds, and text fields. */
const TEXT_FIELDS = [4, 5, TEXT_FIELD];

/** The form of a document, which may hold values that the looks of its fields lack. */
export class Form {
  readonly #info = pdfium.PDFiumExt_OpenFormFillInfo();
  readonly #environment: number;
  /** Values as they are drawn. Several fields may share one. */
  readonly #drawn = new Set<string>();

  constructor(document: number) {
    this.#environment = pdfium.PDFiumExt_InitFormFillEnvironment(document, this.#info);
  }

  /** Draws a page's fields anew if the file asks for it, which PDFium does when it is to show them. */
  update(page: number): void {
    withBytes(new Uint8Array(4), (pixel) => {
      const bitmap = pdfium.FPDFBitmap_CreateEx(1, 1, 4, pixel, 4);
      pdfium.FPDF_FFLDraw(this.#environment, bitmap, page, 0, 0, 1, 1, 0, 0);
      pdfium.FPDFBitmap_Destroy(bitmap);
    });
  }

  /**
   * PDFium draws a field with letters of all fonts only if it has no looks, not even blank ones. It draws a value from left to
   * right, whichever way its words run, so this puts it into that order. Where PDFium breaks the lines of a longer text isn't
   * known before.
   */
  prepare(field: number): void {
    if (this.#lacksLooks(field)) this.#removeLooks(field);
    const flags = pdfium.FPDFAnnot_GetFormFieldFlags(this.#environment, field);
    if (this.#typeOf(field) !== TEXT_FIELD || flags & MULTILINE) return;
    const value = this.#valueOf(field);
    const drawn = inDrawnOrder(value);
    if (drawn === value || this.#drawn.has(value)) return;
    this.#drawn.add(drawn);
    withBytes(Buffer.from(`${drawn}\0`, "utf16le"), (text) =>
      pdfium.EPDFAnnot_SetFormFieldValue(this.#environment, field, text),
    );
  }

  /** Draws a field that has no looks, or blank ones in spite of its value. */
  complete(field: number): void {
    if (!this.#lacksLooks(field)) return;
    this.#removeLooks(field);
    pdfium.EPDFAnnot_GenerateFormFieldAP(field);
  }

  /** Other fields may share them. */
  #removeLooks(field: number): void {
    if (pdfium.EPDFAnnot_HasAppearanceStream(field, 0)) pdfium.FPDFAnnot_SetAP(field, 0, 0);
  }

  #lacksLooks(field: number): boolean {
    if (!pdfium.EPDFAnnot_HasAppearanceStream(field, 0)) return true;
    const looks = readText((...out) => pdfium.FPDFAnnot_GetAP(field, 0, ...out));
    return (
      TEXT_FIELDS.includes(this.#typeOf(field)) && !SHOWS_SOMETHING.test(looks) && this.#valueOf(field) !== ""
    );
  }

  #typeOf(field: number): number {
    return pdfium.FPDFAnnot_GetFormFieldType(this.#environment, field);
  }

  #valueOf(field: number): string {
    return readText((...out) => pdfium.FPDFAnnot_GetFormFieldValue(this.#environment, field, ...out));
  }

  close(): void {
    pdfium.PDFiumExt_ExitFormFillEnvironment(this.#environment);
    pdfium.PDFiumExt_CloseFormFillInfo(this.#info);
  }
}

/** A text that `call` writes to the address that it is given, or only measures. */
const readText = (call: (pointer: number, length: number) => number): string => {
  const length = call(0, 0);
  return readUtf16(length + 2, (pointer) => call(pointer, length));
};
