import { Characters } from "./characters.ts";
import type { Engine } from "./engine.ts";

const blank = 32;
const maxDingbats = 5;

/** What a font says that it draws, and how large it does draw that, in font sizes. */
type Letters = Map<number, [width: number, height: number] | undefined>;

/** Those of PDFium's own fonts. */
let knownLetters: Letters | undefined;

/**
 * The fonts that draw other letters than they say, as PostScript printers often leave them. In all others, an "m" is wider than
 * an "i" and lower than an "h".
 */
export function findMisnamingFonts(characters: Characters): Set<number> {
  const { engine } = characters;
  knownLetters ??= new Map(["ZapfDingbats", "Times-Roman"].flatMap((font) => [...lettersOf(engine, font)]));
  const known = knownLetters;
  const misfits = [...lettersByFont(characters)].map(([font, letters]) => ({
    font,
    isOdd: hasOddCodes(letters, known),
    ...compareSizes(letters, known),
  }));
  const difference = sum(misfits.map((misfit) => misfit.difference));
  const spread = sum(misfits.map((misfit) => misfit.spread));
  // A few letters can differ by chance. So those of the whole page count too, like one more font, unless the codes are odd.
  const weight = Math.min(1, 2 / spread);
  const misnaming = misfits.filter(
    (own) =>
      own.difference + weight * difference > 0.6 * (own.spread + weight * spread + 0.1) ||
      (own.isOdd && own.difference > 0.5 * (own.spread + 0.1)),
  );
  return new Set(misnaming.map(({ font }) => font));
}

/** Whether a font draws a blank only where it says another letter, or has more dingbats than stand beside others. */
function hasOddCodes(letters: Letters, known: Letters): boolean {
  const codes = [...letters.keys()];
  const hasOtherBlank = codes.some((code) => !letters.get(code) && (code < blank || known.get(code)));
  const dingbats = codes.filter((code) => code >= 0x2701 && code <= 0x2767);
  return (hasOtherBlank && !letters.has(blank)) || dingbats.length > maxDingbats;
}

/** How much letters differ in size from the known ones, and about how much they would if they were named at random. */
function compareSizes(letters: Letters, knownLetters: Letters) {
  const pairs = [...letters].flatMap(([code, drawn]) => {
    const known = knownLetters.get(code);
    return known && drawn ? [{ known, drawn }] : [];
  });
  const scale = sum(pairs.flatMap(({ known }) => known)) / sum(pairs.flatMap(({ drawn }) => drawn));
  let [difference, spread] = [0, 0];
  for (const side of [0, 1] as const) {
    difference += spreadOf(pairs.map(({ known, drawn }) => known[side] - scale * drawn[side]));
    spread += spreadOf(pairs.map(({ known }) => known[side]));
    spread += spreadOf(pairs.map(({ drawn }) => scale * drawn[side]));
  }
  return { difference, spread };
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

function spreadOf(values: number[]): number {
  const mean = sum(values) / values.length;
  return sum(values.map((value) => (value - mean) ** 2));
}

function lettersByFont(characters: Characters): Map<number, Letters> {
  const fonts = new Map<number, Letters>();
  for (let position = 0; position < characters.count; position++) {
    if (characters.isMadeUp(position)) continue;
    const font = characters.engine.fast.FPDFTextObj_GetFont(characters.objectAt(position));
    const code = characters.codeAt(position);
    const letters: Letters = fonts.get(font) ?? new Map();
    if (!letters.has(code)) fonts.set(font, letters.set(code, characters.drawnSizeAt(position)));
  }
  return fonts;
}

function lettersOf(engine: Engine, font: string): Letters {
  const { api } = engine;
  const document = api.FPDF_CreateNewDocument();
  const page = api.FPDFPage_New(document, 0, 100, 100);
  const object = api.FPDFPageObj_NewTextObj(document, font, 1);
  const codes = Uint32Array.from({ length: 256 }, (_, code) => code);
  engine.withBytes(new Uint8Array(codes.buffer), (start) =>
    api.FPDFText_SetCharcodes(object, start, codes.length),
  );
  api.FPDFPage_InsertObject(page, object);
  const characters = new Characters(engine, page, new Map());
  const [letters] = lettersByFont(characters).values();
  characters.close();
  api.FPDF_ClosePage(page);
  api.FPDF_CloseDocument(document);
  return letters ?? new Map();
}
