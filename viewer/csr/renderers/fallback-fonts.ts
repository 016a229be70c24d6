import type { WrappedPdfiumModule } from "@embedpdf/pdfium";

/** Fonts stand in for those that a PDF doesn't hold. PDFium itself has Western European letters only. */
export type FontScript = "european" | "arabic" | "hebrew" | "japanese" | "chinese";

/** Where the regular and the bold font of each script are. */
export type FontUrls = Record<FontScript, { regular: string; bold: string }>;

/** By the character sets of fonts in Windows, which PDFium asks for. */
const scriptsByCharset: Record<number, FontScript> = {
  128: "japanese",
  134: "chinese",
  136: "chinese",
  161: "european",
  163: "european",
  177: "hebrew",
  178: "arabic",
  186: "european",
  204: "european",
  238: "european",
};

/** The Chinese font has Japanese letters too, but not "﨑", which is common in names. */
const scriptPatterns: [FontScript, RegExp][] = [
  ["arabic", /\p{Script=Arabic}/u],
  ["hebrew", /\p{Script=Hebrew}/u],
  ["japanese", /[\u{f900}-\u{faff}\u{20000}-\u{2ffff}]/u],
  ["chinese", /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u33ff\uff00-\uffef]/u],
  ["european", /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u],
];

/** What PDFium's own fonts can draw. */
const western = /[\0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸŁłı]/;

const trueType = 2;

/** The scripts that have no font here, by their codes in Unicode. */
const otherScripts =
  "Hang Thai Deva Beng Taml Telu Gujr Guru Knda Mlym Sinh Geor Armn Khmr Laoo Mymr Ethi Tibt"
    .split(" ")
    .map((code) => [code, new RegExp(`\\p{Script=${code}}`, "u")] as const);

/** The font that a character needs, or the code of its script if there is none. Undefined where PDFium's own do. */
export function fontNeededFor(character: string): { font?: FontScript; missing?: string } | undefined {
  if (western.test(character)) return undefined;
  const font = scriptPatterns.find(([, pattern]) => pattern.test(character))?.[0];
  const missing = font ? undefined : otherScripts.find(([, pattern]) => pattern.test(character))?.[0];
  return font || missing ? { font, missing } : undefined;
}

/** The fonts that PDFium finds. It asks at once, so they have to be loaded before a document is used. */
export class FallbackFonts {
  readonly #files: { script: FontScript; isBold: boolean; file: Uint8Array }[] = [];
  /** By document and script. */
  readonly #embedded = new Map<string, number>();
  #hasBold = false;
  readonly #eastAsian = new Set<FontScript>();

  constructor(
    private readonly module: WrappedPdfiumModule,
    private readonly urls: FontUrls,
  ) {
    const { pdfium } = module;
    // The fields of PDFium's structure. Each function gets the structure first.
    const functions: [signature: string, run: (...parameters: number[]) => unknown][] = [
      ["vi", () => {}],
      ["vii", () => {}],
      [
        "iiiiiiii",
        (_, weight = 0, _italic, charset = 0, _pitch, face = 0) =>
          this.#find(weight, charset, pdfium.UTF8ToString(face)),
      ],
      ["iii", () => 0],
      ["iiiiii", (_, font = 0, tag = 0, target = 0, room = 0) => this.#read(font, tag, target, room)],
      ["iiiii", (_, font = 0, target = 0, room = 0) => this.#copy(this.#nameOf(font), target, room)],
      ["iii", () => 0],
      ["vii", () => {}],
    ];
    const fields = [1, ...functions.map(([signature, run]) => pdfium.addFunction(run, signature))];
    const structure = pdfium.wasmExports.malloc(4 * fields.length);
    this.#copy(new Uint8Array(Int32Array.from(fields).buffer), structure, 4 * fields.length);
    module.FPDF_SetSystemFontInfo(structure);
  }

  /**
   * Loads the fonts of scripts. The first of them stands in for all fonts that a document lacks. PDFium must have asked
   * for those before, which tells whether any is bold, and which East Asian ones there are.
   */
  async load(needed: FontScript[]): Promise<boolean> {
    const scripts = needed.filter((script) => !this.#files.some((file) => file.script === script));
    if (scripts.length === 0) return false;
    const weights = this.#hasBold ? [false, true] : [false];
    const asked = scripts.flatMap((script) =>
      script === "chinese" && this.#eastAsian.size > 0 ? [...this.#eastAsian] : [script],
    );
    const files = asked.flatMap((script) =>
      weights.map(async (isBold) => {
        const answer = await fetch(this.urls[script][isBold ? "bold" : "regular"]).catch(() => undefined);
        if (!answer?.ok) throw new Error("clientSideRenderingUnavailable");
        return { script, isBold, file: limitHeight(new Uint8Array(await answer.arrayBuffer())) };
      }),
    );
    this.#files.push(...(await Promise.all(files)));
    return true;
  }

  /** The document's own copy of a font, or 0 if the font isn't loaded. */
  embed(document: number, script: FontScript): number {
    const key = `${document} ${script}`;
    const other = script === "chinese" ? "japanese" : undefined;
    const file = [script, other].flatMap((one) => this.#files.filter((font) => font.script === one))[0]?.file;
    if (!file) return 0;
    const { malloc, free } = this.module.pdfium.wasmExports;
    const known = this.#embedded.get(key);
    if (known) return known;
    const start = malloc(file.length);
    this.#copy(file, start, file.length);
    const font = this.module.FPDFText_LoadFont(document, start, file.length, trueType, true);
    free(start);
    this.#embedded.set(key, font);
    return font;
  }

  /** Before a document is closed. */
  release(document: number): void {
    for (const [key, font] of this.#embedded) {
      if (!key.startsWith(`${document} `)) continue;
      this.module.FPDFFont_Close(font);
      this.#embedded.delete(key);
    }
  }

  /** PDFium knows a font by a number, and 0 stands for none. */
  #find(weight: number, charset: number, face: string): number {
    this.#hasBold ||= weight > 500;
    // Times and Courier keep their own letters, and get single ones from the font that is asked for as Helvetica.
    const hasOwnLetters = /^(?:Times|Courier|Symbol|Zapf)/.test(face);
    const script = scriptsByCharset[charset] ?? (hasOwnLetters ? undefined : this.#files[0]?.script);
    if (script === "japanese" || script === "chinese") this.#eastAsian.add(script);
    const fonts = this.#files.filter((font) => font.script === script);
    const font = fonts.find(({ isBold }) => isBold === weight > 500) ?? fonts[0];
    return font ? this.#files.indexOf(font) + 1 : 0;
  }

  /** Gives a table of a font file, or without its tag the file. */
  #read(font: number, tag: number, target: number, room: number): number {
    const file = this.#files[font - 1]?.file ?? new Uint8Array(12);
    if (!tag) return this.#copy(file, target, room);
    const table = tableIn(file, tag);
    return table ? this.#copy(table, target, room) : 0;
  }

  #nameOf(font: number): Uint8Array {
    const { script, isBold } = this.#files[font - 1] ?? {};
    return new TextEncoder().encode(`${script}${isBold ? "Bold" : ""}\0`);
  }

  /** Gives the length, also when there is no room. */
  #copy(bytes: Uint8Array, target: number, room: number): number {
    const memory = (this.module.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8;
    if (target && room >= bytes.length) memory.set(bytes, target);
    return bytes.length;
  }
}

/**
 * Across a line, in font sizes. PDFium takes all letters to be at least as high as a font says it is, which in East Asian ones
 * reaches over several lines. These are as close as lines of text usually are.
 */
export const [lowest, highest] = [-0.25, 0.95];
const head = 0x68656164;

function limitHeight(file: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const table = tableIn(file, head);
  if (!table) return file;
  const view = new DataView(file.buffer, table.byteOffset);
  const size = view.getUint16(18);
  view.setInt16(38, Math.max(view.getInt16(38), Math.ceil(lowest * size)));
  view.setInt16(42, Math.min(view.getInt16(42), Math.floor(highest * size)));
  return file;
}

function tableIn(file: Uint8Array, tag: number): Uint8Array | undefined {
  const view = new DataView(file.buffer);
  for (let entry = 12; entry < 12 + 16 * view.getUint16(4); entry += 16) {
    const start = view.getUint32(entry + 8);
    if (view.getUint32(entry) === tag >>> 0) return file.subarray(start, start + view.getUint32(entry + 12));
  }
  return undefined;
}
