import { inDrawnOrder } from "./drawn-order.ts";
import type { Engine } from "./engine.ts";
import { fontNeededFor, type Script } from "./fonts.ts";
import { joinLetters } from "./joined-letters.ts";

const trueType = 2;

/** What the standard fonts have when text is written in them. */
const encodable = /[\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/u;

/** Such as marks that tell the direction of a text. */
const invisibleSigns = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** PDFium writes another letter for the one that keeps words together. */
const blanks = /[\u00a0\u2000-\u200a\u202f]/g;

/** Lines, arrows and the like, which only the East Asian fonts have, and the one of a fixed width. */
const signs = /[\u2160-\u2bff]/;

/** Signs that the font of a fixed width lacks: those of newer currencies, numbers in circles, stars and check marks. */
const proportionalSigns = /([\u20b6-\u20be\u2460-\u24ff\u2600-\u27bf]+)/;

/** Marks that no font has, and those that say the same. A missing letter is drawn as a box, so all would look alike. */
const drawnMarks: Record<string, string> = { "☐": "□", "☑": "✓", "☒": "×", "✔": "✓", "✗": "×", "✘": "×" };
const kana = /[\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** A text object, from where to where it is drawn, and where the next one starts. */
export interface WrittenPart {
  object: number;
  start: number;
  end: number;
  next: number;
}

/** The letters that stand for a text on the page. */
export const drawnLetters = (text: string): string =>
  joinLetters(text.normalize()).replace(/[☐☑☒✔✗✘]/g, (mark) => drawnMarks[mark] ?? mark);

/** Writes text into a document, each letter in a font that has it. */
export class TextWriter {
  readonly #fonts = new Map<string, number>();

  /** @param openFont gives the file of a font in place of a standard one, unless it isn't at hand */
  constructor(
    private readonly engine: Engine,
    private readonly document: number,
    private readonly openFont: (script: Script, standard?: string) => Uint8Array | undefined,
  ) {}

  /**
   * @param standard the name of a standard font. Text without one is to be read rather than seen
   * @param direction of the text around, which decides where punctuation is drawn
   */
  write(text: string, size: number, standard?: string, direction?: "ltr" | "rtl"): WrittenPart[] {
    const { api } = this.engine;
    const visible = inDrawnOrder(drawnLetters(text), direction).replace(invisibleSigns, "");
    let start = 0;
    const line = visible.replace(blanks, " ") || " ";
    const stretches = standard === "Courier" ? line.split(proportionalSigns) : [line];
    const parts = stretches.flatMap((stretch, index) => {
      const look = index % 2 ? "Helvetica" : standard;
      return partsOf(stretch, look).map((part) => ({ ...part, look }));
    });
    return parts.map((part) => {
      const font = part.script && this.#embed(part.script, part.look);
      const object = font
        ? api.FPDFPageObj_CreateTextObj(this.document, font, size)
        : api.FPDFPageObj_NewTextObj(this.document, part.look ?? "Helvetica", size);
      this.engine.withText(part.text, (letters) => api.FPDFText_SetText(object, letters));
      const written = {
        object,
        start,
        end: start + this.engine.boundsOf(object).right,
        next: start + this.#widthOf(object, part.text, size),
      };
      start = written.next;
      return written;
    });
  }

  /** What is written keeps its fonts. */
  close(): void {
    for (const font of this.#fonts.values()) this.engine.api.FPDFFont_Close(font);
  }

  /** 0 if the font isn't at hand. */
  #embed(script: Script, standard?: string): number {
    const key = `${script} ${standard}`;
    const known = this.#fonts.get(key);
    const file = known ? undefined : this.openFont(script, standard);
    if (!file) return known ?? 0;
    const font = this.engine.withBytes(file, (start) =>
      this.engine.api.FPDFText_LoadFont(this.document, start, file.length, trueType, true),
    );
    this.#fonts.set(key, font);
    return font;
  }

  /** Also with the blanks at the end of a text. */
  #widthOf(object: number, text: string, size: number): number {
    const font = this.engine.api.FPDFTextObj_GetFont(object);
    let sum = 0;
    for (let index = 0; index < text.length; index++)
      sum += this.engine.numbers("float", (out) =>
        this.engine.api.FPDFFont_GetGlyphWidth(font, text.charCodeAt(index), size, out),
      )[0];
    return sum;
  }
}

/** Most texts are one part. One in several fonts begins and goes on in the first that it needs, where that has a letter. */
function partsOf(text: string, standard?: string): { text: string; script?: Script }[] {
  // Each of the two has nearly all letters of the other. Only the style differs.
  const eastAsian: Script = standard && kana.test(text) ? "japanese" : "chinese";
  const letters = Array.from(text, (letter) => {
    const script = scriptOf(letter, standard);
    return { letter, script: script === "chinese" ? eastAsian : script };
  });
  // Beside Courier's thin letters, lines in the font that stands in for it would look bold.
  const isStandard = standard && standard !== "Courier";
  const usual = letters.find(({ script }) => script)?.script ?? (isStandard ? undefined : "european");
  const parts = [{ text: "", script: usual }];
  for (const { letter, script } of letters) {
    const last = parts.at(-1);
    if (last && (!script || last.script === script)) last.text += letterToWrite(letter);
    else parts.push({ text: letterToWrite(letter), script });
  }
  return parts.filter((part) => part.text);
}

/** Undefined for what every font has. */
function scriptOf(letter: string, standard?: string): Script | undefined {
  if (encodable.test(letter)) return undefined;
  const isSign = signs.test(letter) && standard !== "Courier";
  return fontNeededFor(letter)?.script ?? (isSign ? "chinese" : "european");
}

/** PDFium writes only letters of two bytes, and some scripts have no font. */
const letterToWrite = (letter: string): string =>
  letter.length > 1 || fontNeededFor(letter)?.missing ? "?" : letter;

/** Writes the values of form fields, for one document after the other. */
export class FieldWriter {
  #latest?: { document: number; values: string[]; writer: TextWriter };

  /** @param isForAll says that a writer has the letters of all values, not just of those that it is opened for */
  constructor(
    private readonly openWriter: (document: number, values: string[]) => TextWriter,
    private readonly isForAll: boolean,
  ) {}

  /** @param values all of the page, which this text is a part of */
  write(document: number, text: string, size: number, values: string[]): WrittenPart[] {
    if (this.#latest?.document !== document || !(this.isForAll || this.#latest.values === values)) {
      this.#latest?.writer.close();
      this.#latest = { document, values, writer: this.openWriter(document, values) };
    }
    return this.#latest.writer.write(text, size, "Helvetica");
  }

  /** Before a document with such texts is closed. */
  release(document: number): void {
    if (this.#latest?.document !== document) return;
    this.#latest.writer.close();
    this.#latest = undefined;
  }
}
