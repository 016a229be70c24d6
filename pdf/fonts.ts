import type { Engine } from "./engine.ts";

/** Fonts stand in for those that a PDF doesn't hold. PDFium itself has Western European letters only. */
export type Script = "european" | "arabic" | "japanese" | "korean" | "chinese";

/**
 * Gives the file of a font, unless it isn't at hand. All have Latin letters, too, and those of the European one are as wide as
 * Helvetica's, so no word moves when it stands in.
 */
export type ReadFont = (script: Script, isBold: boolean) => Uint8Array | undefined;

/** By the character sets of fonts in Windows, which PDFium asks for. */
const scriptsByCharset: Partial<Record<number, Script>> = {
  128: "japanese",
  129: "korean",
  130: "korean",
  134: "chinese",
  136: "chinese",
  161: "european",
  163: "european",
  177: "european",
  178: "arabic",
  186: "european",
  204: "european",
  238: "european",
};

/** The Chinese font has Japanese letters too, but not "﨑", which is common in names. */
const scriptPatterns: [Script, RegExp][] = [
  ["arabic", /\p{scx=Arabic}/u],
  ["japanese", /[\u{f900}-\u{faff}\u{20000}-\u{2ffff}]/u],
  ["korean", /\p{Script=Hangul}/u],
  // "Ⅱ" is a Latin letter to Unicode, but only the East Asian fonts have it.
  [
    "chinese",
    /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u2160-\u217f\u3000-\u33ff\uff00-\uffef]/u,
  ],
  ["european", /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Hebrew}]/u],
];

/** What PDFium's own fonts can draw. */
const western = /[\0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸŁłı]/;

/** The scripts that have no font here, by their codes in Unicode. */
const otherScripts = "Thai Deva Beng Taml Telu Gujr Guru Knda Mlym Sinh Geor Armn Khmr Laoo Mymr Ethi Tibt"
  .split(" ")
  .map((code) => [code, new RegExp(`\\p{Script=${code}}`, "u")] as const);

/** The font that a character needs, or the code of its script if there is none. Undefined where PDFium's own do. */
export function fontNeededFor(character: string): { script?: Script; missing?: string } | undefined {
  if (western.test(character)) return undefined;
  const script = scriptPatterns.find(([, pattern]) => pattern.test(character))?.[0];
  const missing = script ? undefined : otherScripts.find(([, pattern]) => pattern.test(character))?.[0];
  return script || missing ? { script, missing } : undefined;
}

/** Hands PDFium the fonts. */
export class StandInFonts {
  readonly #fonts: { name: string; file: Uint8Array }[] = [];
  #script?: Script;

  constructor(
    private readonly engine: Engine,
    private readonly readFont: ReadFont,
  ) {
    const { pdfium } = engine.api;
    const find = pdfium.addFunction(this.#find, "iiiiiiii");
    const read = pdfium.addFunction(this.#read, "iiiiii");
    const tellName = pdfium.addFunction(this.#tellName, "iiiii");
    // The fields of PDFium's structure. It does without the other functions.
    const fields = [1, 0, 0, find, 0, read, tellName, 0, 0];
    const structure = engine.allocate(4 * fields.length);
    engine.memory.set(new Uint8Array(Int32Array.from(fields).buffer), structure);
    engine.api.FPDF_SetSystemFontInfo(structure);
  }

  /** Runs `work` with a font that has a script's letters in place of the other fonts that a file lacks. */
  use<Result>(script: Script | undefined, work: () => Result): Result {
    const before = this.#script;
    this.#script = script;
    try {
      return work();
    } finally {
      this.#script = before;
    }
  }

  /** PDFium hands each function the structure first. It knows a font by a number, and 0 stands for none. */
  #find = (_: number, weight: number, _italic: number, charset: number, _pitch: number, name: number) => {
    const face = this.engine.api.pdfium.UTF8ToString(name);
    const script = scriptsByCharset[charset] ?? this.#script;
    const font = script ? this.#open(script, weight > 500) : 0;
    // Times and Courier keep their own letters. For single ones, the font is asked for as Helvetica when they are drawn.
    const hasOwnLetters = !(charset in scriptsByCharset) && /^(?:Times|Courier|Symbol|Zapf)/.test(face);
    return hasOwnLetters ? 0 : font;
  };

  #open(script: Script, isBold: boolean): number {
    const name = `${script}${isBold ? "Bold" : ""}`;
    const known = this.#fonts.findIndex((font) => font.name === name);
    if (known >= 0) return known + 1;
    const file = this.readFont(script, isBold);
    return file ? this.#fonts.push({ name, file: withHeight(file, lowest, highest) }) : 0;
  }

  /** Gives a table of a font file, or without its tag the file. */
  #read = (_: number, font: number, tag: number, target: number, room: number) => {
    const file = this.#fonts[font - 1]?.file ?? new Uint8Array(12);
    const table = tag ? tableIn(file, tag) : file;
    return table ? this.#copy(table, target, room) : 0;
  };

  #tellName = (_: number, font: number, target: number, room: number) =>
    this.#copy(new TextEncoder().encode(`${this.#fonts[font - 1]?.name}\0`), target, room);

  /** Gives the length, also when there is no room. */
  #copy(bytes: Uint8Array, target: number, room: number): number {
    if (target && room >= bytes.length) this.engine.memory.set(bytes, target);
    return bytes.length;
  }
}

/**
 * Across a line, in font sizes. PDFium takes all letters to be at least as high as a font says it is, which in East Asian ones
 * reaches over several lines. These are as close as lines of text usually are.
 */
export const [lowest, highest] = [-0.25, 0.95];
const head = 0x68656164;

/** Makes a font file say that its letters are from `lowest` to `highest`. */
export function withHeight<File extends Uint8Array>(file: File, lowest: number, highest: number): File {
  const table = tableIn(file, head);
  if (!table) return file;
  const view = new DataView(table.buffer, table.byteOffset);
  const size = view.getUint16(18);
  view.setInt16(38, Math.round(lowest * size));
  view.setInt16(42, Math.round(highest * size));
  return file;
}

/** Undefined if a font file lacks it. */
export function tableIn(file: Uint8Array, tag: number): Uint8Array | undefined {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  for (let entry = 12; entry < 12 + 16 * view.getUint16(4); entry += 16) {
    const start = view.getUint32(entry + 8);
    if (view.getUint32(entry) === tag >>> 0) return file.subarray(start, start + view.getUint32(entry + 12));
  }
  return undefined;
}
