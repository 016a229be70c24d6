import type { WrappedPdfiumModule } from "@embedpdf/pdfium";
import { applyToPoint, type Matrix } from "#base/matrix";
import type { PackedText } from "./renderer.ts";

/** What is called for each character goes without the library's checks, which take ten times as long. */
type CharacterFunctions = Record<
  | "FPDFText_GetUnicode"
  | "FPDFText_IsHyphen"
  | "FPDFText_IsGenerated"
  | "FPDFText_HasUnicodeMapError"
  | "FPDFText_GetCharAngle"
  | "FPDFText_GetLooseCharBox"
  | "FPDFText_GetTextObject",
  (characters: number, position: number, output?: number) => number
>;

interface CharacterBox {
  left: number;
  right: number;
  bottom: number;
  top: number;
}

/**
 * Of text whose letters stand apart, in heights of a character: the widest gap, and how much gaps differ. Fewer gaps
 * are no sign.
 */
const [widestSpacing, unevenSpacing, minSpacedGaps] = [0.6, 0.1, 3];

/** What some programs write for the letters of a ligature, whose bytes they have swapped or added up. */
const swappedLigature = /^(?:昀[昀椀樀氀琀케툀]|琀[椀琀栀]|吀栀)$/;
const swapped: Partial<Record<string, string>> = {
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

/**
 * How far a letter that is drawn again lies from the first, in shares of its box. The boxes of tilted letters overlap,
 * also those of a double letter.
 */
const [shadow, tiltedShadow] = [1 / 2, 1 / 8];

/** Quarter turns. */
const minTilt = 0.05;

/** The text of one page. A character is known by its position in PDFium's list. */
export class PageCharacters {
  readonly #fast: CharacterFunctions;
  readonly #count: number;
  /** Of each character that is drawn several times: where its last drawing is. */
  readonly #drawnUntil = new Map<number, number>();

  /** @param output is where PDFium writes its results */
  constructor(
    private readonly pdfium: WrappedPdfiumModule,
    private readonly characters: number,
    private readonly output: number,
  ) {
    this.#fast = pdfium.pdfium.wasmExports as unknown as CharacterFunctions;
    this.#count = pdfium.FPDFText_CountChars(characters);
  }

  /** Without `toWorld` only the text, in a fraction of the time. */
  read(toWorld?: Matrix): PackedText {
    let text = "";
    const positions: number[] = [];
    let latest = -1;
    for (let position = 0; position < this.#count; position++) {
      const units = this.#unitsAt(position);
      if (units === "" || (units === " " && this.#isLetterSpacing(position))) continue;
      // Shadows and outlines are often the same text, drawn again beside itself.
      if (latest >= 0 && this.#isDrawnAgain(latest, position)) {
        this.#drawnUntil.set(latest, position);
        continue;
      }
      latest = position;
      text += units;
      for (let unit = 0; toWorld && unit < units.length; unit++) positions.push(position);
    }
    return { text, corners: toWorld ? this.#cornersOf(text, positions, toWorld) : new Float32Array() };
  }

  /** What a character is in the text: nothing for one that doesn't show, and a new line after a hyphen that ends one. */
  #unitsAt(position: number): string {
    const code = this.#fast.FPDFText_GetUnicode(this.characters, position);
    // Nearly all, and quickly done.
    if (code >= 32 && code < 127) return String.fromCharCode(code);
    if (this.#fast.FPDFText_IsHyphen(this.characters, position) === 1) return "-\n";
    const character = this.#characterAt(position);
    const letters = swapped[character];
    const pairs = letters
      ? [this.#characterAt(position - 1) + character, character + this.#characterAt(position + 1)]
      : [];
    if (letters && pairs.some((pair) => swappedLigature.test(pair))) return letters;
    if (!/[\p{Cc}\p{Cf}]/u.test(character) || character === "\n") return character;
    // A glyph whose meaning the font doesn't tell, such as a ligature's.
    const isUnknown = this.#fast.FPDFText_HasUnicodeMapError(this.characters, position) === 1;
    return isUnknown ? "\ufffd" : "";
  }

  #characterAt(position: number): string {
    const code = this.#fast.FPDFText_GetUnicode(this.characters, position);
    return String.fromCodePoint(code >= 0 && code <= 0x10ffff ? code : 0xfffd);
  }

  #isDrawnAgain(latest: number, position: number): boolean {
    const codeAt = (at: number) => this.#fast.FPDFText_GetUnicode(this.characters, at);
    if (codeAt(latest) !== codeAt(position) || codeAt(position) <= 32) return false;
    const [one, other] = [this.#boxAt(latest), this.#boxAt(position)];
    const width = Math.min(one.right - one.left, other.right - other.left);
    const height = Math.min(one.top - one.bottom, other.top - other.bottom);
    const isWithin = (share: number) =>
      Math.abs(one.left - other.left) < width * share && Math.abs(one.bottom - other.bottom) < height * share;
    if (!isWithin(shadow) || (!isWithin(tiltedShadow) && this.#isTilted(position))) return false;
    return !this.#isSameGlyph(position) || this.#drawnUntil.get(latest) === position - 1;
  }

  /** Whether a character and the one before it are letters of one ligature, which share its place. */
  #isSameGlyph(position: number): boolean {
    const objectAt = (at: number) => this.#fast.FPDFText_GetTextObject(this.characters, at);
    const [one, other] = [this.#boxAt(position - 1), this.#boxAt(position)];
    return (
      one.left === other.left &&
      one.right === other.right &&
      one.bottom === other.bottom &&
      one.top === other.top &&
      objectAt(position - 1) === objectAt(position)
    );
  }

  /** Neither upright nor on a side, as in a watermark across the page. */
  #isTilted(position: number): boolean {
    const turns = this.#fast.FPDFText_GetCharAngle(this.characters, position) / (Math.PI / 2);
    return Math.abs(turns - Math.round(turns)) > minTilt;
  }

  /** Where letters stand apart, PDFium makes up a blank after each. But then several gaps in a row are alike. */
  #isLetterSpacing(position: number): boolean {
    const isMadeUp = (at: number) => this.#fast.FPDFText_IsGenerated(this.characters, at) === 1;
    if (!isMadeUp(position)) return false;
    const gap = this.#gapAfter(position - 1);
    if (!(gap.size < widestSpacing)) return false;
    const isAlike = (size: number) => Math.abs(size - gap.size) < unevenSpacing;
    let count = 1;
    for (let at = gap.next; count < minSpacedGaps; count++) {
      const { size, next } = this.#gapAfter(at);
      if (!isAlike(size)) break;
      at = next;
    }
    for (let next = position - 1; count < minSpacedGaps; count++) {
      const before = isMadeUp(next - 1) ? next - 2 : next - 1;
      if (!isAlike(this.#gapAfter(before).size)) break;
      next = before;
    }
    return count >= minSpacedGaps;
  }

  /** To the next character, in heights of a character. Endless at the end of a line and at a blank of the text. */
  #gapAfter(position: number): { size: number; next: number } {
    const codeAt = (at: number) => this.#fast.FPDFText_GetUnicode(this.characters, at);
    const isMadeUp = this.#fast.FPDFText_IsGenerated(this.characters, position + 1) === 1;
    const next = isMadeUp && codeAt(position + 1) === 32 ? position + 2 : position + 1;
    if (position < 0 || next >= this.#count || codeAt(position) <= 32 || codeAt(next) <= 32)
      return { size: Number.POSITIVE_INFINITY, next };
    const [one, other] = [this.#boxAt(position), this.#boxAt(next)];
    const across = Math.max(other.left - one.right, one.left - other.right);
    const along = Math.max(other.bottom - one.top, one.bottom - other.top);
    const height = across > along ? one.top - one.bottom : one.right - one.left;
    return { size: Math.max(across, along) / height, next };
  }

  #boxAt(position: number): CharacterBox {
    const box = new Float32Array(this.#memory(), this.output, 4).fill(0);
    this.#fast.FPDFText_GetLooseCharBox(this.characters, position, this.output);
    const [left = 0, top = 0, right = 0, bottom = 0] = box;
    return { left, right, bottom, top };
  }

  /** @param positions of the UTF-16 units of `text` */
  #cornersOf(text: string, positions: number[], toWorld: Matrix): Float32Array {
    const corners = new Float32Array(positions.length * 8).fill(Number.NaN);
    for (let unit = 0; unit < positions.length; unit++) {
      if (/\s/.test(text.charAt(unit))) continue;
      const position = positions[unit] as number;
      const { left, right, bottom, top } = this.#wholeBoxAt(position);
      const clockwiseTurns = Math.round(
        this.#fast.FPDFText_GetCharAngle(this.characters, position) / (Math.PI / 2),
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
  #wholeBoxAt(position: number): CharacterBox {
    const box = this.#boxAt(position);
    const last = this.#drawnUntil.get(position) ?? position;
    for (let again = position + 1; again <= last; again++) {
      const other = this.#boxAt(again);
      box.left = Math.min(box.left, other.left);
      box.right = Math.max(box.right, other.right);
      box.bottom = Math.min(box.bottom, other.bottom);
      box.top = Math.max(box.top, other.top);
    }
    return box;
  }

  /** Replaced whenever the memory grows. */
  #memory(): ArrayBuffer {
    return (this.pdfium.pdfium as unknown as { HEAPU8: Uint8Array }).HEAPU8.buffer as ArrayBuffer;
  }
}
