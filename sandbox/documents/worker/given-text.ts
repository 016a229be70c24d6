import { boxAround } from "../model.ts";
import {
  cornersOfLetter,
  heap,
  objectsIn,
  pdfium,
  raw,
  readNumbers,
  type UserPoint,
  widthOf,
  withBytes,
} from "./pdfium.ts";

const TEXT_OBJECT = 1;
const STRING = 3;
const INVISIBLE = 3;

/** The most letters that one glyph joins. */
const LIGATURE_LENGTH = 4;

/** In font sizes. Hardly any letter or ligature is wider, and hardly any name is as narrow. */
const WIDEST_GLYPH = 1;

/** Stands for a glyph whose font doesn't tell its letters. */
const UNKNOWN = "\ufffd";

const BLANK = 32;

const isMarkOrUnknown = /[\p{M}\ufffd]/u;

/** What the file says that an object shows, alone or with others. */
export interface GivenText {
  /**
   * In user space: opposite corners around all that these objects draw. Invisible words of a scan have none, since they lie over
   * their print.
   */
  corners?: UserPoint[];
  /** Whether the page shows letters that this text lacks. */
  hidesLetters: boolean;
  /** Whether PDFium reads the text again for this object. */
  isRepeated: boolean;
}

/** Uses the same page, loaded once more. */
export type WithCopy = <T>(use: (copy: number) => T) => T;

/**
 * Where the file gives the text of some objects, PDFium spreads it evenly over the first of them. If they draw the same letters,
 * this removes the given text, so that each letter is read in its own place. Returns the texts that stay, by object.
 */
export function preferDrawnText(page: number, withCopy: WithCopy): Map<number, GivenText> {
  const staying = new Map<number, GivenText>();
  const groups = findGivenTexts(page);
  if (!groups.length) return staying;

  const told = readObjects(page, groups);
  const drawn = withCopy((copy) => {
    const copies = findGivenTexts(copy);
    copies.flat().forEach(removeGivenText);
    return readObjects(copy, copies);
  });
  for (const [index, objects] of groups.entries()) {
    const [toldPieces = [], drawnPieces = []] = [told[index], drawn[index]];
    const source = toldPieces.find(({ text }) => text);
    const all = drawnPieces.flatMap((piece) => piece.corners);
    const { isDrawn, hidesLetters } = compare(
      source?.text ?? "",
      drawnPieces.map(({ text }) => text).join(""),
      new Set(all.map(String)).size / 2,
    );
    // PDFium drops some given texts. Where one is empty, it reads only the first object.
    if (isDrawn || !source || marksOf(objects[0] ?? 0).every((mark) => textOf(mark) === "")) {
      objects.forEach(removeGivenText);
      continue;
    }
    const isInvisible = raw.FPDFTextObj_GetTextRenderMode(objects[0] ?? 0) === INVISIBLE;
    const corners = isInvisible || !all.length ? undefined : enclose(all);
    for (const [at, object] of objects.entries()) {
      const piece = toldPieces[at];
      const isRepeated =
        piece !== source && piece?.text === source.text && piece.text !== drawnPieces[at]?.text;
      staying.set(object, { corners, hidesLetters, isRepeated });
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
    isDrawn: !lacking.length && isOrdered,
    hidesLetters:
      others.filter((letter) => letter !== UNKNOWN).length > 1 ||
      (others.length > 0 && lacking.length > LIGATURE_LENGTH * others.length),
  };
}

/** The text objects of each given text. What explains one glyph, such as a ligature, is in its place and left out. */
function findGivenTexts(page: number): number[][] {
  const groups = new Map<number, number[]>();
  for (const object of objectsIn(page)) {
    const [mark] = raw.FPDFPageObj_GetType(object) === TEXT_OBJECT ? marksOf(object) : [];
    const group = mark && groups.get(mark);
    if (group) group.push(object);
    else if (mark) groups.set(mark, [object]);
  }
  return [...groups.values()].filter(([object = 0, ...others]) => others.length || !isGlyph(object));
}

/** The marks that give an object another text. Neighboring objects share theirs. */
const marksOf = (object: number): number[] =>
  Array.from({ length: raw.FPDFPageObj_CountMarks(object) }, (_, index) =>
    raw.FPDFPageObj_GetMark(object, index),
  ).filter((mark) => pdfium.FPDFPageObjMark_GetParamValueType(mark, "ActualText") === STRING);

const utf16 = new TextDecoder("utf-16be");
const latin = new TextDecoder("latin1");

/** The text that a mark gives. PDFium's own way to read it takes all texts for UTF-8. */
function textOf(mark: number): string {
  const read = (target: number, room: number) =>
    readNumbers("int", (length) =>
      pdfium.FPDFPageObjMark_GetParamBlobValue(mark, "ActualText", target, room, length),
    )[0];
  const length = read(0, 0);
  return withBytes(new Uint8Array(length + 1), (target) => {
    read(target, length);
    const bytes = heap().slice(target, target + length);
    return (bytes[0] === 0xfe && bytes[1] === 0xff ? utf16 : latin).decode(bytes);
  });
}

function isGlyph(object: number): boolean {
  const text = marksOf(object).map(textOf).join("");
  if (text.length > LIGATURE_LENGTH) return false;
  const [fontSize] = readNumbers("float", (out) => pdfium.FPDFTextObj_GetFontSize(object, out));
  // A blank draws nothing.
  return widthOf(object) <= (text.trim() ? WIDEST_GLYPH * fontSize : 0);
}

function removeGivenText(object: number): void {
  for (const mark of marksOf(object)) pdfium.FPDFPageObj_RemoveMark(object, mark);
}

interface ObjectText {
  /** Without blanks. */
  text: string;
  /** Two of each character. */
  corners: UserPoint[];
}

function readObjects(page: number, groups: number[][]): ObjectText[][] {
  const texts = new Map(
    groups.flat().map((object): [number, ObjectText] => [object, { text: "", corners: [] }]),
  );
  const characters = pdfium.FPDFText_LoadPage(page);
  const count = raw.FPDFText_CountChars(characters);
  for (let index = 0; index < count; index++) {
    const found = texts.get(raw.FPDFText_GetTextObject(characters, index));
    if (!found) continue;
    const code = raw.FPDFText_GetUnicode(characters, index);
    const isUnknown =
      code <= 0 || code > 0x10ffff || raw.FPDFText_HasUnicodeMapError(characters, index) === 1;
    if (code === BLANK) continue;
    found.text += isUnknown ? UNKNOWN : String.fromCodePoint(code);
    found.corners.push(...cornersOfLetter(characters, index));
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

function enclose(corners: UserPoint[]): UserPoint[] {
  const { left, top, width, height } = boxAround(corners.map(([x, y]) => ({ x, y })));
  return [
    [left, top],
    [left + width, top + height],
  ];
}
