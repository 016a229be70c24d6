import { readFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { entryOf, subsetFont } from "./font-subset.ts";
import { packagePath } from "./page.ts";

/**
 * Stand in for fonts that a PDF doesn't hold: a package, and its regular and bold font, as seen from its script. One stands
 * in for all that a PDF lacks, so each has Latin letters, too. PDFium itself has Western European letters only.
 */
const FONTS = {
  european: ["@expo-google-fonts/arimo", "400Regular/Arimo_400Regular.ttf", "700Bold/Arimo_700Bold.ttf"],
  arabic: ["@expo-google-fonts/amiri", "400Regular/Amiri_400Regular.ttf", "700Bold/Amiri_700Bold.ttf"],
  hebrew: ["@expo-google-fonts/arimo", "400Regular/Arimo_400Regular.ttf", "700Bold/Arimo_700Bold.ttf"],
  japanese: ["@embedpdf/fonts-jp", "../fonts/NotoSansJP-Regular.otf", "../fonts/NotoSansJP-Bold.otf"],
  chinese: ["@embedpdf/fonts-sc", "../fonts/NotoSansHans-Regular.otf", "../fonts/NotoSansHans-Bold.otf"],
} as const;

export type Script = keyof typeof FONTS;

/** By the character sets of fonts in Windows, which PDFium asks for. */
const SCRIPTS_BY_CHARSET: Record<number, Script> = {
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
const PATTERNS: [Script, RegExp][] = [
  ["arabic", /\p{Script=Arabic}/u],
  ["hebrew", /\p{Script=Hebrew}/u],
  ["japanese", /[\u{f900}-\u{faff}\u{20000}-\u{2ffff}]/u],
  ["chinese", /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u33ff\uff00-\uffef]/u],
  ["european", /[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]/u],
];

/** What PDFium's own fonts can draw. */
const WESTERN = /[\0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸŁłı]/;

export function pathOf(script: Script, isBold: boolean): string {
  const [name, regular, bold] = FONTS[script];
  return join(dirname(packagePath(name)), isBold ? bold : regular);
}

/** The script of a character that PDFium can't draw by itself, if there is a font for it. */
export const foreignScriptOf = (character: string): Script | undefined =>
  WESTERN.test(character) ? undefined : PATTERNS.find(([, pattern]) => pattern.test(character))?.[0];

export interface FallbackFonts {
  /** Runs `work` with fonts that have a script's letters in place of the other fonts that a file lacks. */
  use<T>(script: Script | undefined, work: () => T): T;
}

/**
 * Across a line, in font sizes. PDFium takes all letters to be at least as high as a font says it is, which in East Asian ones
 * reaches over several lines. These are as close as lines of text usually are.
 */
export const [LOWEST, HIGHEST] = [-0.25, 0.95];
const HEAD = 0x68656164;

/** A font file that says its letters are from `lowest` to `highest`, and may have only some of them. */
export function openFont(
  path: string,
  lowest = LOWEST,
  highest = HIGHEST,
  letters?: Iterable<string>,
): Buffer {
  const whole = readFileSync(path);
  const file = letters ? subsetFont(whole, letters) : whole;
  const head = file.readUInt32BE((entryOf(file, HEAD) ?? 0) + 8);
  const size = file.readUInt16BE(head + 18);
  file.writeInt16BE(Math.round(lowest * size), head + 38);
  file.writeInt16BE(Math.round(highest * size), head + 42);
  return file;
}

/** Hands PDFium the fonts. */
export function provideFonts({ pdfium, FPDF_SetSystemFontInfo }: WrappedPdfiumModule): FallbackFonts {
  let wanted: Script | undefined;
  const files: string[] = [];
  const contents = new Map<number, Buffer>();
  const memory = () => (pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8;

  /** PDFium knows a font by a number, and 0 stands for none. */
  function findFont(weight: number, charset: number, face: string): number {
    // Times and Courier keep their own letters, and get single ones from the font that is asked for as Helvetica.
    const script =
      SCRIPTS_BY_CHARSET[charset] ?? (/^(?:Times|Courier|Symbol|Zapf)/.test(face) ? undefined : wanted);
    if (!script) return 0;
    const path = pathOf(script, weight > 500);
    return files.includes(path) ? files.indexOf(path) + 1 : files.push(path);
  }

  /** Copies a table of a font file, or without its tag the file. Gives the length, also when there is no room. */
  function readFont(font: number, tag: number, target: number, room: number): number {
    const file = contents.get(font) ?? openFont(files[font - 1] ?? "");
    contents.set(font, file);
    const entry = entryOf(file, tag);
    if (tag && !entry) return 0;
    const start = entry ? file.readUInt32BE(entry + 8) : 0;
    const length = entry ? file.readUInt32BE(entry + 12) : file.length;
    if (target && room >= length) memory().set(file.subarray(start, start + length), target);
    return length;
  }

  function readName(font: number, target: number, room: number): number {
    const name = Buffer.from(`${basename(files[font - 1] ?? "")}\0`);
    if (target && room >= name.length) memory().set(name, target);
    return name.length;
  }

  // The fields of PDFium's structure. Each function gets the structure first.
  const functions: [signature: string, run: (...parameters: number[]) => unknown][] = [
    ["vi", () => {}],
    ["vii", () => {}],
    [
      "iiiiiiii",
      (_, weight = 0, _italic, charset = 0, _pitch, face = 0) =>
        findFont(weight, charset, pdfium.UTF8ToString(face)),
    ],
    ["iii", () => 0],
    ["iiiiii", (_, font = 0, tag = 0, target = 0, room = 0) => readFont(font, tag, target, room)],
    ["iiiii", (_, font = 0, target = 0, room = 0) => readName(font, target, room)],
    ["iii", () => 0],
    ["vii", () => {}],
  ];
  const fields = [1, ...functions.map(([signature, run]) => pdfium.addFunction(run, signature))];
  const structure = pdfium.wasmExports.malloc(4 * fields.length);
  memory().set(new Uint8Array(Int32Array.from(fields).buffer), structure);
  FPDF_SetSystemFontInfo(structure);
  return {
    use(script, work) {
      const before = wanted;
      wanted = script;
      try {
        return work();
      } finally {
        wanted = before;
      }
    },
  };
}
