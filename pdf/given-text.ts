import { type Bounds, type Engine, enclose, invisible, listOf, objectTypes } from "./engine.ts";
import { highest, lowest } from "./fonts.ts";

const stringType = 3;
/** The most letters that one glyph joins. */
const ligatureLength = 4;
/** In font sizes. Hardly any letter or ligature is wider, and hardly any name is as narrow. */
const widestGlyph = 1;
/** Stands for a glyph whose font doesn't tell its letters. */
const unknown = "\ufffd";
const blank = 32;
const isMarkOrUnknown = /[\p{M}\ufffd]/u;

/** What the file says that an object shows, alone or with others. */
export interface GivenText {
  /** Around all that these objects draw. Invisible words of a scan have none, since they lie over their print. */
  area?: Bounds;
  /** Whether the page shows letters that this text lacks. */
  hidesLetters: boolean;
  /** Whether PDFium reads the text again for this object. */
  isRepeated: boolean;
}

/**
 * Where the file gives the text of some objects, PDFium spreads it evenly over the first of them. If they draw the same letters,
 * this removes the given text, so that each letter is read in its own place. Returns the texts that stay, by object.
 * @param withCopy loads the page once more
 */
export function preferDrawnText(
  engine: Engine,
  page: number,
  withCopy: <Result>(use: (copy: number) => Result) => Result,
): Map<number, GivenText> {
  const staying = new Map<number, GivenText>();
  const groups = findGivenTexts(engine, page);
  if (groups.length === 0) return staying;

  const told = readObjects(engine, page, groups);
  const drawn = withCopy((copy) => {
    const copies = findGivenTexts(engine, copy);
    for (const object of copies.flat()) removeGivenText(engine, object);
    return readObjects(engine, copy, copies);
  });
  const { fast } = engine;
  for (const [index, objects] of groups.entries()) {
    const [toldPieces = [], drawnPieces = []] = [told[index], drawn[index]];
    const source = toldPieces.find(({ text }) => text !== "");
    const boxes = drawnPieces.flatMap((piece) => piece.boxes);
    const { isDrawn, hidesLetters } = compare(
      source?.text ?? "",
      drawnPieces.map(({ text }) => text).join(""),
      new Set(boxes.map((box) => Object.values(box).join())).size,
    );
    const isEmpty = marksOf(engine, objects[0] ?? 0).every((mark) => textOf(engine, mark) === "");
    // PDFium drops some given texts. Where one is empty, it reads only the first object.
    if (isDrawn || !source || isEmpty) {
      for (const object of objects) removeGivenText(engine, object);
      continue;
    }
    const isInvisible = fast.FPDFTextObj_GetTextRenderMode(objects[0] ?? 0) === invisible;
    const area = isInvisible || boxes.length === 0 ? undefined : boxes.reduce(enclose);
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
function findGivenTexts(engine: Engine, page: number): number[][] {
  const { fast } = engine;
  const groups = new Map<number, number[]>();
  for (const object of engine.objectsIn(page)) {
    const [mark] = fast.FPDFPageObj_GetType(object) === objectTypes.text ? marksOf(engine, object) : [];
    const group = mark && groups.get(mark);
    if (group) group.push(object);
    else if (mark) groups.set(mark, [object]);
  }
  return [...groups.values()].filter(
    ([object = 0, ...others]) => others.length > 0 || !isGlyph(engine, object),
  );
}

/** The marks that give an object another text. Neighboring objects share theirs. */
function marksOf(engine: Engine, object: number): number[] {
  const { fast } = engine;
  return listOf(fast.FPDFPageObj_CountMarks(object), (at) => fast.FPDFPageObj_GetMark(object, at)).filter(
    (mark) => engine.api.FPDFPageObjMark_GetParamValueType(mark, "ActualText") === stringType,
  );
}

const utf16 = new TextDecoder("utf-16be");
const latin = new TextDecoder("latin1");

/** The text that a mark gives. PDFium's own way to read it takes all texts for UTF-8. */
function textOf(engine: Engine, mark: number): string {
  const read = (start: number, room: number) =>
    engine.numbers("int", (length) =>
      engine.api.FPDFPageObjMark_GetParamBlobValue(mark, "ActualText", start, room, length),
    )[0];
  const length = read(0, 0);
  return engine.withBytes(new Uint8Array(length + 1), (start) => {
    read(start, length);
    const bytes = engine.memory.slice(start, start + length);
    return (bytes[0] === 0xfe && bytes[1] === 0xff ? utf16 : latin).decode(bytes);
  });
}

function isGlyph(engine: Engine, object: number): boolean {
  const text = marksOf(engine, object)
    .map((mark) => textOf(engine, mark))
    .join("");
  if (text.length > ligatureLength) return false;
  // A blank draws nothing.
  return widthOf(engine, object) <= (text.trim() === "" ? 0 : widestGlyph * engine.fontSizeOf(object));
}

/** Of a text object with all its blanks, in units of its own matrix. */
export function widthOf(engine: Engine, object: number): number {
  const { left, right, bottom, top } = engine.boundsOf(object);
  const { a, b } = engine.matrixOf(object);
  return Math.abs(a) > Math.abs(b) ? (right - left) / Math.abs(a) : (top - bottom) / Math.abs(b);
}

/** A letter's box, which is no higher than its line or what it draws. */
export function boxOfLetter(engine: Engine, characters: number, position: number): Bounds {
  const { fast, output } = engine;
  // Each result has a place of its own.
  fast.FPDFText_GetLooseCharBox(characters, position, output);
  fast.FPDFText_GetCharBox(characters, position, output + 16, output + 24, output + 32, output + 40);
  fast.FPDFText_GetCharOrigin(characters, position, output + 48, output + 56);
  fast.FPDFText_GetMatrix(characters, position, output + 64);
  const size = fast.FPDFText_GetFontSize(characters, position);
  const { floats, doubles } = engine;
  const number = (at: number) => floats[at] as number;
  const [left, top, right, bottom] = [number(0), number(1), number(2), number(3)];
  const [a, b, c, d] = [number(16), number(17), number(18), number(19)];
  const ink = (at: number) => doubles[at] as number;
  if (Math.abs(b) < Math.abs(a) / 100) {
    const [y, inkBottom, inkTop] = [ink(7), ink(4), ink(5)];
    const [low, high] = limit(bottom, top, y + lowest * size * d, y + highest * size * d, inkBottom, inkTop);
    return { left, right, bottom: low, top: high };
  }
  if (Math.abs(a) < Math.abs(b) / 100) {
    const [x, inkLeft, inkRight] = [ink(6), ink(2), ink(3)];
    const [from, to] = limit(left, right, x + lowest * size * c, x + highest * size * c, inkLeft, inkRight);
    return { left: from, right: to, bottom, top };
  }
  return { left, right, bottom, top };
}

/** The part of a letter's extent that is in its line, or in what it draws. */
function limit(from: number, to: number, one: number, other: number, inkStart: number, inkEnd: number) {
  const least = Math.min(one, other, inkStart, inkEnd);
  const most = Math.max(one, other, inkStart, inkEnd);
  // A letter whose text the file gives has no height if the font that stands in lacks it.
  if (from === to) return [least, most] as const;
  return [Math.max(least, Math.min(most, from)), Math.max(least, Math.min(most, to))] as const;
}

function removeGivenText(engine: Engine, object: number) {
  for (const mark of marksOf(engine, object)) engine.api.FPDFPageObj_RemoveMark(object, mark);
}

interface ObjectText {
  /** Without blanks. */
  text: string;
  boxes: Bounds[];
}

function readObjects(engine: Engine, page: number, groups: number[][]): ObjectText[][] {
  const { fast } = engine;
  const texts = new Map(
    groups.flat().map((object): [number, ObjectText] => [object, { text: "", boxes: [] }]),
  );
  const characters = engine.api.FPDFText_LoadPage(page);
  const count = fast.FPDFText_CountChars(characters);
  for (let position = 0; position < count; position++) {
    const found = texts.get(fast.FPDFText_GetTextObject(characters, position));
    if (!found) continue;
    const code = fast.FPDFText_GetUnicode(characters, position);
    const isUnknown =
      code <= 0 || code > 0x10ffff || fast.FPDFText_HasUnicodeMapError(characters, position) === 1;
    if (code === blank) continue;
    found.text += isUnknown ? unknown : String.fromCodePoint(code);
    found.boxes.push(boxOfLetter(engine, characters, position));
  }
  engine.api.FPDFText_ClosePage(characters);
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
