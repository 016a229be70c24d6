import { boundsOf, boxAround, type Character, type Line, type Rotation, wordOf } from "../model.ts";
import { foreignScriptOf, type Script } from "./fonts.ts";
import { type GivenText, preferDrawnText, type WithCopy } from "./given-text.ts";
import type { OwnText } from "./page.ts";
import {
  cornersOfLetter,
  objectsIn,
  objectsOf,
  objectsOfForm,
  pdfium,
  raw,
  readNumbers,
  readUtf16,
  sizeOf,
  type UserPoint,
  userToShown,
  widthOf,
} from "./pdfium.ts";
import { placeInPrint } from "./print.ts";

const TEXT_OBJECT = 1;
const INVISIBLE = 3;
const IMAGE_OBJECT = 3;
const FORM_OBJECT = 5;

/** Shares of a scan's area. It may carry some words of its own, such as a received stamp or a footer. */
const SCAN = { minImages: 0.25, maxWords: 0.03 };

/** Of text whose letters stand apart, in heights of the line: the widest gap, and how much gaps differ. Fewer are no sign. */
const [WIDEST_SPACING, UNEVEN_SPACING, MIN_SPACED_GAPS] = [0.6, 0.1, 3];
/** The same for letters in the cells of a form, from center to center, in font sizes. */
const [WIDEST_CELL, UNEVEN_CELLS] = [1.72, 0.05];

/** In heights of the line. Nearer letters belong to one word, unless a blank is written between them. */
const NARROWEST_BLANK = 0.1;

/** How far a letter that is drawn again lies from the first, in font sizes. Even two narrow letters are further apart. */
const SHADOW = 0.13;

/** How far letters such as "g" reach below the baseline, and how far print may lie beside its text, in heights of a line. */
const [DESCENT, NO_DESCENT, PRINT_MARGIN] = [0.25, 0.05, 0.1];

interface PlacedCharacter extends Character {
  textObject: number;
  /** On the baseline. Unlike the boxes, the origins of two letters are as far apart in italics as in other text. */
  origin: { x: number; y: number };
  fontSize: number;
  /**
   * What stands before it: a blank of the text, or one that PDFium guesses. Where a page's letters are drawn one by one and its
   * words lie below each other, it takes them for vertical writing, and ends a line after each letter.
   */
  blank?: "written" | "guessed";
}

interface PlacedLine {
  rotation: Rotation;
  characters: PlacedCharacter[];
  isVertical?: boolean;
}

/** Such as a place where a word may be broken. */
const isInvisible = /\p{Cf}/u;

/** PDFium gives rare characters in two halves. */
const isHalf = /\p{Cs}/u;

/** What some programs write for the letters of a ligature, whose bytes they have swapped or added up. */
const SWAPPED_LIGATURE = /^(?:昀[昀椀樀氀琀케툀]|琀[椀琀栀]|吀栀)$/;
const SWAPPED: Partial<Record<string, string>> = {
  昀: "f",
  椀: "i",
  樀: "j",
  氀: "l",
  琀: "t",
  栀: "h",
  吀: "T",
  케: "fi",
  툀: "fl",
};

/** Signs of dictionaries, such as "⼭". Many fonts draw them and letters such as "山" with one glyph, and tell the sign. */
const RADICAL = /[\u2e80-\u2fd5]/;
/** Those whose letters Unicode doesn't give, or gives in another form than fonts draw. */
const [OTHER_RADICALS, THEIR_LETTERS] = [
  "⺒⺓⺟⺠⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻨⻩⻫⻬⻭⻮⻯⻰⻱⻲⻳",
  "巳幺母民虎西见角贝车長长门青韦页风飞食马骨鬼鱼鸟麦黄斉齐歯齿竜龙龜亀龟",
];

/** Stands for another letter in each language. */
const DOOR = "⼾";

/** Numbers run from left to right. */
const isRightToLeft = /^(?!\p{N})[\p{scx=Arabic}\p{scx=Hebrew}]/u;

const MIXED_LINE = /^.*[\p{Script=Arabic}\p{Script=Hebrew}].*$/gmu;
const RIGHT_TO_LEFT_NAME =
  /[\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+(?: [\p{Script=Arabic}\p{Script=Hebrew}\p{M}]+)+/gu;
const LATIN_NAME = /\p{Script=Latin}[^\p{Script=Arabic}\p{Script=Hebrew}]*[\p{Script=Latin}\p{N}]/gu;

/** What PDFium makes of single characters, in order. */
const ORDERED_LETTERS = new Set([
  "لله",
  ...Array.from({ length: 0xfeff - 0xfb1d }, (_, index) =>
    String.fromCodePoint(0xfb1d + index).normalize("NFKC"),
  ),
]);

/** Characters. */
const LONG_LINE = 200;

const isWrittenDownward = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー、。「」]/u;

/**
 * A page's text in the order of its content. Text outside the page is left out.
 * @param withCopy loads the page once more
 */
export function readPdfText(page: number, withCopy: WithCopy): OwnText {
  const givenTexts = preferDrawnText(page, withCopy);
  const text = loadUpright(page);
  const { lines, hidden } = tellsLetters(text)
    ? readLines(page, text, givenTexts)
    : { lines: [], hidden: [] };
  pdfium.FPDFText_ClosePage(text);
  const { width, height } = sizeOf(page);
  const objects = objectsOf(page);
  const wordArea = lines
    .flatMap(({ words }) => words)
    .reduce((sum, { box }) => sum + box.width * box.height, 0);
  const isScan = lines.length
    ? wordArea < SCAN.maxWords * width * height && imageArea(objects) > SCAN.minImages * width * height
    : objects.length > 0;
  return { lines, isScan, hidden };
}

/** Some fonts only hold the shapes of their letters. */
function tellsLetters(text: number): boolean {
  const count = raw.FPDFText_CountChars(text);
  let unknown = 0;
  for (let index = 0; index < count; index++) unknown += raw.FPDFText_HasUnicodeMapError(text, index);
  return unknown <= count / 2;
}

/** The first script that the page writes in a font which neither the file nor PDFium has. */
export function findForeignScript(page: number): Script | undefined {
  // Looking for the fonts is faster than reading the text.
  if (!lacksFonts(page)) return undefined;
  const text = pdfium.FPDFText_LoadPage(page);
  const count = pdfium.FPDFText_CountChars(text);
  const hasForeign = [...new Set(wholeText(text))].some(foreignScriptOf);
  let script: Script | undefined;
  for (let index = 0; hasForeign && !script && index < count; index++) {
    const found = foreignScriptOf(characterAt(text, index));
    const object = found && pdfium.FPDFText_GetTextObject(text, index);
    if (object && !pdfium.FPDFFont_GetIsEmbedded(pdfium.FPDFTextObj_GetFont(object))) script = found;
  }
  pdfium.FPDFText_ClosePage(text);
  return script;
}

function wholeText(text: number): string {
  const count = pdfium.FPDFText_CountChars(text);
  return readUtf16(2 * count + 2, (out) => pdfium.FPDFText_GetText(text, 0, count, out));
}

/** Whether the file lacks a font of the page. */
function lacksFonts(page: number): boolean {
  return objectsIn(page).some(
    (object) =>
      raw.FPDFPageObj_GetType(object) === TEXT_OBJECT &&
      !raw.FPDFFont_GetIsEmbedded(raw.FPDFTextObj_GetFont(object)),
  );
}

/** PDFium orders text by its place on the page as shown, which reverses the lines of a page that lies sideways. */
function loadUpright(page: number): number {
  const text = pdfium.FPDFText_LoadPage(page);
  const count = pdfium.FPDFText_CountChars(text);
  const samples = [1, 2, 3, 4, 5].map((sixth) => {
    let index = Math.floor((count * sixth) / 6);
    // What PDFium makes up has no angle.
    while (pdfium.FPDFText_IsGenerated(text, index) === 1) index++;
    return quarterTurnsOf(text, index);
  });
  const [upright, shown] = [(4 - (samples.sort()[2] ?? 0)) % 4, pdfium.FPDFPage_GetRotation(page)];
  if (!count || upright === shown) return text;
  pdfium.FPDFText_ClosePage(text);
  pdfium.FPDFPage_SetRotation(page, upright);
  const reordered = pdfium.FPDFText_LoadPage(page);
  pdfium.FPDFPage_SetRotation(page, shown);
  return reordered;
}

/** A character's direction in user space, clockwise. */
const quarterTurnsOf = (text: number, index: number) =>
  Math.round(pdfium.FPDFText_GetCharAngle(text, index) / (Math.PI / 2)) % 4;

/** The text on the page, with words that its edge cuts, and what lies outside of it. */
function readLines(
  page: number,
  text: number,
  givenTexts: Map<number, GivenText>,
): Record<"lines" | "hidden", Line[]> {
  const toShown = userToShown(page);
  const size = sizeOf(page);
  const pageRotation = pdfium.FPDFPage_GetRotation(page);
  const lines: PlacedLine[] = [];
  let previous: PlacedCharacter | undefined;
  let blank: PlacedCharacter["blank"] = "written";
  const door = /[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(wholeText(text)) ? "戸" : "户";
  for (const index of orderForeignNames(text, [...readingOrder(text)])) {
    const value = valueAt(text, index).replace(DOOR, door);
    const textObject = raw.FPDFText_GetTextObject(text, index);
    const given = givenTexts.get(textObject);
    if (isInvisible.test(value) || given?.isRepeated) continue;
    if (/[\s\p{Cc}]/u.test(value)) {
      if (pdfium.FPDFText_IsGenerated(text, index) !== 1) blank = "written";
      blank ??= "guessed";
      continue;
    }
    const box = boxAround((given?.corners ?? cornersOf(text, index)).map(([x, y]) => toShown(x, y)));
    const rotation = (((quarterTurnsOf(text, index) + pageRotation) % 4) * 90) as Rotation;
    const character = {
      value,
      box,
      isShared: given?.corners && true,
      blank,
      textObject,
      origin: toShown(...originOf(text, index)),
      fontSize: fontSizeOf(text, index),
    };
    const line = lines.at(-1);
    const before = line?.characters.at(-1);
    if (line && before && isWrittenBelow(character, before)) {
      // In vertical writing, PDFium takes each character for a line.
      Object.assign(line, { rotation: 90, isVertical: true });
      line.characters.push({ ...character, blank: undefined });
    } else if (
      line?.rotation !== rotation ||
      line.isVertical ||
      !previous ||
      !isSameLine(previous, character, rotation)
    ) {
      lines.push({ rotation, characters: [character] });
    } else if (!isDrawnAgain(character, line)) line.characters.push(character);
    previous = character;
    blank = undefined;
  }
  const isOutside = ({ box }: Character) =>
    box.left > size.width || box.top > size.height || box.left < -box.width || box.top < -box.height;
  const parts = lines.map((line) => {
    const words = wordsOf(line);
    return { rotation: line.rotation, words, hidden: words.filter((word) => word.every(isOutside)) };
  });
  const linesOf = (choose: (part: (typeof parts)[number]) => Character[][]) =>
    parts
      .map((part) => ({ rotation: part.rotation, words: choose(part).map(wordOf) }))
      .filter(({ words }) => words.length > 0);
  return {
    lines: linesOf(({ words, hidden }) => words.filter((word) => !hidden.includes(word))),
    hidden: linesOf(({ hidden }) => hidden),
  };
}

/**
 * The places of a text's characters. PDFium reverses what runs from right to left, and with it the letters of a ligature,
 * which the file has in order.
 */
function* readingOrder(text: number): Generator<number> {
  const count = pdfium.FPDFText_CountChars(text);
  for (let first = 0, last = 0; first < count; first = last + 1) {
    last = endOfJoined(text, first);
    let letters = "";
    for (let index = first; last > first && index <= last; index++) letters += characterAt(text, index);
    const isOrdered = isInOrder(letters);
    for (let index = first; index <= last; index++) yield isOrdered ? index : first + last - index;
  }
}

/**
 * In a line from right to left, PDFium also reverses the parts of names in Latin letters, such as "Anna-Lena Ott". Each
 * part then lies before the last one. In a line from left to right, it reverses the words of names such as "محمد الملا".
 */
function orderForeignNames(text: number, order: number[]): number[] {
  const letters = order.map((index) => characterAt(text, index).charAt(0)).join("");
  for (const line of letters.matchAll(MIXED_LINE)) {
    for (const name of line[0].matchAll(LATIN_NAME)) {
      const first = line.index + name.index;
      const parts: { start: number; end: number; indexes: number[] }[] = [];
      for (const index of order.slice(first, first + name[0].length)) {
        const place = placeInLine(text, index);
        const part = parts.at(-1);
        if (part && place >= part.end) {
          part.end = place;
          part.indexes.push(index);
        } else parts.push({ start: place, end: place, indexes: [index] });
      }
      if (parts.every(({ end }, at) => at === 0 || end <= (parts[at - 1]?.start ?? 0)))
        order.splice(first, name[0].length, ...parts.reverse().flatMap(({ indexes }) => indexes));
    }
    for (const name of line[0].matchAll(RIGHT_TO_LEFT_NAME)) {
      const first = line.index + name.index;
      const parts = Array.from(name[0].matchAll(/ |[^ ]+/g), ({ 0: part, index }) =>
        order.slice(first + index, first + index + part.length),
      );
      const places = parts.flatMap(([start = 0], at) => (at % 2 ? [] : placeInLine(text, start)));
      if (places.every((place, at) => at === 0 || place > (places[at - 1] ?? 0)))
        order.splice(first, name[0].length, ...parts.reverse().flat());
    }
  }
  return order;
}

/** How far along its line a character starts, in user space. */
function placeInLine(text: number, index: number): number {
  const [x, y] = originOf(text, index);
  const angle = pdfium.FPDFText_GetCharAngle(text, index);
  return x * Math.cos(angle) - y * Math.sin(angle);
}

function isInOrder(joined: string): boolean {
  const letters = joined.replace(/[\p{M}\u0674]/gu, "");
  return letters.length < 2 || ORDERED_LETTERS.has(letters);
}

/** The last of the letters from right to left that belong to one glyph. */
function endOfJoined(text: number, first: number): number {
  let last = first;
  for (let next = first + 1; isRightToLeft.test(characterAt(text, last)); next++) {
    const isLetter = isRightToLeft.test(characterAt(text, next));
    if (!(isLetter || characterAt(text, next) === " ") || !isSameGlyph(text, first, next)) break;
    if (isLetter) last = next;
  }
  return last;
}

/** Whether two characters are letters of one ligature, or of a text that the file gives for a whole word. */
function isSameGlyph(text: number, one: number, other: number): boolean {
  if (raw.FPDFText_GetTextObject(text, one) !== raw.FPDFText_GetTextObject(text, other)) return false;
  const [[x, y], [otherX, otherY]] = [originOf(text, one), originOf(text, other)];
  return x === otherX && y === otherY;
}

/** In user space. */
const originOf = (text: number, index: number): UserPoint => toPage(text, index)(...givenOrigin(text, index));

/** Opposite corners of a character's box, in user space. */
function cornersOf(text: number, index: number): UserPoint[] {
  const object = raw.FPDFText_GetTextObject(text, index);
  if (isRecognized(object)) return cornersOfPrint(text, index);
  const move = toPage(text, index);
  return cornersOfLetter(text, index).map((corner) => move(...corner));
}

/** Whether a text object is the invisible text of a scan. */
const isRecognized = (object: number): boolean =>
  object !== 0 && raw.FPDFTextObj_GetTextRenderMode(object) === INVISIBLE;

function givenCorners(text: number, index: number): UserPoint[] {
  const [left, top, right, bottom] = readNumbers("float", (out) =>
    pdfium.FPDFText_GetLooseCharBox(text, index, out),
  );
  const move = toPage(text, index);
  return [move(left, top), move(right, bottom)];
}

/**
 * Text recognition lays invisible words over the print of a scan. Often their font has no shapes: all its letters have one
 * width and end on the baseline, and a word is as wide as its print only with the blank after it.
 */
function cornersOfPrint(text: number, index: number): UserPoint[] {
  const [a, b, c, d] = readNumbers("float", (out) => pdfium.FPDFText_GetMatrix(text, index, out));
  const [width, height] = [Math.hypot(a, b), Math.hypot(c, d)];
  const corners = givenCorners(text, index);
  const [x, y] = originOf(text, index);
  const alongLine = ([left, top]: UserPoint) => ((left - x) * a + (top - y) * b) / width;
  const ups = corners.map(([left, top]) => ((left - x) * c + (top - y) * d) / height);
  const highest = Math.max(...ups);
  const hasShapes = Math.min(...ups) < -NO_DESCENT * highest;
  if (hasShapes || !(width > 0 && highest > 0)) return corners;

  let [from, to] = [Math.min(...corners.map(alongLine)), Math.max(...corners.map(alongLine))];
  const letters = lettersOfWord(text, index);
  if (letters.length) {
    const starts = letters.map((at) => Math.min(...givenCorners(text, at).map(alongLine)));
    const start = Math.min(...starts);
    const values = letters.map((at) => characterAt(text, at));
    const [first, last] = placeInPrint(values, starts.filter((one) => one < from).length);
    const length = widthOf(raw.FPDFText_GetTextObject(text, index)) * width;
    [from, to] = [start + first * length, start + last * length];
  }
  const margin = PRINT_MARGIN * highest;
  return [
    [from - margin, highest],
    [to + margin, -DESCENT * highest],
  ].map(([along = 0, up = 0]) => [
    x + (along * a) / width + (up * c) / height,
    y + (along * b) / width + (up * d) / height,
  ]);
}

/** The places of a word's letters, if it is all that its text object holds. */
function lettersOfWord(text: number, index: number): number[] {
  const object = raw.FPDFText_GetTextObject(text, index);
  const isIn = (other: number) => raw.FPDFText_GetTextObject(text, other) === object;
  const isLetter = (other: number) => isIn(other) && characterAt(text, other) !== " ";
  let [first, last] = [index, index];
  while (isLetter(first - 1)) first--;
  while (isLetter(last + 1)) last++;
  if (isIn(first - 1) || isIn(last + 2)) return [];
  return Array.from({ length: last + 1 - first }, (_, at) => first + at);
}

function givenOrigin(text: number, index: number): UserPoint {
  const [x, y] = readNumbers("double", (out) => pdfium.FPDFText_GetCharOrigin(text, index, out, out + 8));
  return [x, y];
}

/**
 * Where the file gives the text of a letter, such as a ligature's, PDFium places it as if the form that holds it weren't
 * moved or turned.
 */
function toPage(text: number, index: number): (x: number, y: number) => UserPoint {
  const stay = (x: number, y: number): UserPoint => [x, y];
  const [x, y] = givenOrigin(text, index);
  const [a, b, c, d, e, f] = readNumbers("float", (out) => pdfium.FPDFText_GetMatrix(text, index, out));
  const object = x === e && y === f ? 0 : raw.FPDFText_GetTextObject(text, index);
  if (!object) return stay;
  const own = readNumbers("float", (out) => pdfium.FPDFPageObj_GetMatrix(object, out));
  if (x !== own[4] || y !== own[5]) return stay;
  const determinant = own[0] * own[3] - own[1] * own[2];
  return (left, top) => {
    const along = (own[3] * (left - x) - own[2] * (top - y)) / determinant;
    const up = (own[0] * (top - y) - own[1] * (left - x)) / determinant;
    return [a * along + c * up + e, b * along + d * up + f];
  };
}

/** In user space. Of a font that is drawn narrower, its size across. */
function fontSizeOf(text: number, index: number): number {
  const [a, b, c, d] = readNumbers("float", (out) => pdfium.FPDFText_GetMatrix(text, index, out));
  return Math.abs(pdfium.FPDFText_GetFontSize(text, index)) * Math.min(Math.hypot(a, b), Math.hypot(c, d));
}

/**
 * Shadows and outlines are often the same text, drawn again beside itself. Its place then holds both. Equal letters of one
 * text may be as close: in a ligature they share their place, and in "محمد" one may stand above the other.
 */
function isDrawnAgain(
  { value, box, textObject, origin, fontSize }: PlacedCharacter,
  { characters }: PlacedLine,
): boolean {
  if (isHalf.test(value)) return false;
  const twin = characters
    .slice(-LONG_LINE)
    .findLast(
      (other) =>
        other.value === value &&
        other.textObject !== textObject &&
        Math.max(Math.abs(other.origin.x - origin.x), Math.abs(other.origin.y - origin.y)) <
          SHADOW * fontSize,
    );
  if (twin) twin.box = boundsOf([twin.box, box]);
  return twin !== undefined;
}

function wordsOf({ characters, rotation }: PlacedLine): Character[][] {
  const [start, length, height] =
    rotation % 180 ? (["top", "height", "width"] as const) : (["left", "width", "height"] as const);
  const distances = characters.map(({ box, fontSize }, index): Distance => {
    const before = characters[index - 1]?.box ?? box;
    const between = Math.abs(box[start] + box[length] / 2 - before[start] - before[length] / 2);
    return {
      gap: (between - (box[length] + before[length]) / 2) / box[height],
      step: between / fontSize,
    };
  });
  const words: Character[][] = [];
  for (const [index, { value, box, isShared, blank, textObject }] of characters.entries()) {
    const margins = isRecognized(textObject) ? 2 * PRINT_MARGIN : 0;
    const isApart = blank === "written" || (distances[index]?.gap ?? 0) >= NARROWEST_BLANK - margins;
    if (index === 0 || (blank && isApart && !isLetterSpacing(characters, distances, index))) words.push([]);
    words.at(-1)?.push({ value, box, isShared });
  }
  return words;
}

/** Between a character and the one before it. */
interface Distance {
  /** In heights of the line. */
  gap: number;
  /** From center to center, in font sizes. */
  step: number;
}

/** Where letters stand apart, PDFium guesses a blank after each. But then several in a row are alike, also in cells of a form. */
function isLetterSpacing(characters: PlacedCharacter[], distances: Distance[], index: number): boolean {
  // Forms draw the letters in their cells one by one.
  const isAlone = (at: number) =>
    [at - 1, at + 1].every((beside) => characters[beside]?.textObject !== characters[at]?.textObject);
  const isInRow = (isAlike: (own: Distance, other: Distance, at: number) => boolean) => {
    const own = distances[index];
    const isPart = (at: number) => {
      const other = at > 0 && characters[at]?.blank !== "written" && distances[at];
      return own && other && isAlike(own, other, at);
    };
    if (!isPart(index)) return false;
    let [first, last] = [index, index];
    while (isPart(first - 1)) first--;
    while (isPart(last + 1)) last++;
    return last - first + 1 >= MIN_SPACED_GAPS;
  };
  return (
    isInRow((own, other) => own.gap <= WIDEST_SPACING && Math.abs(other.gap - own.gap) < UNEVEN_SPACING) ||
    isInRow(
      (own, other, at) =>
        isAlone(at - 1) &&
        isAlone(at) &&
        own.step <= WIDEST_CELL &&
        Math.min(own.gap, other.gap) >= NARROWEST_BLANK &&
        Math.abs(other.step - own.step) < UNEVEN_CELLS,
    )
  );
}

/** A control character in place of a glyph whose meaning the font doesn't tell, such as a ligature's. */
function valueAt(text: number, index: number): string {
  if (pdfium.FPDFText_IsHyphen(text, index) === 1) return "-";
  const value = characterAt(text, index);
  if (RADICAL.test(value) && value !== DOOR) return letterOf(value);
  const letters = SWAPPED[value];
  const pairs = letters ? [characterAt(text, index - 1) + value, value + characterAt(text, index + 1)] : [];
  if (letters && pairs.some((pair) => SWAPPED_LIGATURE.test(pair))) return letters;
  return /\p{Cc}/u.test(value) && pdfium.FPDFText_HasUnicodeMapError(text, index) === 1 ? "\ufffd" : value;
}

function letterOf(radical: string): string {
  const at = OTHER_RADICALS.indexOf(radical);
  return at < 0 ? radical.normalize("NFKC") : THEIR_LETTERS.charAt(at);
}

function characterAt(text: number, index: number): string {
  const code = pdfium.FPDFText_GetUnicode(text, index);
  return code >= 0 && code <= 0x10ffff ? String.fromCodePoint(code) : "\ufffd";
}

/** Whether a character of a script that is also written downward follows another in its column. */
function isWrittenBelow(character: Character, before: Character): boolean {
  if (!isWrittenDownward.test(character.value) || !isWrittenDownward.test(before.value)) return false;
  const [a, b] = [before.box, character.box];
  const step = b.top - a.top;
  return (
    Math.abs(b.left + b.width / 2 - a.left - a.width / 2) < a.width / 4 &&
    step > 0.6 * a.height &&
    step < 1.6 * a.height
  );
}

/**
 * PDFium's own line breaks are unreliable in rotated text, so the places decide. Where the file gives the text of
 * a letter, its box is as low as the letter, and that of the last one in "علي" lies below the others.
 */
function isSameLine(one: PlacedCharacter, other: PlacedCharacter, rotation: Rotation): boolean {
  const [across, start, extent] =
    rotation % 180 ? (["x", "left", "width"] as const) : (["y", "top", "height"] as const);
  if (Math.abs(one.origin[across] - other.origin[across]) < SHADOW * other.fontSize) return true;
  const [a, b] = [one.box, other.box];
  const overlap = Math.min(a[start] + a[extent], b[start] + b[extent]) - Math.max(a[start], b[start]);
  return overlap >= Math.min(a[extent], b[extent]) / 2;
}

/** Scanners cut a page into strips, and stamping tools wrap it in a form, so all images at all depths count. */
function imageArea(objects: number[]): number {
  let area = 0;
  for (const object of objects) {
    const type = pdfium.FPDFPageObj_GetType(object);
    if (type !== IMAGE_OBJECT && type !== FORM_OBJECT) continue;
    const [a, b, c, d] = readNumbers("float", (out) => pdfium.FPDFPageObj_GetMatrix(object, out));
    area += Math.abs(a * d - b * c) * (type === IMAGE_OBJECT ? 1 : imageArea(objectsOfForm(object)));
  }
  return area;
}
