import { at, type Limits, minBy, NoLimits } from "../arithmetic.ts";
import type { TableParams } from "../params.ts";
import {
  type Character,
  type Geoword,
  GeowordComparerByPosition,
  GetCircumscribingZoneFromGeowords,
  SelectGeowordsInZone,
} from "./geoword.ts";
import { Rectangle } from "./rectangle.ts";

/** The two words before a cell on its line, the nearer one first. */
export interface LeftKeys {
  LeftKey?: string;
  LeftKey2?: string;
}

/** The grid gets coarser on a page that would need more cells. */
const maxGridCells = 2 ** 19;

/** A short line is followed for at most this many words in each direction. */
const maxShortlineWords = 40;

/** The words of one page, indexed in a coarse grid. Read-only once built. */
export class GeowordStore {
  /** The words' bounding box with a margin; empty for a page without words. */
  readonly Zone: Rectangle;
  private readonly bounds: Rectangle;
  private readonly gridSize: number;
  private readonly columns: number;
  private readonly rows: number;
  private readonly grid: (Geoword[] | undefined)[];
  /** For each word, the number of the last search that met it: a word may lie in several grid cells. */
  private readonly lastSearch: Uint32Array;
  private searches = 0;

  constructor(
    readonly Geowords: readonly Geoword[],
    readonly PageNumber: number,
    private readonly params: TableParams,
    /** Cell zones that the caller already knows, for `UseExternalCells`. */
    readonly ExternalCells: readonly Rectangle[] = [],
  ) {
    const bounds = GetCircumscribingZoneFromGeowords(Geowords);
    this.bounds = bounds;
    this.Zone = bounds.Inflate(Math.max(0, Math.min(params.PageZoneMargin, bounds.Left, bounds.Top)));
    const coarsest = Math.max(
      Math.sqrt((bounds.Width * bounds.Height) / maxGridCells),
      (bounds.Width + bounds.Height) / maxGridCells,
    );
    this.gridSize = params.GridSize > 0 ? Math.max(params.GridSize, coarsest) : 0;
    this.columns = Math.floor(bounds.Width / this.gridSize) + 1;
    this.rows = Math.floor(bounds.Height / this.gridSize) + 1;
    this.grid = new Array(this.gridSize ? this.columns * this.rows : 0).fill(undefined);
    this.lastSearch = new Uint32Array(Geowords.length);
    Geowords.forEach((word, index) => {
      word.PositionInStore = index;
      this.forEachGridCell(word.Zone, (key) => {
        if (!this.grid[key]?.push(word)) this.grid[key] = [word];
      });
    });
  }

  /** The words that reach into the zone, lie within the limits and in no excluded zone, in reading order. */
  GetGeowordCandidates(
    zone: Rectangle,
    excluded: readonly Rectangle[] = [],
    limits: Limits = NoLimits,
  ): Geoword[] {
    const found: Geoword[] = [];
    this.forEachWord(zone, (word) => {
      const isWithinLimits = word.Zone.Top >= limits.upper && word.Zone.Bottom <= limits.lower;
      if (isWithinLimits && !excluded.some((other) => other.Contains(word.Zone))) found.push(word);
    });
    return found.sort(GeowordComparerByPosition);
  }

  /** The characters of the words mainly in the zone, with blanks between words and line feeds between lines. */
  GetCharsInZone(zone: Rectangle): Character[] {
    return SelectGeowordsInZone(this.GetGeowordCandidates(zone), zone, false).flatMap(
      (word, index, words) => {
        const previous = words[index - 1];
        if (!previous) return word.Chars;
        const Value = previous.Zone.VerticalOverlap(word.Zone) ? " " : "\n";
        return [{ Value, Quality: 0, Zone: Rectangle.Empty }, ...word.Chars];
      },
    );
  }

  /** The full width of the page between two heights. */
  band(top: number, bottom: number): Rectangle {
    return Rectangle.FromEdges(Math.min(0, this.Zone.Left), top, Math.max(5000, this.Zone.Right), bottom);
  }

  /** Widens each zone by the words of its line, nearest first, until a gap of `ShortlineGap`. */
  ExpandHorizontallyUntilGaps(zones: readonly Rectangle[]): Rectangle[] {
    const { Top, Bottom } = Rectangle.GetCircumscribingRectangle(zones);
    const results = [...zones];
    let words = this.GetGeowordCandidates(this.band(Top, Bottom)).map(({ Zone }) => Zone);
    for (;;) {
      words = words.filter((word) => !results.some((zone) => zone.IntersectsWith(word)));
      const pairs = results.flatMap((zone, index) =>
        zone.IsEmpty ? [] : words.map((word) => ({ zone, index, word })),
      );
      const closest = minBy(pairs, ({ zone, word }) => zone.GetDist(word));
      if (!closest || closest.zone.GetDist(closest.word) >= this.params.ShortlineGap) return results;
      results[closest.index] = Rectangle.Union(closest.zone, closest.word);
    }
  }

  /** Neighboring words of one line, continued to both sides as long as no gap exceeds `ShortlineGap`. */
  completeShortline(words: readonly Geoword[]): Geoword[] {
    const follow = (start: Geoword, side: -1 | 1) =>
      this.neighbors(start, side, this.params.ShortlineGap, maxShortlineWords);
    return [...follow(at(words, 0), -1).reverse(), ...words, ...follow(at(words, words.length - 1), 1)];
  }

  DetermineLeftKeys(word: Geoword): LeftKeys {
    const [first, second] = this.neighbors(word, -1, this.params.WhitespaceMax, 2);
    return { LeftKey: first?.Value, LeftKey2: second?.Value };
  }

  GetWhiteLeft({ Left, Top, Height }: Rectangle): number {
    const depth = this.params.WhitespaceMax;
    return this.white(new Rectangle(Left - depth - 1, Top, depth, Height), (word) => Left - word.Right);
  }

  GetWhiteRight({ Right, Top, Height }: Rectangle): number {
    return this.white(
      new Rectangle(Right + 1, Top, this.params.WhitespaceMax, Height),
      (word) => word.Left - Right,
    );
  }

  GetWhiteAbove({ Left, Top, Width }: Rectangle): number {
    const strip = (depth: number) => new Rectangle(Left, Top - depth - 1, Width, depth);
    return this.verticalWhite(strip, (word) => Top - word.Bottom);
  }

  GetWhiteBelow({ Left, Bottom, Width }: Rectangle): number {
    const strip = (depth: number) => new Rectangle(Left, Bottom + 1, Width, depth);
    return this.verticalWhite(strip, (word) => word.Top - Bottom);
  }

  /** The next line is usually close, so a strip of one text height is searched first. */
  private verticalWhite(
    strip: (depth: number) => Rectangle,
    distanceOf: (word: Rectangle) => number,
  ): number {
    const { TextHeight, WhitespaceMax } = this.params;
    const near = this.white(strip(Math.min(TextHeight, WhitespaceMax)), distanceOf);
    return near < WhitespaceMax ? near : this.white(strip(WhitespaceMax), distanceOf);
  }

  /** The distance to the nearest word in the strip. Words less than 2 units away aren't seen. */
  private white(strip: Rectangle, distanceOf: (word: Rectangle) => number): number {
    let nearest = this.params.WhitespaceMax;
    this.forEachWord(strip, ({ Zone }) => {
      const distance = distanceOf(Zone);
      if (distance > 1 && distance < nearest) nearest = distance;
    });
    return nearest;
  }

  /** Up to `count` words that follow one another on the left (-1) or right (1), at most `gap` apart. */
  private neighbors(start: Geoword, side: -1 | 1, gap: number, count: number): Geoword[] {
    const found: Geoword[] = [];
    for (let word: Geoword | undefined = start; word && found.length < count; ) {
      const zone: Rectangle = word.Zone;
      // A dash or a dot is too flat to meet its neighbors, so the strip is at least half a line high.
      const slack = Math.max(0, Math.ceil((this.params.TextHeight / 2 - zone.Height) / 2));
      const left = side < 0 ? zone.Left - gap - 1 : zone.Right;
      const strip = new Rectangle(left, zone.Top - slack, gap + 1, zone.Height + 2 * slack);
      const beside: Geoword[] = [];
      this.forEachWord(strip, (other) => {
        const isBeyond = side < 0 ? other.Zone.HorCenter < zone.Left : other.Zone.HorCenter > zone.Right;
        if (isBeyond && other.Zone.VertOverlap(strip) > 0.4) beside.push(other);
      });
      word = minBy(beside, ({ Zone }) => side * Zone.HorCenter);
      if (word) found.push(word);
    }
    return found;
  }

  private forEachWord(zone: Rectangle, visit: (word: Geoword) => void): void {
    const search = ++this.searches;
    const { Left, Top, Right, Bottom } = zone;
    if (zone.IsEmpty) return;
    this.forEachGridCell(zone, (key) => {
      const words = this.grid[key];
      if (!words) return;
      for (const word of words) {
        // The innermost loop of the engine, so the test for intersection is written out.
        const { Zone } = word;
        if (Zone.Top >= Bottom || Zone.Bottom <= Top || Zone.Left >= Right || Zone.Right <= Left) continue;
        if (this.lastSearch[word.PositionInStore] === search) continue;
        this.lastSearch[word.PositionInStore] = search;
        visit(word);
      }
    });
  }

  private forEachGridCell(zone: Rectangle, visit: (key: number) => void): void {
    if (!this.gridSize) return;
    const { Left, Top } = this.bounds;
    const firstColumn = this.gridIndex(zone.Left - Left, this.columns);
    const lastColumn = this.gridIndex(zone.Right - Left, this.columns);
    const lastRow = this.gridIndex(zone.Bottom - Top, this.rows);
    for (let row = this.gridIndex(zone.Top - Top, this.rows); row <= lastRow; row++) {
      for (let column = firstColumn; column <= lastColumn; column++) visit(row * this.columns + column);
    }
  }

  private gridIndex(offset: number, count: number): number {
    return Math.min(Math.max(0, Math.floor(offset / this.gridSize)), count - 1) | 0;
  }
}
