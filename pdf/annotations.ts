import { type Engine, listOf } from "./engine.ts";
import { type FieldValue, layOutValue, styleIn, type ValueStyle } from "./field-layout.ts";
import type { FieldWriter } from "./text-writer.ts";

const annotationTypes = { popup: 16, formField: 20 };
/** Fields whose value is a text. */
const fieldTypes = { choice: 4, list: 5, text: 6 };
const flags = { multiline: 1 << 12, password: 1 << 13 };
/** Of an annotation that doesn't show. */
const hidden = 0b11;
/** What shows text or another object in the content of a PDF. */
const showsSomething = /\b(?:Tj|TJ|Do)\b|\)\s*['"]/;
/** What PDFium draws of a value, whichever fonts the file has. It loses or confuses other letters and signs. */
const drawnByPdfium = /^[\t\n\r\x20-\x7e¡-¬®-ÿ]*$/;

/** Gives an appearance to the form fields and comments of a document, which may hold only what they are to show. */
export class Annotations {
  /** The document's form, and what PDFium needs to know for it. */
  #form = 0;
  #info = 0;
  /** By page index: whether the page has any that show. */
  readonly #completed = new Map<number, boolean>();
  /** By page index: those that PDFium can't draw. */
  readonly #values = new Map<number, FieldValue[]>();

  constructor(
    private readonly engine: Engine,
    private readonly document: number,
  ) {}

  /** Returns whether the page has annotations that show. */
  complete(index: number): boolean {
    const known = this.#completed.get(index);
    if (known !== undefined) return known;
    const { document } = this;
    const { api: pdfium } = this.engine;
    const annotations = listOf(pdfium.EPDFPage_GetAnnotCountRaw(document, index), (position) =>
      pdfium.EPDFPage_GetAnnotRaw(document, index, position),
    );
    const hasAppearance = (annotation: number) => pdfium.EPDFAnnot_HasAppearanceStream(annotation, 0);
    const isOf = (type: number) => (annotation: number) => pdfium.FPDFAnnot_GetSubtype(annotation) === type;
    const fields = annotations.filter(isOf(annotationTypes.formField));
    if (fields.length > 0) this.#completeFields(index, fields);
    for (const annotation of annotations)
      if (
        !fields.includes(annotation) &&
        !isOf(annotationTypes.popup)(annotation) &&
        !hasAppearance(annotation)
      )
        pdfium.EPDFAnnot_GenerateAppearance(annotation);
    const shows = annotations.some(hasAppearance) || this.valuesOf(index).length > 0;
    for (const annotation of annotations) pdfium.FPDFPage_CloseAnnot(annotation);
    this.#completed.set(index, shows);
    return shows;
  }

  /** What `write` adds to a page. */
  valuesOf(index: number): string[] {
    return (this.#values.get(index) ?? []).map(({ text }) => text);
  }

  /** Writes what the fields of a page lack, once they are a part of it. */
  write(index: number, document: number, page: number, writer: FieldWriter): void {
    const { api: pdfium } = this.engine;
    const values = this.#values.get(index) ?? [];
    if (values.length === 0) return;
    const texts = this.valuesOf(index);
    for (const value of values) {
      const { center, size, color } = value;
      const [cos, sin] = value.direction;
      for (const { text, left, width, baseline, fontSize, indent } of layOutValue(value)) {
        const parts = writer.write(document, text, fontSize, texts);
        const length = parts.at(-1)?.next ?? 0;
        const scale = Math.min(1, width / length);
        const start = left + indent * (width - scale * length) - size.width / 2;
        for (const part of parts) {
          const [along, up] = [start + scale * part.start, size.height / 2 - baseline];
          const x = center.x + along * cos - up * sin;
          const y = center.y + along * sin + up * cos;
          const [a, b] = [scale * cos, scale * sin];
          pdfium.FPDFPageObj_SetFillColor(part.object, ...color, 255);
          pdfium.FPDFPageObj_Transform(part.object, a, b, -b, a, x, y);
          pdfium.FPDFPage_InsertObject(page, part.object);
        }
      }
    }
    pdfium.FPDFPage_GenerateContent(page);
  }

  close(): void {
    if (!this.#form) return;
    this.engine.api.PDFiumExt_ExitFormFillEnvironment(this.#form);
    this.engine.api.PDFiumExt_CloseFormFillInfo(this.#info);
  }

  /** Those that have no appearance, or a blank one in spite of their value, or if the file asks for it. */
  #completeFields(index: number, fields: number[]) {
    const { api: pdfium } = this.engine;
    this.#info ||= pdfium.PDFiumExt_OpenFormFillInfo();
    this.#form ||= pdfium.PDFiumExt_InitFormFillEnvironment(this.document, this.#info);
    const texts = new Map(
      fields.filter((field) => this.#isWritable(field)).map((field) => [field, this.#shownText(field)]),
    );
    const isForeign = (field: number) => !drawnByPdfium.test(texts.get(field) ?? "");
    // PDFium draws a field whole only if it has no appearance, not even a blank one.
    for (const field of fields) if (this.#lacksAppearance(field)) this.#removeAppearance(field);
    const before = fields.map((field) => this.#appearanceOf(field));
    // It takes long to look for letters that it lacks.
    this.#withValue("x", fields.filter(isForeign), () => this.#renewFields(index));
    const outdated = fields.filter(
      (field, position) => this.#appearanceOf(field) !== before[position] || this.#lacksAppearance(field),
    );
    // A name may go on in the next field, so they keep their order.
    const written = outdated.some(isForeign) ? outdated.filter((field) => texts.has(field)) : [];
    this.#values.set(index, written.length > 0 ? this.#takeValues(index, written, texts) : []);
    for (const field of outdated)
      if (this.#lacksAppearance(field) && !written.includes(field))
        pdfium.EPDFAnnot_GenerateFormFieldAP(field);
  }

  /** Leaves the fields of a page blank, with their borders. */
  #takeValues(index: number, fields: number[], texts: Map<number, string>): FieldValue[] {
    const draw = (text: string) =>
      this.#withValue(text, fields, () => {
        for (const field of fields) this.#removeAppearance(field);
        this.#renewFields(index);
      });
    draw("x");
    const appearances = fields.map((field) => this.#appearanceOf(field));
    draw("");
    return fields.flatMap((field, position) => {
      const value = this.#describe(field, texts.get(field) ?? "", styleIn(appearances[position] ?? ""));
      const isHidden = (this.engine.api.FPDFAnnot_GetFlags(field) & hidden) !== 0;
      return isHidden || value.text === "" || value.size.width * value.size.height === 0 ? [] : value;
    });
  }

  /** Fields have another value during `use`. */
  #withValue(value: string, fields: number[], use: () => void) {
    const values = fields.map((field) => this.#valueOf(field));
    for (const field of fields) this.#setValue(field, value);
    use();
    for (const [position, field] of fields.entries()) this.#setValue(field, values[position] ?? "");
  }

  /** PDFium gives a page's fields a new appearance, if the file asks for that, when it is to draw them. */
  #renewFields(index: number) {
    const { api: pdfium } = this.engine;
    const page = pdfium.FPDF_LoadPage(this.document, index);
    if (!page) return;
    const bitmap = pdfium.FPDFBitmap_Create(1, 1, 0);
    pdfium.FPDF_FFLDraw(this.#form, bitmap, page, 0, 0, 1, 1, 0, 0);
    pdfium.FPDFBitmap_Destroy(bitmap);
    pdfium.FPDF_ClosePage(page);
  }

  #removeAppearance(field: number) {
    // Other fields may share it.
    if (this.engine.api.EPDFAnnot_HasAppearanceStream(field, 0)) this.engine.api.FPDFAnnot_SetAP(field, 0, 0);
  }

  #lacksAppearance(field: number): boolean {
    if (!this.engine.api.EPDFAnnot_HasAppearanceStream(field, 0)) return true;
    const hasText = Object.values(fieldTypes).includes(this.#typeOf(field));
    return hasText && !showsSomething.test(this.#appearanceOf(field)) && this.#valueOf(field) !== "";
  }

  #isWritable(field: number): boolean {
    const type = this.#typeOf(field);
    return type === fieldTypes.choice || (type === fieldTypes.text && !this.#has(field, flags.password));
  }

  /** Of a choice, the value can differ from what the user has chosen. */
  #shownText(field: number): string {
    const { api: pdfium } = this.engine;
    const form = this.#form;
    const count =
      this.#typeOf(field) === fieldTypes.choice ? pdfium.FPDFAnnot_GetOptionCount(form, field) : 0;
    for (let option = 0; option < count; option++)
      if (pdfium.FPDFAnnot_IsOptionSelected(form, field, option))
        return this.engine.text((...out) => pdfium.FPDFAnnot_GetOptionLabel(form, field, option, ...out));
    return this.#valueOf(field);
  }

  #describe(field: number, text: string, style: ValueStyle): FieldValue {
    const { api: pdfium } = this.engine;
    const [left, top, right, bottom] = this.engine.numbers("float", (out) =>
      pdfium.FPDFAnnot_GetRect(field, out),
    );
    const [a, sin] = this.engine.numbers("float", (out) => pdfium.EPDFAnnot_GetAPMatrix(field, 0, out));
    // PDFium may not even draw the border.
    const cos = a || sin ? a : 1;
    const [width, height] = [Math.abs(right - left), Math.abs(top - bottom)];
    return {
      ...style,
      text: text.normalize().replaceAll("\t", " "),
      center: { x: (left + right) / 2, y: (top + bottom) / 2 },
      size: Math.abs(cos) > Math.abs(sin) ? { width, height } : { width: height, height: width },
      direction: [cos, sin],
      isMultiline: this.#has(field, flags.multiline),
    };
  }

  #has(field: number, flag: number): boolean {
    return (this.engine.api.FPDFAnnot_GetFormFieldFlags(this.#form, field) & flag) !== 0;
  }

  #typeOf(field: number): number {
    return this.engine.api.FPDFAnnot_GetFormFieldType(this.#form, field);
  }

  #appearanceOf(field: number): string {
    return this.engine.text((...out) => this.engine.api.FPDFAnnot_GetAP(field, 0, ...out));
  }

  #valueOf(field: number): string {
    return this.engine.text((...out) =>
      this.engine.api.FPDFAnnot_GetFormFieldValue(this.#form, field, ...out),
    );
  }

  #setValue(field: number, value: string) {
    this.engine.withText(value, (text) =>
      this.engine.api.EPDFAnnot_SetFormFieldValue(this.#form, field, text),
    );
  }
}
