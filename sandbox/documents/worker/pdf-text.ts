import { type Box, boxAround, type Character, type Line, type Rotation, wordOf } from "../model.ts";
import { foreignScriptOf, type Script } from "./fonts.ts";
import type { OwnText } from "./page.ts";
import { pdfium, readNumbers, sizeOf, userToShown } from "./pdfium.ts";

const IMAGE_OBJECT = 3;
const FORM_OBJECT = 5;

/** Shares of a scan's area. It may carry some words of its own, such as a received stamp or a footer. */
const SCAN = { minImages: 0.25, maxWords: 0.03 };

/** The share of a page from which a picture may hold words that matter. A letterhead's logo is smaller. */
const PICTURE = 0.03;

const isWrittenDownward = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー、。「」]/u;

/** A page's text in the order of its content. Text outside the page is left out. */
export function readPdfText(page: number): OwnText {
  const text = loadUpright(page);
  const { lines, hasOthers } = readLines(page, text);
  const hidden = hasOthers ? readLines(page, text, true).lines : [];
  pdfium.FPDFText_ClosePage(text);
  const { width, height } = sizeOf(page);
  const objects = Array.from({ length: pdfium.FPDFPage_CountObjects(page) }, (_, index) =>
    pdfium.FPDFPage_GetObject(page, index),
  );
  const wordArea = lines
    .flatMap(({ words }) => words)
    .reduce((sum, { box }) => sum + box.width * box.height, 0);
  const pictures = imageArea(objects) / (width * height);
  const isScan = lines.length
    ? wordArea < SCAN.maxWords * width * height && pictures > SCAN.minImages
    : objects.length > 0;
  return { lines, isScan, hasPictures: pictures > PICTURE, hidden };
}

/** The first script that the page writes in a font which neither the file nor PDFium has. */
export function findForeignScript(page: number): Script | undefined {
  const text = pdfium.FPDFText_LoadPage(page);
  let script: Script | undefined;
  for (let index = 0; !script && index < pdfium.FPDFText_CountChars(text); index++) {
    const found = foreignScriptOf(characterAt(text, index));
    const object = found && pdfium.FPDFText_GetTextObject(text, index);
    if (object && !pdfium.FPDFFont_GetIsEmbedded(pdfium.FPDFTextObj_GetFont(object))) script = found;
  }
  pdfium.FPDFText_ClosePage(text);
  return script;
}

/** PDFium orders text by its place on the page as shown, which reverses the lines of a page that lies sideways. */
function loadUpright(page: number): number {
  const text = pdfium.FPDFText_LoadPage(page);
  const count = pdfium.FPDFText_CountChars(text);
  const samples = [1, 2, 3, 4, 5].map((sixth) => quarterTurnsOf(text, Math.floor((count * sixth) / 6)));
  const [upright, shown] = [(4 - (samples.sort()[2] ?? 0)) % 4, pdfium.FPDFPage_GetRotation(page)];
  if (!count || upright === shown) return text;
  pdfium.FPDFText_ClosePage(text);
  pdfium.FPDFPage_SetRotation(page, upright);
  const reordered = pdfium.FPDFText_LoadPage(page);
  pdfium.FPDFPage_SetRotation(page, shown);
  return reordered;
}

/** A character's direction in user space, clockwise. */
function quarterTurnsOf(text: number, index: number): number {
  return Math.round(pdfium.FPDFText_GetCharAngle(text, index) / (Math.PI / 2)) % 4;
}

/** The text on the page, or what lies outside of it. */
function readLines(page: number, text: number, isHidden = false): { lines: Line[]; hasOthers: boolean } {
  const toShown = userToShown(page);
  const size = sizeOf(page);
  const pageRotation = pdfium.FPDFPage_GetRotation(page);
  const lines: { rotation: Rotation; words: Character[][]; isVertical?: boolean }[] = [];
  let previous: Box | undefined;
  let isWordEnd = true;
  let hasOthers = false;
  const count = pdfium.FPDFText_CountChars(text);
  for (let index = 0; index < count; index++) {
    const value = pdfium.FPDFText_IsHyphen(text, index) === 1 ? "-" : characterAt(text, index);
    if (/[\s\p{Cc}]/u.test(value)) {
      isWordEnd = true;
      continue;
    }
    const [left, top, right, bottom] = readNumbers("float", (out) =>
      pdfium.FPDFText_GetLooseCharBox(text, index, out),
    );
    const box = boxAround([toShown(left, top), toShown(right, bottom)]);
    const isOutside =
      box.left > size.width || box.top > size.height || box.left < -box.width || box.top < -box.height;
    if (isOutside !== isHidden) {
      hasOthers = true;
      continue;
    }
    const rotation = (((quarterTurnsOf(text, index) + pageRotation) % 4) * 90) as Rotation;
    const line = lines.at(-1);
    const [before] = line?.words.at(-1)?.slice(-1) ?? [];
    if (line && before && isWrittenBelow({ value, box }, before)) {
      // In vertical writing, PDFium takes each character for a line.
      Object.assign(line, { rotation: 90, isVertical: true });
      line.words.at(-1)?.push({ value, box });
    } else if (line?.isVertical) lines.push({ rotation, words: [[{ value, box }]] });
    else if (line?.rotation !== rotation || !previous || !isSameLine(previous, box, rotation)) {
      lines.push({ rotation, words: [[{ value, box }]] });
    } else if (isWordEnd) line.words.push([{ value, box }]);
    else line.words.at(-1)?.push({ value, box });
    previous = box;
    isWordEnd = false;
  }
  return { lines: lines.map(({ rotation, words }) => ({ rotation, words: words.map(wordOf) })), hasOthers };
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

/** PDFium's own line breaks are unreliable in rotated text, so the boxes decide. */
function isSameLine(a: Box, b: Box, rotation: Rotation): boolean {
  const [start, extent] = rotation % 180 ? (["left", "width"] as const) : (["top", "height"] as const);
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

function objectsOfForm(form: number): number[] {
  return Array.from({ length: pdfium.FPDFFormObj_CountObjects(form) }, (_, index) =>
    pdfium.FPDFFormObj_GetObject(form, index),
  );
}
