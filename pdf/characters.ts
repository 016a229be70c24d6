import { applyToPoint, compose, invert, type Matrix, type Point } from "#base/matrix";
import { type Bounds, type Engine, enclose, invisible } from "./engine.ts";
import { fontNeededFor } from "./fonts.ts";
import { boxOfLetter, type GivenText, widthOf } from "./given-text.ts";
import { isInOrder, isRadical, isRightToLeft, letterOf, orderNames, placeInPrint } from "./letters.ts";
import { mapBounds } from "./links.ts";

/**
 * Of text whose letters stand apart, in heights of a character: the widest gap, and how much gaps differ. Fewer gaps
 * are no sign.
 */
const [widestSpacing, unevenSpacing, minSpacedGaps] = [0.6, 0.1, 3];
/** The same for letters in the cells of a form, from center to center, in font sizes. */
const [widestCell, unevenCells] = [1.72, 0.05];

/** In heights of a character. Nearer letters belong to one word, unless a blank is written between them. */
const narrowestBlank = 0.1;

/** In font sizes. Letters that are written downward are closer to each other. */
const fieldDistance = 1.6;

/** A page's text as it passes between threads. */
export interface PackedText {
  text: string;
  /**
   * Of each UTF-16 unit the x and y of four corners: lower left, lower right, upper right and upper left of a letter that stands
   * upright. NaN for white space. Empty where only the text was asked for.
   */
  corners: Float32Array;
}

/** UTF-16 units of a text. */
export interface TextRange {
  start: number;
  length: number;
}

/** Between a character at a position and the next one. */
interface Gap {
  /** In heights of a character. */
  size: number;
  /** From center to center, in font sizes. */
  step: number;
  position: number;
  next: number;
}

/** The most letters of a ligature, after which they may be drawn again. */
const ligatureLength = 4;

/** Characters. */
const longLine = 200;

/** How far a letter that is drawn again lies from the first, in font sizes. Even two narrow letters are further apart. */
const shadow = 0.13;

const [newLine, blank] = [10, 32];
/** Of a text, for one character: a hyphen and the end of a line, after the end of a field. */
const mostUnits = 3;
const utf16 = new TextDecoder("utf-16le");

/** How far letters such as "g" reach below the baseline, and how far print may lie beside its text, in heights of a line. */
const [descent, noDescent, printMargin] = [0.25, 0.05, 0.1];

/**
 * PDFium's list of a page's characters. It finds lines as the page is shown, and fails on those that lie
 * on a side or upside down. So this turns the page as most of its text runs.
 */
function loadUpright({ api: pdfium, fast }: Engine, page: number): number {
  const shown = pdfium.FPDFPage_GetRotation(page);
  const load = (rotation: number) => {
    pdfium.FPDFPage_SetRotation(page, rotation);
    const characters = pdfium.FPDFText_LoadPage(page);
    pdfium.FPDFPage_SetRotation(page, shown);
    return characters;
  };
  const characters = load(0);
  const count = fast.FPDFText_CountChars(characters);
  const samples = [1, 2, 3, 4, 5].map((sixth) => {
    let position = Math.floor((count * sixth) / 6);
    // What PDFium makes up has no angle.
    while (fast.FPDFText_IsGenerated(characters, position) === 1) position++;
    const angle = fast.FPDFText_GetCharAngle(characters, position);
    return Math.round(angle / (Math.PI / 2)) % 4;
  });
  const clockwiseTurns = samples.sort()[2] ?? 0;
  if (count === 0 || clockwiseTurns === 0) return characters;
  pdfium.FPDFText_ClosePage(characters);
  return load(4 - clockwiseTurns);
}

/** The text of one page. A character is known by its position in PDFium's list. */
export class PageCharacters {
  readonly #fast: Engine["fast"];
  readonly #characters: number;
  readonly #count: number;
  readonly #codes: Int32Array;
  /** Whether there are only English letters, which PDFium has in order. */
  #isPlain = true;
  /** Of each character that is drawn several times: its other drawings. */
  readonly #copies = new Map<number, number[]>();
  readonly #moves = new Map<number, Matrix | undefined>();

  /** @param givenTexts by object */
  constructor(
    private readonly engine: Engine,
    page: number,
    private readonly givenTexts: Map<number, GivenText>,
  ) {
    const characters = loadUpright(engine, page);
    this.#characters = characters;
    this.#fast = engine.fast;
    this.#count = this.#fast.FPDFText_CountChars(characters);
    this.#codes = new Int32Array(this.#count);
    for (let position = 0; position < this.#count; position++) {
      const code = this.#fast.FPDFText_GetUnicode(characters, position);
      this.#codes[position] = code;
      if (code > 126 || (code < 32 && code !== 10 && code !== 13)) this.#isPlain = false;
    }
  }

  close(): void {
    this.engine.api.FPDFText_ClosePage(this.#characters);
  }

  /** 0 beside the text, as PDFium has it. */
  #codeAt(position: number): number {
    return this.#codes[position] ?? 0;
  }

  get tellLetters(): boolean {
    let unknown = 0;
    for (let position = 0; position < this.#count; position++)
      unknown += this.#fast.FPDFText_HasUnicodeMapError(this.#characters, position);
    return unknown <= this.#count / 2;
  }

  /** What letters need that neither the file nor PDFium has. */
  fontsNeeded(): NonNullable<ReturnType<typeof fontNeededFor>>[] {
    if (this.#isPlain) return [];
    return [...this.#codes].flatMap((code, position) => {
      const need = code > 127 && code <= 0x10ffff ? fontNeededFor(String.fromCodePoint(code)) : undefined;
      const object = need ? this.#objectAt(position) : 0;
      const font = object ? this.#fast.FPDFTextObj_GetFont(object) : 0;
      return need && font && !this.#fast.FPDFFont_GetIsEmbedded(font) ? [need] : [];
    });
  }

  /**
   * Without `toWorld` only the text, in a fraction of the time.
   * @param ranges of the text, if the places of all others aren't needed
   */
  read(toWorld?: Matrix, ranges?: TextRange[]): PackedText {
    this.#copies.clear();
    const order = this.#isPlain ? undefined : this.#readingOrder();
    const units = new Uint16Array(mostUnits * this.#count);
    /** The character that each unit stands for. */
    const positions = new Uint32Array(units.length);
    let length = 0;
    const add = (unit: number, position: number) => {
      units[length] = unit;
      positions[length++] = position;
    };
    /** The latest letter in the text, its object, and the unit that a letter before the current one has drawn again. */
    let [previous, previousObject, original] = [-1, 0, -1];
    for (let at = 0; at < this.#count; at++) {
      const position = order?.[at] ?? at;
      const code = this.#codeAt(position);
      // Most characters are such, and go without a string of their own.
      const isPlain = code > blank && code < 127 && this.givenTexts.size === 0;
      const letters = isPlain ? "" : this.#unitsAt(position);
      if (!isPlain && (letters === "" || (/^[ \n]$/.test(letters) && this.#isInWord(position)))) continue;
      // The blanks of a text that is drawn again are there already.
      if (code === blank && original >= 0 && original + 1 < length && units[original + 1] === blank) continue;
      const isLetter = isPlain || !/^\s$/.test(letters);
      const object = isLetter ? this.#objectAt(position) : previousObject;
      if (isLetter && (object !== previousObject || original >= 0)) {
        original = this.#findOriginal(position, positions.subarray(0, length), original);
        previousObject = object;
        if (original >= 0) {
          const first = positions[original] as number;
          this.#copies.set(first, [...(this.#copies.get(first) ?? []), position]);
          continue;
        }
        if (previous >= 0 && (units[length - 1] ?? 0) > blank && this.#isInOtherField(previous, position))
          add(newLine, position);
      }
      if (isLetter) previous = position;
      if (isPlain) add(code, position);
      else for (let unit = 0; unit < letters.length; unit++) add(letters.charCodeAt(unit), position);
    }
    const text = utf16.decode(units.subarray(0, length));
    return {
      text,
      corners: toWorld ? this.#cornersOf(text, positions, toWorld, ranges) : new Float32Array(),
    };
  }

  /** PDFium reverses what runs from right to left, and with it the letters of a ligature, which the file has in order. */
  #readingOrder(): number[] {
    const order: number[] = [];
    for (let first = 0, last = 0; first < this.#count; first = last + 1) {
      last = this.#endOfJoined(first);
      let letters = "";
      for (let position = first; last > first && position <= last; position++)
        letters += this.#characterAt(position);
      const isOrdered = isInOrder(letters);
      for (let position = first; position <= last; position++)
        order.push(isOrdered ? position : first + last - position);
    }
    orderNames(
      order,
      (position) => this.#characterAt(position).charAt(0),
      (position) => this.#placeInLine(position),
    );
    return order;
  }

  /** How far along its line a character starts, in user space. */
  #placeInLine(position: number): number {
    const { x, y } = this.#originAt(position);
    const angle = this.#fast.FPDFText_GetCharAngle(this.#characters, position);
    return x * Math.cos(angle) - y * Math.sin(angle);
  }

  /** The last of the letters from right to left that belong to one glyph. */
  #endOfJoined(first: number): number {
    let last = first;
    for (let next = first + 1; isRightToLeft.test(this.#characterAt(last)); next++) {
      const isLetter = isRightToLeft.test(this.#characterAt(next));
      if (!(isLetter || this.#characterAt(next) === " ") || !this.#isSameGlyph(first, next)) break;
      if (isLetter) last = next;
    }
    return last;
  }

  /** What a character is in the text: nothing for one that doesn't show, and a new line after a hyphen that ends one. */
  #unitsAt(position: number): string {
    if (this.#givenTextAt(position)?.isRepeated) return "";
    const code = this.#codeAt(position);
    // Nearly all, and quickly done.
    if (code >= 32 && code < 127) return String.fromCharCode(code);
    if (this.#fast.FPDFText_IsHyphen(this.#characters, position) === 1) return "-\n";
    const character = this.#characterAt(position);
    if (isRadical.test(character)) return letterOf(character, () => this.#hasKana());
    if (!/[\p{Cc}\p{Cf}]/u.test(character) || character === "\n") return character;
    // A glyph whose meaning the font doesn't tell, such as a ligature's.
    const isUnknown = this.#fast.FPDFText_HasUnicodeMapError(this.#characters, position) === 1;
    return isUnknown ? "\ufffd" : "";
  }

  #hasKana(): boolean {
    return [...this.#codes.keys()].some((position) =>
      /[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(this.#characterAt(position)),
    );
  }

  #characterAt(position: number): string {
    const code = this.#codeAt(position);
    return String.fromCodePoint(code >= 0 && code <= 0x10ffff ? code : 0xfffd);
  }

  /**
   * Shadows and outlines are often the same text, drawn again beside itself. Gives where the text has the same letter, or -1.
   * @param latest where it has the letter before, if that is drawn again, too
   */
  #findOriginal(position: number, text: Uint32Array, latest: number): number {
    const next = latest + 1;
    for (const unit of latest < 0 ? [] : [next, next + 1])
      if (unit < text.length && this.#isDrawnAgain(text[unit] as number, position)) return unit;
    // A whole word is drawn again from its start.
    const goesOn = this.#placeInLine(position) > this.#placeInLine(text.at(-1) ?? position);
    const first = Math.max(0, text.length - (goesOn ? ligatureLength : longLine));
    for (let unit = text.length - 1; unit >= first; unit--)
      if (this.#isDrawnAgain(text[unit] as number, position)) return unit;
    return -1;
  }

  /**
   * Equal letters of one text may be as close as drawings of one letter: in a ligature they share their place, and in
   * "محمد" one may stand above the other.
   */
  #isDrawnAgain(original: number, position: number): boolean {
    const code = this.#codeAt(position);
    const isHalf = code >= 0xd800 && code < 0xe000;
    if (this.#codeAt(original) !== code || code <= 32 || isHalf) return false;
    if (this.#objectAt(original) === this.#objectAt(position)) return false;
    const [from, to] = [this.#originAt(original), this.#originAt(position)];
    return Math.max(Math.abs(from.x - to.x), Math.abs(from.y - to.y)) < shadow * this.#fontSizeAt(position);
  }

  /** Whether two characters are letters of one ligature, or of a text that the file gives for a whole word. */
  #isSameGlyph(one: number, other: number): boolean {
    if (this.#objectAt(one) !== this.#objectAt(other)) return false;
    const [{ x, y }, second] = [this.#originAt(one), this.#originAt(other)];
    return x === second.x && y === second.y;
  }

  #givenTextAt(position: number): GivenText | undefined {
    return this.givenTexts.size > 0 ? this.givenTexts.get(this.#objectAt(position)) : undefined;
  }

  #objectAt(position: number): number {
    return this.#fast.FPDFText_GetTextObject(this.#characters, position);
  }

  /** Unlike the boxes, origins of neighbors are as far apart in italics as in other text. */
  #originAt(position: number): Point {
    const origin = this.#givenOriginAt(position);
    const move = this.#moveOf(position);
    return move ? applyToPoint(move, origin) : origin;
  }

  #givenOriginAt(position: number): Point {
    const { output } = this.engine;
    this.#fast.FPDFText_GetCharOrigin(this.#characters, position, output, output + 8);
    const [x = 0, y = 0] = this.engine.doubles;
    return { x, y };
  }

  /**
   * Where the file gives the text of a letter, such as a ligature's, PDFium places it as if the form that holds it weren't
   * moved or turned. This tells where the letter really is.
   */
  #moveOf(position: number): Matrix | undefined {
    const object = this.#objectAt(position);
    if (!object || this.#moves.has(object)) return this.#moves.get(object);
    const { x, y } = this.#givenOriginAt(position);
    this.#fast.FPDFPageObj_GetMatrix(object, this.engine.output);
    const own = this.#writtenMatrix();
    const onPage = this.#matrixAt(position);
    const isMoved = x === own.e && y === own.f && (x !== onPage.e || y !== onPage.f);
    const move = isMoved ? compose(onPage, invert(own)) : undefined;
    this.#moves.set(object, move);
    return move;
  }

  #matrixAt(position: number): Matrix {
    this.#fast.FPDFText_GetMatrix(this.#characters, position, this.engine.output);
    return this.#writtenMatrix();
  }

  #writtenMatrix(): Matrix {
    const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = this.engine.floats;
    return { a, b, c, d, e, f };
  }

  /** In user space. Of a font that is drawn narrower, its size across. */
  #fontSizeAt(position: number): number {
    const { a, b, c, d } = this.#matrixAt(position);
    const size = Math.abs(this.#fast.FPDFText_GetFontSize(this.#characters, position));
    return size * Math.min(Math.hypot(a, b), Math.hypot(c, d));
  }

  /**
   * Where letters stand apart, PDFium makes up a blank after each. But then several in a row are alike, also in cells of a form.
   * Where they are drawn one by one and the words of a page lie below each other, it takes them for vertical writing, and ends a
   * line after each.
   */
  #isInWord(position: number): boolean {
    if (!this.#isMadeUp(position)) return false;
    // Only letters that are drawn one by one are taken for lines.
    if (this.#codeAt(position) === 10) {
      const next = this.#writtenFrom(position, 1);
      const object = this.#objectAt(next);
      if (next >= this.#count || (object && object === this.#objectAt(next + 1))) return false;
    }
    const start = this.#writtenFrom(position, -1);
    const gap = this.#gapAfter(start);
    if (gap.size < narrowestBlank) return true;
    const isInRow = (isAlike: (other: Gap) => boolean) => {
      if (!isAlike(gap)) return false;
      let count = 1;
      for (let at = gap.next; count < minSpacedGaps; count++) {
        const following = this.#gapAfter(at);
        if (!isAlike(following)) break;
        at = following.next;
      }
      for (let next = start; count < minSpacedGaps; count++) {
        const before = this.#writtenFrom(next, -1);
        if (!isAlike(this.#gapAfter(before))) break;
        next = before;
      }
      return count >= minSpacedGaps;
    };
    return (
      (gap.size < widestSpacing && isInRow(({ size }) => Math.abs(size - gap.size) < unevenSpacing)) ||
      (gap.step < widestCell &&
        isInRow(
          ({ size, step, position: from, next }) =>
            size >= narrowestBlank &&
            Math.abs(step - gap.step) < unevenCells &&
            this.#isAlone(from) &&
            this.#isAlone(next),
        ))
    );
  }

  /** Forms draw the letters in their cells one by one. */
  #isAlone(position: number): boolean {
    const isOther = (step: 1 | -1) =>
      this.#objectAt(this.#writtenFrom(position, step)) !== this.#objectAt(position);
    return isOther(1) && isOther(-1);
  }

  #isMadeUp(position: number): boolean {
    return this.#fast.FPDFText_IsGenerated(this.#characters, position) === 1;
  }

  /** The next character after or before a position that isn't made up. */
  #writtenFrom(position: number, step: 1 | -1): number {
    let next = position + step;
    while (this.#isMadeUp(next)) next += step;
    return next;
  }

  /** Endless at the end of a line and at a blank of the text. */
  #gapAfter(position: number): Gap {
    const next = this.#writtenFrom(position, 1);
    const endsLine = next - position > 2 && !this.#isOnLine(position, next);
    if (
      position < 0 ||
      next >= this.#count ||
      endsLine ||
      this.#codeAt(position) <= blank ||
      this.#codeAt(next) <= blank
    )
      return { size: Number.POSITIVE_INFINITY, step: Number.POSITIVE_INFINITY, position, next };
    const [one, other] = [this.#boxAt(position), this.#boxAt(next)];
    const across = Math.max(other.left - one.right, one.left - other.right);
    const along = Math.max(other.bottom - one.top, one.bottom - other.top);
    const height = across > along ? one.top - one.bottom : one.right - one.left;
    const width = across > along ? one.right - one.left : one.top - one.bottom;
    const nextWidth = across > along ? other.right - other.left : other.top - other.bottom;
    const gap = Math.max(across, along);
    return {
      size: gap / height,
      step: (gap + (width + nextWidth) / 2) / this.#fontSizeAt(next),
      position,
      next,
    };
  }

  /** PDFium parts texts by their places within their fields, which may be alike. */
  #isInOtherField(one: number, other: number): boolean {
    return (
      !this.#isMadeUp(other) &&
      this.#objectAt(one) !== this.#objectAt(other) &&
      this.#distanceToLine(one, other) > fieldDistance * this.#fontSizeAt(one)
    );
  }

  /** Whether two characters have one baseline. */
  #isOnLine(one: number, other: number): boolean {
    return this.#distanceToLine(one, other) < shadow * this.#fontSizeAt(one);
  }

  /** From the baseline of one character to the origin of another. */
  #distanceToLine(one: number, other: number): number {
    const angle = this.#fast.FPDFText_GetCharAngle(this.#characters, one);
    const [from, to] = [this.#originAt(one), this.#originAt(other)];
    return Math.abs((to.x - from.x) * Math.sin(angle) + (to.y - from.y) * Math.cos(angle));
  }

  #boxAt(position: number): Bounds {
    const area = this.#givenTextAt(position)?.area;
    if (area) return area;
    const given = this.#isRecognized(position)
      ? this.#looseBoxAt(position)
      : boxOfLetter(this.engine, this.#characters, position);
    const move = this.#moveOf(position);
    return move ? mapBounds(move, given) : given;
  }

  #looseBoxAt(position: number): Bounds {
    this.#fast.FPDFText_GetLooseCharBox(this.#characters, position, this.engine.output);
    const [left = 0, top = 0, right = 0, bottom = 0] = this.engine.floats;
    return { left, right, bottom, top };
  }

  /** Whether a character is of the invisible text of a scan. */
  #isRecognized(position: number): boolean {
    const object = this.#objectAt(position);
    return object !== 0 && this.#fast.FPDFTextObj_GetTextRenderMode(object, 0) === invisible;
  }

  /** @param positions of the UTF-16 units of `text` */
  #cornersOf(
    text: string,
    positions: Uint32Array,
    toWorld: Matrix,
    ranges: TextRange[] = [{ start: 0, length: text.length }],
  ): Float32Array {
    const corners = new Float32Array(text.length * 8).fill(Number.NaN);
    for (const { start, length } of ranges)
      for (let unit = start; unit < start + length; unit++) {
        if (/\s/.test(text.charAt(unit))) continue;
        const position = positions[unit] as number;
        const { left, right, bottom, top } = this.#wholeBoxAt(position);
        const clockwiseTurns = Math.round(
          this.#fast.FPDFText_GetCharAngle(this.#characters, position) / (Math.PI / 2),
        );
        for (let corner = 0; corner < 4; corner++) {
          const turn = (corner + 8 - clockwiseTurns) % 4;
          const point = { x: turn === 1 || turn === 2 ? right : left, y: turn < 2 ? bottom : top };
          const { x, y } = applyToPoint(toWorld, point);
          corners[unit * 8 + corner * 2] = x;
          corners[unit * 8 + corner * 2 + 1] = y;
        }
      }
    return corners;
  }

  /** With all that is drawn of the character. */
  #wholeBoxAt(position: number): Bounds {
    const copies = this.#copies.get(position) ?? [];
    return [position, ...copies].map((at) => this.#printedBoxAt(at)).reduce(enclose);
  }

  /**
   * Text recognition lays invisible words over the print of a scan. Often their font has no shapes: all its letters have one
   * width and end on the baseline, and a word is as wide as its print only with the blank after it.
   */
  #printedBoxAt(position: number): Bounds {
    const box = this.#boxAt(position);
    if (!this.#isRecognized(position)) return box;
    const { a, b, c, d } = this.#matrixAt(position);
    if (a * d === b * c) return box;
    const [width, height] = [Math.hypot(a, b), Math.hypot(c, d)];
    const { x, y } = this.#originAt(position);
    const line: Matrix = { a: a / width, b: b / width, c: c / height, d: d / height, e: x, f: y };
    const toLine = invert(line);
    const onLine = (at: number) => mapBounds(toLine, this.#boxAt(at));

    let { left, right, bottom, top } = onLine(position);
    if (bottom < -noDescent * top) return box;
    bottom = -descent * top;
    const letters = this.#lettersOfWord(position);
    if (letters.length > 0) {
      const starts = letters.map((at) => onLine(at).left);
      const start = Math.min(...starts);
      const values = letters.map((at) => this.#characterAt(at));
      const [first, last] = placeInPrint(values, starts.filter((one) => one < left).length);
      const length = widthOf(this.engine, this.#objectAt(position)) * width;
      [left, right] = [start + first * length, start + last * length];
    }
    const margin = printMargin * top;
    return mapBounds(line, { left: left - margin, right: right + margin, bottom, top });
  }

  /** The positions of a word's letters, if it is all that its text object holds. */
  #lettersOfWord(position: number): number[] {
    const object = this.#objectAt(position);
    const isIn = (at: number) => this.#objectAt(at) === object;
    const isLetter = (at: number) => isIn(at) && this.#characterAt(at) !== " ";
    let [first, last] = [position, position];
    while (isLetter(first - 1)) first--;
    while (isLetter(last + 1)) last++;
    if (isIn(first - 1) || isIn(last + 2)) return [];
    return Array.from({ length: last + 1 - first }, (_, at) => first + at);
  }
}
