import type { Characters } from "./characters.ts";
import { type Engine, listOf, objectTypes } from "./engine.ts";
import type { Page } from "./file.ts";
import { type Box, holdsCenter } from "./lines.ts";
import { findMisnamingFonts } from "./misnaming-fonts.ts";

/** Up to here, a path is a line, a box or an arrow, but no letter. */
const simplePath = 5;
/** Points. Drawing programs write letters as single strokes, up to this length. */
const longestStroke = 24;
/** PDFium leaves out a text that it takes for the shadow of one of so many before it. */
const shadowReach = 5;
/** In heights of a line. Letters of a word are closer than this, and words aren't. */
const letterGap = 0.1;
/** Points. */
const largestLetter = 100;
/** In font sizes, but Type 3 fonts may have a measure of their own. */
const [lowestLetter, highestLetter, ownMeasure] = [0.35, 0.99, 10];
/** How many kinds of check marks and bullets a page may have. */
const maxSigns = 5;
/** PDFium's color of a pattern, which may hold anything. */
const patternGray = 0xbf;

/**
 * What a page shows beside the text that can be read from it: letters in a picture, as outlines, or of a font that doesn't tell
 * them.
 */
export class PageRest {
  readonly #fast: Engine["fast"];
  readonly #objects: number[];
  /** Text objects that show other letters than the page's text has for them. */
  readonly #unread: Set<number>;
  /** Whether there are such, and they are more than a few signs. */
  readonly hasLetters: boolean;

  /** @param page a copy, which `hideOthers` changes */
  constructor(
    private readonly engine: Engine,
    private readonly page: Page,
  ) {
    this.#fast = engine.fast;
    this.#objects = engine.objectsIn(page.handle);
    const hiding = [...page.givenTexts].flatMap(([object, { hidesLetters }]) => (hidesLetters ? object : []));
    const texts = this.#objects.filter((object) => this.#isA("text", object));
    const unread = new Set([...hiding, ...this.#findUnknown(texts)]);
    const drawings = this.#objects.filter((object) => this.#isSmallDrawing(object));
    this.hasLetters =
      (unread.size > 0 && !this.#areSigns(unread)) || (drawings.length > 0 && this.#hasDrawnLetter(drawings));
    // Some printers spread the letters of a name over several fonts, and draw some. With those hidden that can be read, the rest
    // would be misread.
    this.#unread = this.hasLetters ? new Set(texts) : unread;
  }

  /** Whether there is anything but text that is read, lines and boxes. */
  get hasMore(): boolean {
    return this.#objects.some((object) =>
      this.#isA("text", object)
        ? this.#unread.has(object)
        : !this.#isA("path", object) || !this.#isSimple(object),
    );
  }

  /** Leaves only what isn't read when the page is drawn next. */
  hideOthers(): void {
    for (const object of this.#objects) {
      const isRead = this.#isA("text", object)
        ? !this.#unread.has(object)
        : this.#isA("path", object) && this.#isLine(object);
      if (isRead) this.engine.api.FPDFPageObj_SetIsActive(object, false);
    }
  }

  #isA(type: keyof typeof objectTypes, object: number): boolean {
    return this.#fast.FPDFPageObj_GetType(object) === objectTypes[type];
  }

  /** Whether an object may draw a letter. */
  #isSmallDrawing(object: number): boolean {
    if (!this.#isA("image", object) && !this.#isA("path", object)) return false;
    const { left, bottom, right, top } = this.engine.boundsOf(object);
    const isSmall = Math.max(right - left, top - bottom) < largestLetter;
    return isSmall && (this.#isA("image", object) || (!this.#isSimple(object) && !this.#isBorder(object)));
  }

  /** Such as that of a link. */
  #isBorder(path: number): boolean {
    const { api } = this.engine;
    const count = this.#fast.FPDFPath_CountSegments(path);
    const last = api.FPDFPath_GetPathSegment(path, count - 1);
    return this.#isStroke(path) && count <= simplePath && api.FPDFPathSegment_GetClose(last);
  }

  /** Whether a drawing stands in a word, as large as a letter. */
  #hasDrawnLetter(drawings: number[]): boolean {
    const boxes = drawings.map((object) => this.page.boxOf(this.engine.boundsOf(object)));
    return this.page.lines.some(({ words, rotation }) =>
      words.some(({ box, characters }) => {
        const side = rotation % 180 ? "width" : "height";
        const gapTo = (one: Box, other: Box) => Math.max(...gapsBetween(one, other)) / box[side];
        const spacings = characters
          .slice(1)
          .map((letter, index) => gapTo(letter.box, characters[index]?.box ?? box));
        const spacing = spacings.length > 0 ? Math.max(0, Math.min(...spacings)) : 0;
        return boxes.some(
          (drawing) =>
            drawing[side] > lowestLetter * box[side] &&
            Math.max(drawing.width, drawing.height) < box[side] &&
            gapTo(box, drawing) < letterGap + spacing &&
            Math.min(...gapsBetween(box, drawing)) < (-lowestLetter / 2) * box[side],
        );
      }),
    );
  }

  /** Whether texts are only check marks and the like: signs of other heights than letters, and a few that stand alone. */
  #areSigns(objects: Set<number>): boolean {
    const { lines, characters } = this.page;
    const words = lines.flatMap((line) => line.words).filter((word) => word.characters.length > 1);
    const [seen, signs] = [new Set<number>(), new Set<string>()];
    for (let position = 0; position < characters.count; position++) {
      const object = characters.objectAt(position);
      if (!objects.has(object) || characters.isMadeUp(position)) continue;
      seen.add(object);
      const [width, height] = characters.drawnSizeAt(position) ?? [0, 0];
      if (height < lowestLetter || (height > highestLetter && height < ownMeasure)) continue;
      signs.add(`${width.toFixed(1)} ${height.toFixed(1)}`);
      const box = this.page.boxOf(characters.boxAt(position));
      // Printers write only single letters in such fonts, also where letters stand apart.
      if (height > ownMeasure || words.some((word) => holdsCenter(word.box, box))) return false;
    }
    return seen.size === objects.size && signs.size <= maxSigns;
  }

  #isSimple(path: number): boolean {
    const fast = this.#fast;
    if (fast.FPDFPath_CountSegments(path) > simplePath) return false;
    if (this.#isStroke(path) && !this.#isLine(path)) return false;
    // Letters can also be cut out of a box, by its mask or its clip.
    if (fast.FPDFPageObj_HasTransparency(path) || this.#isCutOut(path)) return false;
    let isKnown = false;
    const color = this.engine.numbers("int", (out) => {
      isKnown = this.engine.api.FPDFPageObj_GetFillColor(path, out, out + 4, out + 8, out + 12);
    });
    return isKnown && color.slice(0, 3).some((part) => part !== patternGray);
  }

  #isCutOut(object: number): boolean {
    const fast = this.#fast;
    const clip = fast.FPDFPageObj_GetClipPath(object);
    const lengths = clip
      ? listOf(fast.FPDFClipPath_CountPaths(clip), (at) => fast.FPDFClipPath_CountPathSegments(clip, at))
      : [];
    return lengths.some((length) => length > simplePath);
  }

  #isLine(path: number): boolean {
    if (this.#fast.FPDFPath_CountSegments(path) > simplePath || !this.#isStroke(path)) return false;
    const { left, bottom, right, top } = this.engine.boundsOf(path);
    return Math.max(right - left, top - bottom) > longestStroke;
  }

  #isStroke(path: number): boolean {
    const { api } = this.engine;
    const [fillMode] = this.engine.numbers("int", (out) => api.FPDFPath_GetDrawMode(path, out, out + 4));
    return fillMode === 0;
  }

  /** Text objects that don't tell their letters, or tell others, or which PDFium leaves out. */
  #findUnknown(texts: number[]): number[] {
    const { characters } = this.page;
    const misnaming = findMisnamingFonts(characters);
    /** Of each text object: how many more of its letters are unknown than known. */
    const balance = new Map<number, number>();
    for (let position = 0; position < characters.count; position++) {
      if (characters.isMadeUp(position)) continue;
      const object = characters.objectAt(position);
      balance.set(object, (balance.get(object) ?? 0) + (isUnknown(characters, position) ? 1 : -1));
    }
    return texts.filter((object, index) => {
      if (misnaming.has(this.#fast.FPDFTextObj_GetFont(object))) return true;
      const unknown = balance.get(object);
      if (unknown !== undefined) return unknown > 0;
      const before = texts.slice(Math.max(0, index - shadowReach), index);
      return before.some((other) => this.#isNextLine(object, other));
    });
  }

  /** Whether a text is in the line below an equal one. Where the lines are close, PDFium may take it for a shadow. */
  #isNextLine(object: number, other: number): boolean {
    const [bounds, above] = [this.engine.boundsOf(object), this.engine.boundsOf(other)];
    const { c, d } = this.engine.matrixOf(object);
    const width = bounds.right - bounds.left;
    const distance = Math.hypot(bounds.left - above.left, bounds.bottom - above.bottom);
    return (
      Math.abs(above.right - above.left - width) < distance / 10 &&
      distance > (this.engine.fontSizeOf(object) * Math.hypot(c, d)) / 2 &&
      distance < Math.min(width, bounds.top - bounds.bottom)
    );
  }
}

/** Across and down. Where boxes overlap, they are negative. */
const gapsBetween = (a: Box, b: Box): [number, number] => [
  Math.max(a.left, b.left) - Math.min(a.left + a.width, b.left + b.width),
  Math.max(a.top, b.top) - Math.min(a.top + a.height, b.top + b.height),
];

/** PDFium has 2 for a hyphen at the end of a line, and 0xfffd for an unknown letter. */
function isUnknown(characters: Characters, position: number): boolean {
  const code = characters.codeAt(position);
  const isControl = code > 2 && code < 32 && characters.drawnSizeAt(position) !== undefined;
  return isControl || code === 0xfffd || characters.isUnknown(position);
}
