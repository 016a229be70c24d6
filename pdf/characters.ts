import { applyToPoint, compose, invert, type Matrix, type Point } from "#base/matrix";
import { type Bounds, type Engine, invisible, mapBounds } from "./engine.ts";
import { fontNeededFor } from "./fonts.ts";
import { boxOfLetter, type GivenText } from "./given-text.ts";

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

/** The characters of a page. Each is known by its position in PDFium's list. Places are in user space. */
export class Characters {
  readonly count: number;
  /** Whether there are only English letters, which PDFium has in order. */
  readonly isEnglish: boolean;
  readonly #fast: Engine["fast"];
  readonly #characters: number;
  readonly #codes: Int32Array;
  readonly #moves = new Map<number, Matrix | undefined>();

  /** @param givenTexts by object */
  constructor(
    readonly engine: Engine,
    page: number,
    private readonly givenTexts: Map<number, GivenText>,
  ) {
    const characters = loadUpright(engine, page);
    this.#characters = characters;
    this.#fast = engine.fast;
    this.count = this.#fast.FPDFText_CountChars(characters);
    this.#codes = new Int32Array(this.count);
    let isEnglish = true;
    for (let position = 0; position < this.count; position++) {
      const code = this.#fast.FPDFText_GetUnicode(characters, position);
      this.#codes[position] = code;
      if (code > 126 || (code < 32 && code !== 10 && code !== 13)) isEnglish = false;
    }
    this.isEnglish = isEnglish;
  }

  /** Whether the file gives the text of some. */
  get hasGivenTexts(): boolean {
    return this.givenTexts.size > 0;
  }

  close(): void {
    this.engine.api.FPDFText_ClosePage(this.#characters);
  }

  /** Whether most fonts tell their letters, rather than hold only their shapes. */
  get tellLetters(): boolean {
    let unknown = 0;
    for (let position = 0; position < this.count; position++)
      unknown += this.#fast.FPDFText_HasUnicodeMapError(this.#characters, position);
    return unknown <= this.count / 2;
  }

  /** What letters need that neither the file nor PDFium has. */
  fontsNeeded(): NonNullable<ReturnType<typeof fontNeededFor>>[] {
    if (this.isEnglish) return [];
    return [...this.#codes].flatMap((code, position) => {
      const need = code > 127 && code <= 0x10ffff ? fontNeededFor(String.fromCodePoint(code)) : undefined;
      const object = need ? this.objectAt(position) : 0;
      const font = object ? this.#fast.FPDFTextObj_GetFont(object) : 0;
      return need && font && !this.#fast.FPDFFont_GetIsEmbedded(font) ? [need] : [];
    });
  }

  /** 0 beside the text, as PDFium has it. */
  codeAt(position: number): number {
    return this.#codes[position] ?? 0;
  }

  characterAt(position: number): string {
    const code = this.codeAt(position);
    return String.fromCodePoint(code >= 0 && code <= 0x10ffff ? code : 0xfffd);
  }

  /** PDFium doesn't say so of a blank before a mark that is drawn on its own. */
  isMadeUp(position: number): boolean {
    const isMadeUp = this.#fast.FPDFText_IsGenerated(this.#characters, position) === 1;
    return isMadeUp || (this.codeAt(position) === 32 && this.objectAt(position) === 0);
  }

  /** The next character after or before a position that isn't made up. */
  writtenFrom(position: number, step: 1 | -1): number {
    let next = position + step;
    while (this.isMadeUp(next)) next += step;
    return next;
  }

  isHyphen(position: number): boolean {
    return this.#fast.FPDFText_IsHyphen(this.#characters, position) === 1;
  }

  /** Whether the font doesn't tell what a character is. */
  isUnknown(position: number): boolean {
    return this.#fast.FPDFText_HasUnicodeMapError(this.#characters, position) === 1;
  }

  /** Counterclockwise. */
  angleAt(position: number): number {
    return this.#fast.FPDFText_GetCharAngle(this.#characters, position);
  }

  /** What the file says that a character shows, alone or with others. */
  givenTextAt(position: number): GivenText | undefined {
    return this.hasGivenTexts ? this.givenTexts.get(this.objectAt(position)) : undefined;
  }

  /** Whether two characters are letters of one ligature, or of a text that the file gives for a whole word. */
  isSameGlyph(one: number, other: number): boolean {
    if (this.objectAt(one) !== this.objectAt(other)) return false;
    const [{ x, y }, second] = [this.originAt(one), this.originAt(other)];
    return x === second.x && y === second.y;
  }

  objectAt(position: number): number {
    return this.#fast.FPDFText_GetTextObject(this.#characters, position);
  }

  /** Unlike the boxes, origins of neighbors are as far apart in italics as in other text. */
  originAt(position: number): Point {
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
    const object = this.objectAt(position);
    if (!object || this.#moves.has(object)) return this.#moves.get(object);
    const { x, y } = this.#givenOriginAt(position);
    const own = this.engine.matrixOf(object);
    const onPage = this.matrixAt(position);
    const isMoved = x === own.e && y === own.f && (x !== onPage.e || y !== onPage.f);
    const move = isMoved ? compose(onPage, invert(own)) : undefined;
    this.#moves.set(object, move);
    return move;
  }

  matrixAt(position: number): Matrix {
    this.#fast.FPDFText_GetMatrix(this.#characters, position, this.engine.output);
    return this.engine.writtenMatrix;
  }

  /** In user space. Of a font that is drawn narrower, its size across. */
  fontSizeAt(position: number): number {
    const { a, b, c, d } = this.matrixAt(position);
    const size = Math.abs(this.#fast.FPDFText_GetFontSize(this.#characters, position));
    return size * Math.min(Math.hypot(a, b), Math.hypot(c, d));
  }

  /** How far along its line a character starts, in user space. */
  placeInLine(position: number): number {
    const { x, y } = this.originAt(position);
    const angle = this.#fast.FPDFText_GetCharAngle(this.#characters, position);
    return x * Math.cos(angle) - y * Math.sin(angle);
  }

  /** From the baseline of one character to the origin of another. */
  distanceToLine(one: number, other: number): number {
    const angle = this.#fast.FPDFText_GetCharAngle(this.#characters, one);
    const [from, to] = [this.originAt(one), this.originAt(other)];
    return Math.abs((to.x - from.x) * Math.sin(angle) + (to.y - from.y) * Math.cos(angle));
  }

  boxAt(position: number): Bounds {
    const area = this.givenTextAt(position)?.area;
    if (area) return area;
    const given = this.isRecognized(position)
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
  isRecognized(position: number): boolean {
    const object = this.objectAt(position);
    return object !== 0 && this.#fast.FPDFTextObj_GetTextRenderMode(object) === invisible;
  }

  /** Width and height of what a character draws, in font sizes. Undefined for a blank, and for invisible text. */
  drawnSizeAt(position: number): [width: number, height: number] | undefined {
    if (this.isRecognized(position)) return undefined;
    const { output } = this.engine;
    this.#fast.FPDFText_GetCharBox(this.#characters, position, output, output + 8, output + 16, output + 24);
    const [left = 0, right = 0, bottom = 0, top = 0] = this.engine.doubles;
    const { a, b } = this.matrixAt(position);
    const fontSize = Math.abs(this.#fast.FPDFText_GetFontSize(this.#characters, position)) * Math.hypot(a, b);
    const [across, up] = [(right - left) / fontSize, (top - bottom) / fontSize];
    const [width, height] = Math.abs(a) > Math.abs(b) ? [across, up] : [up, across];
    // A blank has hardly any height.
    return fontSize > 0 && height > 0.01 ? [width, height] : undefined;
  }
}
