import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import openBidi from "bidi-js";

const annotationTypes = { popup: 16, formField: 20 };
const textField = 6;
const multiline = 1 << 12;
/** Fields whose value is a text: lists of both kinds, and text fields. */
const textFields = [4, 5, textField];
/** What shows text or another object in the content of a PDF. */
const showsSomething = /\b(?:Tj|TJ|Do)\b|\)\s*['"]/;

const bidi = openBidi();

/** Gives looks to the form fields and comments of a document, which may hold only what they are to show. */
export class Annotations {
  /** Of the document's form. */
  #form?: number;
  /** By page index: whether the page has any that show. */
  readonly #completed = new Map<number, boolean>();
  /** Values as they are drawn. Several fields may share one. */
  readonly #drawn = new Set<string>();

  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    private readonly document: number,
  ) {}

  /** Returns whether the page has annotations that show. */
  complete(index: number): boolean {
    const known = this.#completed.get(index);
    if (known !== undefined) return known;
    const { pdfium, document } = this;
    const annotations = Array.from(
      { length: pdfium.EPDFPage_GetAnnotCountRaw(document, index) },
      (_, position) => pdfium.EPDFPage_GetAnnotRaw(document, index, position),
    );
    const hasLooks = (annotation: number) => pdfium.EPDFAnnot_HasAppearanceStream(annotation, 0);
    const isOf = (type: number) => (annotation: number) => pdfium.FPDFAnnot_GetSubtype(annotation) === type;
    const fields = annotations.filter(isOf(annotationTypes.formField));
    if (fields.length > 0) {
      this.#form ??= pdfium.PDFiumExt_InitFormFillEnvironment(document, pdfium.PDFiumExt_OpenFormFillInfo());
      for (const field of fields) {
        // PDFium draws a field with letters of all fonts only if it has no looks. Other fields may share them.
        if (hasLooks(field) && this.#lacksValue(field)) pdfium.FPDFAnnot_SetAP(field, 0, 0);
        this.#orderValue(field);
      }
      this.#renewFields(this.#form, index);
    }
    for (const field of fields) {
      if (hasLooks(field) && !this.#lacksValue(field)) continue;
      // Other fields may share them.
      if (hasLooks(field)) pdfium.FPDFAnnot_SetAP(field, 0, 0);
      pdfium.EPDFAnnot_GenerateFormFieldAP(field);
    }
    for (const annotation of annotations)
      if (!fields.includes(annotation) && !isOf(annotationTypes.popup)(annotation) && !hasLooks(annotation))
        pdfium.EPDFAnnot_GenerateAppearance(annotation);
    const shows = annotations.some(hasLooks);
    for (const annotation of annotations) pdfium.FPDFPage_CloseAnnot(annotation);
    this.#completed.set(index, shows);
    return shows;
  }

  close(): void {
    if (this.#form) this.pdfium.PDFiumExt_ExitFormFillEnvironment(this.#form);
  }

  /** PDFium gives a page's fields new looks, if the file asks for that, when it is to draw them. */
  #renewFields(form: number, index: number) {
    const { pdfium, document } = this;
    const page = pdfium.FPDF_LoadPage(document, index);
    if (!page) return;
    const bitmap = pdfium.FPDFBitmap_Create(1, 1, 0);
    pdfium.FPDF_FFLDraw(form, bitmap, page, 0, 0, 1, 1, 0, 0);
    pdfium.FPDFBitmap_Destroy(bitmap);
    pdfium.FPDF_ClosePage(page);
  }

  /**
   * PDFium draws a value from left to right, whichever way its words run. So it is put into that order, for a field that is drawn
   * anew. Where PDFium breaks the lines of a longer text isn't known before.
   */
  #orderValue(field: number) {
    const { pdfium } = this;
    const form = this.#form ?? 0;
    const value = this.#valueOf(field);
    const drawn = bidi.getReorderedString(value, bidi.getEmbeddingLevels(value));
    const isLine =
      pdfium.FPDFAnnot_GetFormFieldType(form, field) === textField &&
      (pdfium.FPDFAnnot_GetFormFieldFlags(form, field) & multiline) === 0;
    if (!isLine || drawn === value || this.#drawn.has(value)) return;
    this.#drawn.add(drawn);
    const { wasmExports, stringToUTF16 } = pdfium.pdfium;
    const room = 2 * drawn.length + 2;
    const text = wasmExports.malloc(room);
    stringToUTF16(drawn, text, room);
    pdfium.EPDFAnnot_SetFormFieldValue(form, field, text);
    wasmExports.free(text);
  }

  /** Programs that fill in a form may leave the looks of its fields blank. */
  #lacksValue(field: number): boolean {
    const { pdfium } = this;
    const form = this.#form ?? 0;
    return (
      textFields.includes(pdfium.FPDFAnnot_GetFormFieldType(form, field)) &&
      !showsSomething.test(this.#text((...out) => pdfium.FPDFAnnot_GetAP(field, 0, ...out))) &&
      this.#valueOf(field) !== ""
    );
  }

  #valueOf(field: number): string {
    const form = this.#form ?? 0;
    return this.#text((...out) => this.pdfium.FPDFAnnot_GetFormFieldValue(form, field, ...out));
  }

  /** @param read writes a text to an address, and tells its length in bytes, also when there is no room */
  #text(read: (output: number, room: number) => number): string {
    const { wasmExports, UTF16ToString } = this.pdfium.pdfium;
    const length = read(0, 0);
    const output = wasmExports.malloc(length + 2);
    read(output, length);
    const text = length > 0 ? UTF16ToString(output) : "";
    wasmExports.free(output);
    return text;
  }
}
