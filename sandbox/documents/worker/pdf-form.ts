import type { Size } from "../model.ts";
import { WIDE } from "../text.ts";
import { inDrawnOrder } from "./drawn-order.ts";
import { pdfium, readNumbers, readUtf16, type UserPoint, withBytes, withPage } from "./pdfium.ts";
import { TextWriter } from "./written-text.ts";

/** Text is shown by these, or by another object. */
const SHOWS_SOMETHING = /\b(?:Tj|TJ|Do)\b|\)\s*['"]/;

/** The types of fields whose value is a text. */
const [CHOICE, LIST, TEXT] = [4, 5, 6];
const [MULTILINE, PASSWORD, CELLS] = [1 << 12, 1 << 13, 1 << 24];

/** Of an annotation that doesn't show. */
const HIDDEN = 0b11;

/** What PDFium draws of a value, whichever fonts the file has. It loses or confuses other letters and signs. */
const DRAWN_BY_PDFIUM = /^[\t\n\r\x20-\x7e¡-¬®-ÿ]*$/;

/** In font sizes. */
const [LINE_HEIGHT, ASCENT, CHARACTER_WIDTH] = [1.2, 0.9, 0.54];
const LINE_END = /\r\n|[\n\r\v\f\u0085\u2028\u2029]/g;

const WORD = new RegExp(`${WIDE.source} *|(?:(?!${WIDE.source})[^ ])+ *| +`, "g");

/** Points. */
const [MARGIN, USUAL_SIZE, SMALLEST_SIZE] = [2, 12, 1];
/** Of text in one line, as shares of its field's height. */
const [LARGEST_SIZE, MIDDLE] = [0.85, 0.35];

interface Style {
  fontSize: number;
  /** Points from the left edge to a short text. */
  start: number;
  color: [red: number, green: number, blue: number];
}

interface Value extends Style {
  text: string;
  /** Of the field, in user space. */
  center: UserPoint;
  /** As its text runs. */
  size: Size;
  /** Cosine and sine of the text's direction. */
  direction: [cos: number, sin: number];
  isMultiline: boolean;
  /** How many letters have a place of their own. */
  cells: number;
}

interface Piece {
  text: string;
  left: number;
  width: number;
  baseline: number;
  fontSize: number;
  /** How much of the room that is left lies before it. */
  indent: number;
}

/** The form of a document, which may hold values that the appearance of its fields lacks. */
export class Form {
  readonly #info = pdfium.PDFiumExt_OpenFormFillInfo();
  readonly #environment: number;
  /** By page index: those that PDFium can't draw. */
  readonly #values = new Map<number, Value[]>();

  constructor(private readonly document: number) {
    this.#environment = pdfium.PDFiumExt_InitFormFillEnvironment(document, this.#info);
  }

  /**
   * Gives an appearance to the fields of a page that have none, or a blank one in spite of their value, or if the file asks for it.
   * Returns whether `write` has to add values.
   */
  complete(index: number, fields: number[]): boolean {
    const texts = new Map(
      fields.filter((field) => this.#isWritable(field)).map((field) => [field, this.#shownText(field)]),
    );
    const isForeign = (field: number) => !DRAWN_BY_PDFIUM.test(texts.get(field) ?? "");
    // PDFium draws a field whole only if it has no appearance, not even a blank one.
    for (const field of fields) if (this.#lacksAppearance(field)) removeAppearance(field);
    const before = fields.map(appearanceOf);
    // It takes long to look for letters that it lacks.
    this.#withValue("x", fields.filter(isForeign), () => this.#update(index));
    const outdated = fields.filter(
      (field, position) => appearanceOf(field) !== before[position] || this.#lacksAppearance(field),
    );
    // A name may go on in the next field, so they keep their order.
    const written = outdated.some(isForeign) ? outdated.filter((field) => texts.has(field)) : [];
    const values = written.length ? this.#takeValues(index, written, texts) : [];
    this.#values.set(index, values);
    for (const field of outdated)
      if (this.#lacksAppearance(field) && !written.includes(field))
        pdfium.EPDFAnnot_GenerateFormFieldAP(field);
    return values.length > 0;
  }

  /** Writes what the fields of a page lack, once they are a part of it. */
  write(index: number, document: number, page: number): void {
    const values = this.#values.get(index) ?? [];
    if (!values.length) return;
    const writer = new TextWriter(
      document,
      values.map(({ text }) => text),
    );
    for (const value of values) {
      const { center, size, color } = value;
      const [cos, sin] = value.direction;
      for (const { text, left, width, baseline, fontSize, indent } of layOut(value)) {
        const parts = writer.write(text, fontSize, "Helvetica");
        const length = parts.at(-1)?.next ?? 0;
        const scale = Math.min(1, width / length);
        const start = left + indent * (width - scale * length) - size.width / 2;
        for (const { object, start: offset } of parts) {
          const [x, y] = [start + scale * offset, size.height / 2 - baseline];
          pdfium.FPDFPageObj_SetFillColor(object, ...color, 255);
          pdfium.FPDFPageObj_Transform(
            object,
            scale * cos,
            scale * sin,
            -scale * sin,
            scale * cos,
            center[0] + x * cos - y * sin,
            center[1] + x * sin + y * cos,
          );
          pdfium.FPDFPage_InsertObject(page, object);
        }
      }
    }
    pdfium.FPDFPage_GenerateContent(page);
    writer.close();
  }

  /** Draws a page's fields anew if the file asks for it, which PDFium does when it is to show them. */
  #update(index: number): void {
    withPage(this.document, index, (page) =>
      withBytes(new Uint8Array(4), (pixel) => {
        const bitmap = pdfium.FPDFBitmap_CreateEx(1, 1, 4, pixel, 4);
        pdfium.FPDF_FFLDraw(this.#environment, bitmap, page, 0, 0, 1, 1, 0, 0);
        pdfium.FPDFBitmap_Destroy(bitmap);
      }),
    );
  }

  /** Leaves the fields of a page blank, with their borders. */
  #takeValues(index: number, fields: number[], texts: Map<number, string>): Value[] {
    const draw = (text: string) =>
      this.#withValue(text, fields, () => {
        for (const field of fields) removeAppearance(field);
        this.#update(index);
      });
    draw("x");
    const styles = fields.map(styleOf);
    draw("");
    return fields.flatMap((field, position) => {
      const value = this.#describe(field, texts.get(field) ?? "", styles[position] ?? styleOf(field));
      const isHidden = (pdfium.FPDFAnnot_GetFlags(field) & HIDDEN) !== 0;
      return isHidden || !value.text || value.size.width * value.size.height === 0 ? [] : value;
    });
  }

  /** Fields have another value during `use`. */
  #withValue(value: string, fields: number[], use: () => void): void {
    const values = fields.map((field) => this.#valueOf(field));
    for (const field of fields) this.#setValue(field, value);
    use();
    for (const [position, field] of fields.entries()) this.#setValue(field, values[position] ?? "");
  }

  #lacksAppearance(field: number): boolean {
    if (!pdfium.EPDFAnnot_HasAppearanceStream(field, 0)) return true;
    const hasText = [CHOICE, LIST, TEXT].includes(this.#typeOf(field));
    return hasText && !SHOWS_SOMETHING.test(appearanceOf(field)) && this.#valueOf(field) !== "";
  }

  #isWritable(field: number): boolean {
    const type = this.#typeOf(field);
    return type === CHOICE || (type === TEXT && !this.#has(field, PASSWORD));
  }

  /** Of a choice, the value can differ from what the user has chosen. */
  #shownText(field: number): string {
    const [environment, value] = [this.#environment, this.#valueOf(field)];
    const count = this.#typeOf(field) === CHOICE ? pdfium.FPDFAnnot_GetOptionCount(environment, field) : 0;
    for (let option = 0; option < count; option++)
      if (pdfium.FPDFAnnot_IsOptionSelected(environment, field, option))
        return readText((...out) => pdfium.FPDFAnnot_GetOptionLabel(environment, field, option, ...out));
    return value;
  }

  #describe(field: number, text: string, style: Style): Value {
    const [left, top, right, bottom] = readNumbers("float", (out) => pdfium.FPDFAnnot_GetRect(field, out));
    const [cells] = readNumbers("float", (out) => pdfium.FPDFAnnot_GetNumberValue(field, "MaxLen", out));
    const [a, sin] = readNumbers("float", (out) => pdfium.EPDFAnnot_GetAPMatrix(field, 0, out));
    // PDFium may not even draw the border.
    const cos = a || sin ? a : 1;
    const [width, height] = [Math.abs(right - left), Math.abs(top - bottom)];
    return {
      text: text.replaceAll("\t", " "),
      center: [(left + right) / 2, (top + bottom) / 2],
      size: Math.abs(cos) > Math.abs(sin) ? { width, height } : { width: height, height: width },
      direction: [cos, sin],
      ...style,
      isMultiline: this.#has(field, MULTILINE),
      cells: this.#has(field, CELLS) ? cells : 0,
    };
  }

  #has(field: number, flag: number): boolean {
    return (pdfium.FPDFAnnot_GetFormFieldFlags(this.#environment, field) & flag) !== 0;
  }

  #typeOf(field: number): number {
    return pdfium.FPDFAnnot_GetFormFieldType(this.#environment, field);
  }

  #valueOf(field: number): string {
    return readText((...out) => pdfium.FPDFAnnot_GetFormFieldValue(this.#environment, field, ...out));
  }

  #setValue(field: number, value: string): void {
    withBytes(Buffer.from(`${value}\0`, "utf16le"), (text) =>
      pdfium.EPDFAnnot_SetFormFieldValue(this.#environment, field, text),
    );
  }

  close(): void {
    pdfium.PDFiumExt_ExitFormFillEnvironment(this.#environment);
    pdfium.PDFiumExt_CloseFormFillInfo(this.#info);
  }
}

/** All of a value shows, also if it is too long for its field. */
function layOut({ text, size: box, fontSize, start, isMultiline, cells }: Value): Piece[] {
  const left = Math.min(MARGIN, box.width / 4);
  const width = box.width - 2 * left;
  const room = width - CHARACTER_WIDTH * fontSize;
  const indent = Math.max(0, Math.min(2, Math.round((2 * (start - left)) / room))) / 2;
  const isLong = !cells && text.length * CHARACTER_WIDTH * fontSize > 2 * width;
  if (isMultiline || isLong) {
    let size = fontSize;
    const linesIn = () => breakLines(text, width / (size * CHARACTER_WIDTH));
    while (size > SMALLEST_SIZE && linesIn().length * size * LINE_HEIGHT > box.height) size *= 0.9;
    return linesIn().map((line, index) => {
      const baseline = size * (ASCENT + index * LINE_HEIGHT);
      return { text: line, left, width, baseline, fontSize: size, indent };
    });
  }
  const size = Math.min(fontSize, LARGEST_SIZE * box.height);
  const line = { baseline: box.height / 2 + MIDDLE * size, fontSize: size };
  const letters = [...text.normalize()];
  const cell = box.width / Math.max(cells, letters.length);
  // Single letters from right to left would be read the other way round.
  if (!cells || inDrawnOrder(text) !== text)
    return [{ text: text.replace(LINE_END, " "), left, width, indent, ...line }];
  return letters.map((letter, index) => ({
    text: letter,
    left: index * cell,
    width: cell,
    indent: 0.5,
    ...line,
  }));
}

/** Between words, which stay whole also if they are longer. */
function breakLines(text: string, columns: number): string[] {
  return text.split(LINE_END).flatMap((paragraph) => {
    const lines = [""];
    for (const word of paragraph.match(WORD) ?? []) {
      const line = lines.at(-1) + word;
      if (lines.at(-1) && line.trimEnd().replace(WIDE, "$&$&").length > columns) lines.push(word);
      else lines[lines.length - 1] = line;
    }
    return lines;
  });
}

function removeAppearance(field: number): void {
  // Other fields may share it.
  if (pdfium.EPDFAnnot_HasAppearanceStream(field, 0)) pdfium.FPDFAnnot_SetAP(field, 0, 0);
}

/** Told by how PDFium has drawn a short text. */
function styleOf(field: number): Style {
  const appearance = appearanceOf(field);
  const [, fontSize] = /([\d.]+) Tf/.exec(appearance) ?? [];
  const [, color = "0", start] = /([\d. ]+) (?:g|rg|k)\s+([-\d.]+) [-\d.]+ Td/.exec(appearance) ?? [];
  return {
    fontSize: Number(fontSize) || USUAL_SIZE,
    start: Number(start) || 0,
    color: toRgb(color.trim().split(" ").map(Number)),
  };
}

/** @param color in gray, RGB or CMYK */
function toRgb(color: number[]): Style["color"] {
  const [red = 0, green = red, blue = red, black] = color;
  const parts =
    black === undefined ? [red, green, blue] : [red, green, blue].map((part) => (1 - part) * (1 - black));
  return parts.map((part) => Math.round(255 * part)) as Style["color"];
}

const appearanceOf = (field: number): string =>
  readText((...out) => pdfium.FPDFAnnot_GetAP(field, 0, ...out));

/** A text that `call` writes to the address that it is given, or only measures. */
function readText(call: (pointer: number, length: number) => number): string {
  const length = call(0, 0);
  return readUtf16(length + 2, (pointer) => call(pointer, length));
}
