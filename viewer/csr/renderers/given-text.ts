import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { highest, lowest } from "./fallback-fonts.ts";

const objectTypes = { text: 1, form: 5 };
const stringType = 3;
const invisible = 3;
/** The most letters that one glyph joins. */
const ligatureLength = 4;
/** In font sizes. Hardly any letter or ligature is wider, and hardly any name is as narrow. */
const widestGlyph = 1;
/** Stands for a glyph whose font doesn't tell its letters. */
const unknown = "\ufffd";
const blank = 32;
const isMarkOrUnknown = /[\p{M}\ufffd]/u;

/** What is called for each object or character goes without the library's checks, which take ten times as long. */
type DirectFunctions = Record<
  | "FPDFPage_CountObjects"
  | "FPDFPage_GetObject"
  | "FPDFFormObj_CountObjects"
  | "FPDFFormObj_GetObject"
  | "FPDFPageObj_GetType"
  | "FPDFPageObj_CountMarks"
  | "FPDFPageObj_GetMark"
  | "FPDFPageObj_GetBounds"
  | "FPDFPageObj_GetMatrix"
  | "FPDFTextObj_GetTextRenderMode"
  | "FPDFText_GetUnicode"
  | "FPDFText_GetTextObject"
  | "FPDFText_HasUnicodeMapError"
  | "FPDFText_GetLooseCharBox"
  | "FPDFText_GetCharBox"
  | "FPDFText_GetCharOrigin"
  | "FPDFText_GetMatrix"
  | "FPDFText_GetFontSize",
  (handle: number, position?: number, ...outputs: number[]) => number
>;

/** In user space. */
export interface CharacterBox {
  left: number;
  right: number;
  bottom: number;
  top: number;
}

/** What the file says that an object shows, alone or with others. */
export interface GivenText {
  /** Around all that these objects draw. Invisible words of a scan have none, since they lie over their print. */
  area?: CharacterBox;
  /** Whether the page shows letters that this text lacks. */
  hidesLetters: boolean;
  /** Whether PDFium reads the text again for this object. */
  isRepeated: boolean;
}

/** All objects of a page, in place of the forms that hold them. */
export function objectsIn(pdfium: WrappedPdfiumModule, page: number): number[] {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  const resolve = (object: number): number[] =>
    fast.FPDFPageObj_GetType(object) === objectTypes.form
      ? listOf(fast.FPDFFormObj_CountObjects(object), (at) => fast.FPDFFormObj_GetObject(object, at)).flatMap(
          resolve,
        )
      : [object];
  return listOf(fast.FPDFPage_CountObjects(page), (at) => fast.FPDFPage_GetObject(page, at)).flatMap(resolve);
}

/**
 * Where the file gives the text of some objects, PDFium spreads it evenly over the first of them. If they draw the same letters,
 * this removes the given text, so that each letter is read in its own place. Returns the texts that stay, by object.
 *
 * @param withCopy loads the page once more
 * @param output is where PDFium writes its results
 */
export function preferDrawnText(
  pdfium: WrappedPdfiumModule,
  page: number,
  withCopy: <Result>(use: (copy: number) => Result) => Result,
  output: number,
): Map<number, GivenText> {
  const staying = new Map<number, GivenText>();
  const groups = findGivenTexts(pdfium, page, output);
  if (groups.length === 0) return staying;

  const told = readObjects(pdfium, page, groups, output);
  const drawn = withCopy((copy) => {
    const copies = findGivenTexts(pdfium, copy, output);
    for (const object of copies.flat()) removeGivenText(pdfium, object);
    return readObjects(pdfium, copy, copies, output);
  });
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  for (const [index, objects] of groups.entries()) {
    const [toldPieces = [], drawnPieces = []] = [told[index], drawn[index]];
    const source = toldPieces.find(({ text }) => text !== "");
    const boxes = drawnPieces.flatMap((piece) => piece.boxes);
    const { isDrawn, hidesLetters } = compare(
      source?.text ?? "",
      drawnPieces.map(({ text }) => text).join(""),
      new Set(boxes.map((box) => Object.values(box).join())).size,
    );
    const isEmpty = marksOf(pdfium, objects[0] ?? 0).every((mark) => textOf(pdfium, mark, output) === "");
    // PDFium drops some given texts. Where one is empty, it reads only the first object.
    if (isDrawn || !source || isEmpty) {
      for (const object of objects) removeGivenText(pdfium, object);
      continue;
    }
    const isInvisible = fast.FPDFTextObj_GetTextRenderMode(objects[0] ?? 0) === invisible;
    const area = isInvisible ? undefined : enclose(boxes);
    for (const [at, object] of objects.entries()) {
      const piece = toldPieces[at];
      const isRepeated =
        piece !== source && piece?.text === source.text && piece.text !== drawnPieces[at]?.text;
      staying.set(object, { area, hidesLetters, isRepeated });
    }
  }
  return staying;
}

/** Whether the letters that are drawn tell all of a given text, and whether they show others. */
function compare(givenText: string, drawnText: string, glyphCount: number) {
  const [given, drawn] = [lettersIn(givenText), lettersIn(drawnText)];
  const lacking = without(given, drawn);
  // The letters of one glyph, and vowel marks that are drawn on their own, are in order only in the given text.
  const isOrdered =
    (glyphCount > 1 || drawn.length > given.length) && !drawn.some((letter) => isMarkOrUnknown.test(letter));
  const others = without(drawn, given).filter((letter) => !/\p{M}/u.test(letter));
  return {
    isDrawn: lacking.length === 0 && isOrdered,
    hidesLetters:
      others.filter((letter) => letter !== unknown).length > 1 ||
      (others.length > 0 && lacking.length > ligatureLength * others.length),
  };
}

/** The text objects of each given text. What explains one glyph, such as a ligature, is in its place and left out. */
function findGivenTexts(pdfium: WrappedPdfiumModule, page: number, output: number): number[][] {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  const groups = new Map<number, number[]>();
  for (const object of objectsIn(pdfium, page)) {
    const [mark] = fast.FPDFPageObj_GetType(object) === objectTypes.text ? marksOf(pdfium, object) : [];
    const group = mark && groups.get(mark);
    if (group) group.push(object);
    else if (mark) groups.set(mark, [object]);
  }
  return [...groups.values()].filter(
    ([object = 0, ...others]) => others.length > 0 || !isGlyph(pdfium, object, output),
  );
}

/** The marks that give an object another text. Neighboring objects share theirs. */
function marksOf(pdfium: WrappedPdfiumModule, object: number): number[] {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  return listOf(fast.FPDFPageObj_CountMarks(object), (at) => fast.FPDFPageObj_GetMark(object, at)).filter(
    (mark) => pdfium.FPDFPageObjMark_GetParamValueType(mark, "ActualText") === stringType,
  );
}

const utf16 = new TextDecoder("utf-16be");
const latin = new TextDecoder("latin1");

/** The text that a mark gives. PDFium's own way to read it takes all texts for UTF-8. */
function textOf(pdfium: WrappedPdfiumModule, mark: number, output: number): string {
  const { malloc, free } = pdfium.pdfium.wasmExports;
  pdfium.FPDFPageObjMark_GetParamBlobValue(mark, "ActualText", 0, 0, output);
  const length = pdfium.pdfium.getValue(output, "i32");
  const start = malloc(length + 1);
  pdfium.FPDFPageObjMark_GetParamBlobValue(mark, "ActualText", start, length, output);
  const bytes = new Uint8Array(memoryOf(pdfium), start, length).slice();
  free(start);
  return (bytes[0] === 0xfe && bytes[1] === 0xff ? utf16 : latin).decode(bytes);
}

function isGlyph(pdfium: WrappedPdfiumModule, object: number, output: number): boolean {
  const text = marksOf(pdfium, object)
    .map((mark) => textOf(pdfium, mark, output))
    .join("");
  if (text.length > ligatureLength) return false;
  const width = widthOf(pdfium, object, output);
  pdfium.FPDFTextObj_GetFontSize(object, output);
  // A blank draws nothing.
  return width <= (text.trim() === "" ? 0 : widestGlyph * pdfium.pdfium.getValue(output, "float"));
}

/** Of a text object with all its blanks, in units of its own matrix. */
export function widthOf(pdfium: WrappedPdfiumModule, object: number, output: number): number {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  const written = () => new Float32Array(memoryOf(pdfium), output, 4);
  fast.FPDFPageObj_GetBounds(object, output, output + 4, output + 8, output + 12);
  const [left = 0, bottom = 0, right = 0, top = 0] = written();
  fast.FPDFPageObj_GetMatrix(object, output);
  const [a = 0, b = 0] = written();
  return Math.abs(a) > Math.abs(b) ? (right - left) / Math.abs(a) : (top - bottom) / Math.abs(b);
}

/** A letter's box, which is no higher than its line or what it draws. */
export function boxOfLetter(
  pdfium: WrappedPdfiumModule,
  characters: number,
  position: number,
  output: number,
): CharacterBox {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  // Each result has a place of its own, so that one view is enough.
  fast.FPDFText_GetLooseCharBox(characters, position, output);
  fast.FPDFText_GetCharBox(characters, position, output + 16, output + 24, output + 32, output + 40);
  fast.FPDFText_GetCharOrigin(characters, position, output + 48, output + 56);
  fast.FPDFText_GetMatrix(characters, position, output + 64);
  const size = fast.FPDFText_GetFontSize(characters, position);
  const view = viewOf(pdfium, output);
  const { floats, doubles } = view;
  const box: CharacterBox = {
    left: floats[0] as number,
    top: floats[1] as number,
    right: floats[2] as number,
    bottom: floats[3] as number,
  };
  const [a, b, c, d] = [
    floats[16] as number,
    floats[17] as number,
    floats[18] as number,
    floats[19] as number,
  ];
  const isLevel = Math.abs(b) < Math.abs(a) / 100;
  if (!isLevel && Math.abs(a) >= Math.abs(b) / 100) return box;
  const start = doubles[isLevel ? 7 : 6] as number;
  const [one, other] = [doubles[isLevel ? 4 : 2] as number, doubles[isLevel ? 5 : 3] as number];
  const [low, high] = [start + lowest * size * (isLevel ? d : c), start + highest * size * (isLevel ? d : c)];
  const least = Math.min(low, high, one, other);
  const most = Math.max(low, high, one, other);
  const [from, to] = isLevel ? [box.bottom, box.top] : [box.left, box.right];
  // A letter whose text the file gives has no height if the font that stands in lacks it.
  const first = from === to ? least : Math.max(least, Math.min(most, from));
  const last = from === to ? most : Math.max(least, Math.min(most, to));
  if (isLevel) [box.bottom, box.top] = [first, last];
  else [box.left, box.right] = [first, last];
  return box;
}

let latest:
  | { buffer?: ArrayBufferLike; output: number; floats: Float32Array; doubles: Float64Array }
  | undefined;

/** Where PDFium writes, as long as its memory hasn't grown. */
function viewOf(pdfium: WrappedPdfiumModule, output: number) {
  const buffer = memoryOf(pdfium);
  if (latest?.buffer !== buffer || latest.output !== output)
    latest = {
      buffer,
      output,
      floats: new Float32Array(buffer, output, 24),
      doubles: new Float64Array(buffer, output, 12),
    };
  return latest;
}

function removeGivenText(pdfium: WrappedPdfiumModule, object: number) {
  for (const mark of marksOf(pdfium, object)) pdfium.FPDFPageObj_RemoveMark(object, mark);
}

interface ObjectText {
  /** Without blanks. */
  text: string;
  boxes: CharacterBox[];
}

function readObjects(
  pdfium: WrappedPdfiumModule,
  page: number,
  groups: number[][],
  output: number,
): ObjectText[][] {
  const fast = pdfium.pdfium.wasmExports as unknown as DirectFunctions;
  const texts = new Map(
    groups.flat().map((object): [number, ObjectText] => [object, { text: "", boxes: [] }]),
  );
  const characters = pdfium.FPDFText_LoadPage(page);
  const count = pdfium.FPDFText_CountChars(characters);
  for (let position = 0; position < count; position++) {
    const found = texts.get(fast.FPDFText_GetTextObject(characters, position));
    if (!found) continue;
    const code = fast.FPDFText_GetUnicode(characters, position);
    const isUnknown =
      code <= 0 || code > 0x10ffff || fast.FPDFText_HasUnicodeMapError(characters, position) === 1;
    if (code === blank) continue;
    found.text += isUnknown ? unknown : String.fromCodePoint(code);
    found.boxes.push(boxOfLetter(pdfium, characters, position, output));
  }
  pdfium.FPDFText_ClosePage(characters);
  return groups.map((objects) => objects.flatMap((object) => texts.get(object) ?? []));
}

/** Without their case, since a name may be drawn in capitals. */
const lettersIn = (text: string): string[] => [
  ...text
    .normalize("NFKC")
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}\ufffd]/gu, ""),
];

/** The letters of one text that another lacks, in any order, since PDFium reorders drawn letters. */
function without(letters: string[], others: string[]): string[] {
  const rest = [...others];
  return letters.filter((letter) => {
    const at = rest.indexOf(letter);
    if (at >= 0) rest.splice(at, 1);
    return at < 0;
  });
}

const enclose = (boxes: CharacterBox[]): CharacterBox | undefined =>
  boxes.reduce<CharacterBox | undefined>(
    (all, box) =>
      all
        ? {
            left: Math.min(all.left, box.left),
            right: Math.max(all.right, box.right),
            bottom: Math.min(all.bottom, box.bottom),
            top: Math.max(all.top, box.top),
          }
        : box,
    undefined,
  );

/** Replaced whenever it grows. */
const memoryOf = (pdfium: WrappedPdfiumModule): ArrayBufferLike =>
  (pdfium.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8.buffer;

export const listOf = <Item>(length: number, at: (position: number) => Item): Item[] =>
  Array.from({ length }, (_, position) => at(position));
