import { GetMedian } from "../arithmetic.ts";
import type { TableParams } from "../params.ts";
import { type Character, Geoword } from "./geoword.ts";
import { GeowordStore } from "./geoword-store.ts";
import { Rectangle } from "./rectangle.ts";

/** A place on a page in a fine unit, such as the pixels of its image: it is rounded to whole units. */
export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface OcrWord extends Box {
  text: string;
  /** In reading order. Without them the characters share the word's width equally. */
  chars?: readonly (Box & { text: string })[];
  /** From 0 to 100. */
  quality?: number;
}

/** The words of every page of a document. */
export type FullText = readonly (readonly OcrWord[])[];

export const toRectangle = ({ left, top, width, height }: Box) =>
  Rectangle.FromEdges(Math.round(left), Math.round(top), Math.round(left + width), Math.round(top + height));

/**
 * The height of a typical word on the given pages; 0 without words. Wide fonts, such as a typewriter's, count
 * as higher than they are, because their blanks and line distances are larger too.
 */
export function textHeightOf(pages: FullText): number {
  const all = pages.flat();
  const stride = Math.ceil(all.length / 2000);
  const words = all.filter(({ text }, index) => text && index % stride === 0);
  const characterWidth = GetMedian(words.map(({ text, width }) => width / text.length));
  return Math.max(GetMedian(words.map(({ height }) => height)), 1.5 * characterWidth);
}

/** Hands out the stores of a document's pages and keeps the last ones that it read. */
export abstract class FulltextContainer {
  static readonly maxCacheSize = 64;

  abstract readonly Length: number;
  private readonly pages = new Map<number, GeowordStore>();

  GetNthPage(page: number): GeowordStore | undefined {
    const store = this.pages.get(page) ?? this.ReadNthPage(page);
    if (store) this.pages.set(page, store);
    if (this.pages.size > FulltextContainer.maxCacheSize)
      this.pages.delete(this.pages.keys().next().value ?? page);
    return store;
  }

  protected abstract ReadNthPage(page: number): GeowordStore | undefined;
}

export class FulltextContainerSimple extends FulltextContainer {
  readonly Length: number;

  constructor(
    private readonly fullText: FullText,
    /** For each page, the zones of the cells that `UseExternalCells` takes. */
    private readonly externalCells: readonly (readonly Box[])[] | undefined,
    private readonly params: TableParams,
  ) {
    super();
    this.Length = fullText.length;
  }

  protected ReadNthPage(page: number): GeowordStore | undefined {
    const words = this.fullText[page];
    if (!words) return undefined;
    const geowords = readable(words, this.params.TextHeight).map((word) => toGeoword(word, page));
    return new GeowordStore(geowords, page, this.params, this.externalCells?.[page]?.map(toRectangle));
  }
}

/** Words are compared within squares of this many text heights, which hold at most so many of them. */
const squareSize = 4;
const maxWordsPerSquare = 64;

/** A run of dots that leads from a text to its amount. */
const isLeader = (text: string) => /^[.…·]+$/.test(text);

/** Leaves out blank words, leaders, and words that cover earlier ones: a pile of words would make every search slow. */
function readable(words: readonly OcrWord[], textHeight: number): OcrWord[] {
  const squares = new Map<number, Rectangle[]>();
  const step = (coordinate: number) => Math.floor(coordinate / (squareSize * textHeight));
  const covers = (a: Rectangle, b: Rectangle) => a.VertOverlap(b) > 0.4 && a.HorizontalOverlap(b) > 0.4;
  return words.filter((word) => {
    const zone = toRectangle(word);
    if (
      !word.text.trim() ||
      isLeader(word.text) ||
      zone.IsEmpty ||
      !Number.isFinite(zone.Right + zone.Bottom)
    )
      return false;
    const keys: number[] = [];
    for (let row = step(zone.Top); row <= step(zone.Bottom) && keys.length < maxWordsPerSquare; row++) {
      for (
        let column = step(zone.Left);
        column <= step(zone.Right) && keys.length < maxWordsPerSquare;
        column++
      )
        keys.push(row * 1024 + column);
    }
    const isTaken = (others: Rectangle[] = []) =>
      others.length >= maxWordsPerSquare || others.some((other) => covers(zone, other));
    if (keys.some((key) => isTaken(squares.get(key)))) return false;
    for (const key of keys) if (!squares.get(key)?.push(zone)) squares.set(key, [zone]);
    return true;
  });
}

const toGeoword = (word: OcrWord, page: number) =>
  new Geoword(toRectangle(word), page, word.text, () => charactersOf(word), word.quality);

function charactersOf({ text, left, top, width, height, chars, quality = 100 }: OcrWord): Character[] {
  const boxes = chars?.length
    ? chars
    : [...text].map((text, index, { length }) => ({
        text,
        left: left + (index * width) / length,
        top,
        width: width / length,
        height,
      }));
  return boxes.map((box) => ({ Value: box.text, Quality: quality, Zone: toRectangle(box) }));
}
