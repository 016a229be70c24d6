import { Rectangle } from "./rectangle.ts";

/** One OCR character. The separators between words have an empty zone. */
export interface Character {
  readonly Value: string;
  readonly Quality: number;
  readonly Zone: Rectangle;
}

/** A blank parts the words of a short line, a tab the short lines of a line, a line feed the lines. */
export const IsSeparatorSymbol = (character: string) => " \t\r\n".includes(character);

export function UnionAllChars(chars: readonly Character[]): { text: string; zone: Rectangle } {
  return {
    text: chars.map(({ Value }) => Value).join(""),
    zone: Rectangle.GetCircumscribingRectangle(chars.map(({ Zone }) => Zone)),
  };
}

/** One OCR word with its place on a page. */
export class Geoword {
  /** The index in the page's word list, which clipped forms of the word keep. */
  PositionInStore = 0;

  constructor(
    readonly Zone = Rectangle.Empty,
    readonly Page = 0,
    readonly Value = "",
    /** A function is called on first use, since the characters of most words are never looked at. */
    private chars: readonly Character[] | (() => readonly Character[]) = [],
    readonly OcrQuality = 100,
  ) {}

  get Chars(): readonly Character[] {
    if (typeof this.chars === "function") this.chars = this.chars();
    return this.chars;
  }

  /** The characters that lie mainly in the zone; the word itself if that is all of them. */
  Intersect(zone: Rectangle): Geoword {
    if (this.Value && !this.Chars.length) throw new RangeError(`Geoword without chars: ${this.Value}`);
    const common = Rectangle.Intersect(this.Zone, zone);
    if (common.equals(this.Zone)) return this;
    if (common.IsEmpty) return this.derive(Rectangle.Empty, []);
    const clipped = this.derive(
      common,
      this.Chars.filter(({ Zone }) => Zone.MainlyInRectangle(common)),
    );
    return clipped.Value === this.Value ? this : clipped;
  }

  /** Without every character that has the given one's zone. */
  RemoveChar(character: Character): Geoword {
    const kept = this.Chars.filter(({ Zone }) => !Zone.equals(character.Zone));
    return this.derive(UnionAllChars(kept).zone, kept);
  }

  private derive(zone: Rectangle, chars: readonly Character[]): Geoword {
    const word = new Geoword(
      zone,
      this.Page,
      chars.map(({ Value }) => Value).join(""),
      chars,
      this.OcrQuality,
    );
    word.PositionInStore = this.PositionInStore;
    return word;
  }
}

/** Reading order: lines from the top, the words of a line from the left. */
export function GeowordComparerByPosition({ Zone: a }: Geoword, { Zone: b }: Geoword): number {
  return a.VerticalOverlap(b) ? a.Left - b.Left : a.Top - b.Top;
}

/** With `clip` the words are cut to the zone; without, those mainly inside it are kept whole. */
export function SelectGeowordsInZone(words: readonly Geoword[], zone: Rectangle, clip: boolean): Geoword[] {
  const selected = clip
    ? words.map((word) => word.Intersect(zone)).filter((word) => !word.Zone.IsEmpty && word.Value)
    : words.filter((word) => word.Zone.MainlyInRectangle(zone));
  return selected.sort(GeowordComparerByPosition);
}

export const GetCircumscribingZoneFromGeowords = (words: readonly Geoword[]) =>
  Rectangle.UnionAll(words.map(({ Zone }) => Zone));

/** Splits words in reading order into their text lines. */
export function splitIntoTextLines(words: readonly Geoword[]): Geoword[][] {
  const lines: Geoword[][] = [];
  for (const word of words) {
    const line = lines.at(-1);
    if (line?.slice(-2).some(({ Zone }) => Zone.VerticalOverlap(word.Zone))) line.push(word);
    else lines.push([word]);
  }
  return lines;
}
