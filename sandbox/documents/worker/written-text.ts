import type { Direction, Font } from "../model.ts";
import { inDrawnOrder } from "./drawn-order.ts";
import { openFont } from "./fonts.ts";
import { pdfium, readNumbers, withBytes } from "./pdfium.ts";
import { splitByFont } from "./written-fonts.ts";

const TRUE_TYPE = 2;

/** Height of a written text's box in font sizes, and the part of it below the baseline. */
export const TEXT_BOX = { height: 1.575, descent: 0.508 };

/** Such as marks that tell the direction of a text. */
const INVISIBLE_SIGNS = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** PDFium writes another letter for the one that keeps words together. */
const BLANKS = /[\u00a0\u2000-\u200a\u202f]/g;

/** By document and path. */
const embeddedFonts = new Map<number, Map<string, number>>();

/** Closes a document and the fonts that texts were written in. */
export function closeWritten(document: number): void {
  for (const font of embeddedFonts.get(document)?.values() ?? []) pdfium.FPDFFont_Close(font);
  embeddedFonts.delete(document);
  pdfium.FPDF_CloseDocument(document);
}

/**
 * A text, with from where to where each of its parts lies. Each in a standard font gets a font object of its own, which
 * viewers load one by one.
 */
export function textObjects(
  document: number,
  text: string,
  size: number,
  font?: Font,
  direction?: Direction,
): { object: number; start: number; end: number }[] {
  const visible = inDrawnOrder(text.normalize(), direction).replace(INVISIBLE_SIGNS, "");
  const drawn = visible.replace(BLANKS, " ") || " ";
  let start = 0;
  return splitByFont(drawn, font).map(({ path, text }) => {
    const object = path
      ? pdfium.FPDFPageObj_CreateTextObj(document, embedFont(document, path), size)
      : pdfium.FPDFPageObj_NewTextObj(document, font ?? "Helvetica", size);
    withBytes(Buffer.from(`${text}\0`, "utf16le"), (pointer) => pdfium.FPDFText_SetText(object, pointer));
    const [, , right] = readNumbers("float", (out) =>
      pdfium.FPDFPageObj_GetBounds(object, out, out + 4, out + 8, out + 12),
    );
    const part = { object, start, end: start + right };
    start += path ? widthOf(embedFont(document, path), text, size) : right;
    return part;
  });
}

/** Bounds don't reach over blanks at the end. */
function widthOf(font: number, text: string, size: number): number {
  let sum = 0;
  for (let index = 0; index < text.length; index++)
    sum += readNumbers("float", (out) =>
      pdfium.FPDFFont_GetGlyphWidth(font, text.charCodeAt(index), size, out),
    )[0];
  return sum;
}

/** The document's own copy of a font. */
function embedFont(document: number, path: string): number {
  const fonts = embeddedFonts.get(document) ?? new Map<string, number>();
  embeddedFonts.set(document, fonts);
  const bytes = fonts.has(path)
    ? undefined
    : openFont(path, -TEXT_BOX.descent, TEXT_BOX.height - TEXT_BOX.descent);
  if (bytes)
    fonts.set(
      path,
      withBytes(bytes, (pointer) =>
        pdfium.FPDFText_LoadFont(document, pointer, bytes.length, TRUE_TYPE, true),
      ),
    );
  return fonts.get(path) ?? 0;
}
