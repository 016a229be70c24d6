import { type Engine, fontNeededFor, inDrawnOrder, type ReadFont, type Script, type ValueWriter } from "#pdf";

const trueType = 2;

/** What Helvetica has when text is written in it. */
const western = /[\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/;

/** Such as marks that tell the direction of a text. */
const invisibleSigns = /[\p{Default_Ignorable_Code_Point}\p{Cc}]/gu;

/** Writes the values of form fields, each letter in a font that has it. */
export class FieldWriter implements ValueWriter {
  /** By document and script. */
  readonly #fonts = new Map<string, number>();

  constructor(
    private readonly engine: Engine,
    private readonly readFont: ReadFont,
  ) {}

  write(document: number, text: string, fontSize: number) {
    const { api } = this.engine;
    let next = 0;
    const drawn = inDrawnOrder(text).replace(invisibleSigns, "").replace(/\s/g, " ");
    return partsOf(drawn).map((part) => {
      const font = part.script && this.#embed(document, part.script);
      const object = font
        ? api.FPDFPageObj_CreateTextObj(document, font, fontSize)
        : api.FPDFPageObj_NewTextObj(document, "Helvetica", fontSize);
      this.engine.withText(part.text, (start) => api.FPDFText_SetText(object, start));
      const own = api.FPDFTextObj_GetFont(object);
      const start = next;
      for (const letter of part.text)
        next += this.engine.numbers("float", (out) =>
          api.FPDFFont_GetGlyphWidth(own, letter.charCodeAt(0), fontSize, out),
        )[0];
      return { object, start, next };
    });
  }

  release(document: number): void {
    for (const [key, font] of this.#fonts) {
      if (!key.startsWith(`${document} `)) continue;
      this.engine.api.FPDFFont_Close(font);
      this.#fonts.delete(key);
    }
  }

  /** 0 if the font isn't loaded. */
  #embed(document: number, script: Script): number {
    const key = `${document} ${script}`;
    const known = this.#fonts.get(key);
    const file = known ? undefined : this.readFont(script, false);
    if (!file) return known ?? 0;
    const font = this.engine.withBytes(file, (start) =>
      this.engine.api.FPDFText_LoadFont(document, start, file.length, trueType, true),
    );
    this.#fonts.set(key, font);
    return font;
  }
}

function partsOf(text: string) {
  const characters = [...text].map((character) => ({ character, script: scriptToWrite(character) }));
  const parts = [{ text: "", script: characters.find(({ script }) => script)?.script }];
  for (const { character, script } of characters) {
    const last = parts.at(-1);
    if (last && (!script || last.script === script)) last.text += character;
    else parts.push({ text: character, script });
  }
  return parts.filter((part) => part.text !== "");
}

/** Undefined for Helvetica. */
function scriptToWrite(character: string): Script | undefined {
  if (western.test(character)) return undefined;
  return fontNeededFor(character)?.script ?? (/[\u2160-\u2bff]/.test(character) ? "chinese" : "european");
}
