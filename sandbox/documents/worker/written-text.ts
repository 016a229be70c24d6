import { drawnLetters, FieldWriter, TextWriter } from "#pdf";
import { openFont } from "./fonts.ts";
import { engine } from "./pdfium.ts";

/** Height of a written text's box in font sizes, and the part of it below the baseline. */
export const TEXT_BOX = { height: 1.575, descent: 0.508 };

/** Brackets turn around in text from right to left, and "?" stands for letters that no font has. */
const ALWAYS_KEPT = " ?()[]{}<>«»‹›";

/** For texts in fonts that have all their letters and no others. */
export function openWriter(document: number, texts: string[]): TextWriter {
  const letters = new Set([...texts.map((text) => drawnLetters(text)).join(""), ...ALWAYS_KEPT]);
  const [lowest, highest] = [-TEXT_BOX.descent, TEXT_BOX.height - TEXT_BOX.descent];
  return new TextWriter(engine, document, (script, standard) =>
    openFont(script, standard === "Courier", lowest, highest, letters),
  );
}

export const fieldWriter = new FieldWriter(openWriter, false);
