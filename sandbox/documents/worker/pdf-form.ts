import { pdfium, readUtf16, withBytes } from "./pdfium.ts";

/** Text is shown by these, or by another object. */
const SHOWS_SOMETHING = /\b(?:Tj|TJ|Do)\b|\)\s*['"]/;

/** The types of fields whose value is a text: lists of both kinds, and text fields. */
const TEXT_FIELDS = [4, 5, 6];

/** The form of a document, which may hold values that the looks of its fields lack. */
export class Form {
  readonly #info = pdfium.PDFiumExt_OpenFormFillInfo();
  readonly #environment: number;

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

  /** Draws a field that has no looks, or blank ones in spite of its value. */
  complete(field: number): void {
    const hasLooks = pdfium.EPDFAnnot_HasAppearanceStream(field, 0);
    const isBlank = () =>
      TEXT_FIELDS.includes(pdfium.FPDFAnnot_GetFormFieldType(this.#environment, field)) &&
      !SHOWS_SOMETHING.test(readText((...out) => pdfium.FPDFAnnot_GetAP(field, 0, ...out))) &&
      readText((...out) => pdfium.FPDFAnnot_GetFormFieldValue(this.#environment, field, ...out));
    if (hasLooks && !isBlank()) return;
    // Other fields may share them.
    if (hasLooks) pdfium.FPDFAnnot_SetAP(field, 0, 0);
    pdfium.EPDFAnnot_GenerateFormFieldAP(field);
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
