import { inDrawnOrder, type ValueWriter } from "#pdf";
import type { Direction, Font } from "../model.ts";
import { openFont } from "./fonts.ts";
import { engine, pdfium } from "./pdfium.ts";
import { splitByFont } from "./written-fonts.ts";

const TRUE_TYPE = 2;

/** Height of a written text's box in font sizes, and the part of it below the baseline. */
export const TEXT_BOX = { height: 1.575, descent: 0.508 };

/** Such as marks that tell the direction of a text. */
const INVISIBLE_SIGNS = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** PDFium writes another letter for the one that keeps words together. */
const BLANKS = /[\u00a0\u2000-\u200a\u202f]/g;

/** Brackets turn around in text from right to left, and "?" stands for letters that no font has. */
const ALWAYS_KEPT = " ?()[]{}<>«»‹›";

/** Writes text into a document, in fonts that have all its letters and no others. */
export class TextWriter {
  readonly #letters: Set<string>;
  readonly #fonts = new Map<string, number>();

  /** @param texts all that is to be written */
  constructor(
    private readonly document: number,
    texts: string[],
  ) {
    this.#letters = new Set(texts.join(ALWAYS_KEPT).normalize());
    for (const letter of ALWAYS_KEPT) this.#letters.add(letter);
  }

  /**
   * A text, with from where to where each of its parts is drawn, and where the next one starts. Each in a standard font gets a
   * font object of its own, which viewers load one by one.
   */
  write(
    text: string,
    size: number,
    font?: Font,
    direction?: Direction,
  ): { object: number; start: number; end: number; next: number }[] {
    const visible = inDrawnOrder(text.normalize(), direction).replace(INVISIBLE_SIGNS, "");
    const drawn = visible.replace(BLANKS, " ") || " ";
    let start = 0;
    return splitByFont(drawn, font).map(({ path, text }) => {
      const object = path
        ? pdfium.FPDFPageObj_CreateTextObj(this.document, this.#embed(path), size)
        : pdfium.FPDFPageObj_NewTextObj(this.document, font ?? "Helvetica", size);
      engine.withText(text, (pointer) => pdfium.FPDFText_SetText(object, pointer));
      const [, , right] = engine.numbers("float", (out) =>
        pdfium.FPDFPageObj_GetBounds(object, out, out + 4, out + 8, out + 12),
      );
      const part = { object, start, end: start + right, next: start + widthOf(object, text, size) };
      start = part.next;
      return part;
    });
  }

  /** What is written keeps its fonts. */
  close(): void {
    for (const font of this.#fonts.values()) pdfium.FPDFFont_Close(font);
  }

  #embed(path: string): number {
    const known = this.#fonts.get(path);
    if (known) return known;
    const bytes = openFont(path, -TEXT_BOX.descent, TEXT_BOX.height - TEXT_BOX.descent, this.#letters);
    const font = engine.withBytes(bytes, (pointer) =>
      pdfium.FPDFText_LoadFont(this.document, pointer, bytes.length, TRUE_TYPE, true),
    );
    this.#fonts.set(path, font);
    return font;
  }
}

/** Of a text object, also with the blanks at its end. */
function widthOf(object: number, text: string, size: number): number {
  const font = pdfium.FPDFTextObj_GetFont(object);
  let sum = 0;
  for (let index = 0; index < text.length; index++)
    sum += engine.numbers("float", (out) =>
      pdfium.FPDFFont_GetGlyphWidth(font, text.charCodeAt(index), size, out),
    )[0];
  return sum;
}

/** Writes the values of form fields. A document holds only the letters of one page's values at a time. */
export const fieldWriter: ValueWriter = {
  write(document, text, size, values) {
    if (latest?.document !== document || latest.values !== values) {
      latest?.writer.close();
      latest = { document, values, writer: new TextWriter(document, values) };
    }
    return latest.writer.write(text, size, "Helvetica");
  },
  release(document) {
    if (latest?.document !== document) return;
    latest.writer.close();
    latest = undefined;
  },
};

let latest: { document: number; values: string[]; writer: TextWriter } | undefined;
