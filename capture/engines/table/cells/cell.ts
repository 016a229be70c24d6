import type { ColumnDescription } from "../columns/column-description.ts";
import { type Character, type Geoword, UnionAllChars } from "../page/geoword.ts";
import type { LeftKeys } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { ParseDateString, ParseDecimalString, RemoveSeparators, readDecimal } from "./values.ts";

/** What is measured of a cell. A column's model keeps statistics of each. */
export const quantities = [
  "Width",
  "Height",
  "DigitPercentage",
  "NumChars",
  "NumGeowords",
  "NumShortlines",
  "NumLines",
  "WhiteLeft",
  "WhiteAbove",
  "WhiteRight",
  "WhiteBelow",
] as const;

export type Quantity = (typeof quantities)[number];

/** How a cell fits its column by one feature of the model. */
export interface FeatureResult {
  CellValue: Record<Quantity, number>;
  CellLikelihood: number;
}

const noResults: readonly (FeatureResult | undefined)[] = [];

/** A zone of a page, its text, and the column that it belongs to. */
export class TableCell {
  /** Zone and text after the column's cut rule. */
  ZoneCut = Rectangle.Empty;
  ValueCut: string | undefined;
  /** A normalized value that the caller knows. */
  NormalizedValueOutside: string | undefined;
  NormalizedValueInside: string | undefined;
  LeftKey: string | undefined;
  LeftKey2: string | undefined;
  /** A character was cut off its margin. */
  IsCut = false;
  /** Unknown for a column without a type of value. */
  IsNormalizable: boolean | undefined;
  /** The cell grown to its neighbors, where its column allows that. */
  Expanded: TableCell | undefined;
  /** One slot for each feature of the model that scored the cell. */
  FeatureResults = noResults;

  constructor(
    public ColumnDescription: ColumnDescription,
    public Zone = Rectangle.Empty,
    public Value = "",
    keys: LeftKeys = {},
    /** -1 for a cell that wasn't built from words. */
    readonly OcrQuality = -1,
  ) {
    this.LeftKey = keys.LeftKey;
    this.LeftKey2 = keys.LeftKey2;
  }

  static FromChars(column: ColumnDescription, chars: readonly Character[]): TableCell {
    const { zone, text } = UnionAllChars(chars);
    return new TableCell(column, zone, text);
  }

  get Name(): string {
    return this.ColumnDescription.Name;
  }

  get OnFollowingPage(): boolean {
    return this.ColumnDescription.OnFollowingPage;
  }

  get IsNumeric(): boolean {
    return this.ParseDecimalString() !== undefined;
  }

  /** A copy, in another column if one is given. */
  Clone(column = this.ColumnDescription): TableCell {
    return Object.assign(new TableCell(column), this, { ColumnDescription: column });
  }

  equals(other: TableCell): boolean {
    return (
      this.Zone.equals(other.Zone) &&
      this.Value === other.Value &&
      this.ColumnDescription.Equals(other.ColumnDescription)
    );
  }

  IntersectsWith(other: TableCell): boolean {
    return this.OnFollowingPage === other.OnFollowingPage && this.Zone.IntersectsWith(other.Zone);
  }

  /** A new cell with one more word. An empty cell starts afresh with it. */
  Union(word: Geoword, separator: string): TableCell {
    const column = this.ColumnDescription;
    if (this.Zone.IsEmpty) return new TableCell(column, word.Zone, word.Value, this, word.OcrQuality);
    const quality = Math.min(this.OcrQuality, word.OcrQuality);
    return new TableCell(
      column,
      Rectangle.Union(this.Zone, word.Zone),
      this.Value + separator + word.Value,
      this,
      quality,
    );
  }

  ParseDecimalString(): string | undefined {
    return ParseDecimalString(this.ValueCut ?? this.Value);
  }

  /** Applies the column's cut rule and reads the value by the column's type. */
  Normalize(words: readonly Geoword[]): this {
    const { Cut, IsNumeric, Type } = this.ColumnDescription;
    const { start = 0, end = 0 } = Cut?.Work(this.Value) ?? {};
    if (start > 0 || end > 0) {
      const chars = words.filter(({ Zone }) => Zone.IntersectsWith(this.Zone)).flatMap(({ Chars }) => Chars);
      const count = chars.length - start - end;
      if (count > 0 && count < chars.length) {
        ({ text: this.ValueCut, zone: this.ZoneCut } = UnionAllChars(chars.slice(start, start + count)));
      }
    }
    if (IsNumeric) {
      this.NormalizedValueInside = this.ParseDecimalString();
      this.IsNormalizable = this.NormalizedValueInside !== undefined;
    } else if (Type === "Date") {
      // A date that doesn't read may just come from another country.
      this.IsNormalizable = ParseDateString(this.ValueCut ?? this.Value) ? true : undefined;
    }
    return this;
  }

  GetValueCandidates(): { texts: string[]; decimals: number[] } {
    const { IsNormalizable, IsNumeric } = this.ColumnDescription;
    const forms = [
      this.Value,
      this.ValueCut,
      this.NormalizedValueOutside,
      IsNormalizable ? this.NormalizedValueInside : "",
    ];
    const texts = [...new Set(forms.map((text) => RemoveSeparators(text ?? "")))].filter(Boolean);
    const decimals = IsNumeric ? texts.flatMap((text) => readDecimal(text) ?? []) : [];
    return { texts, decimals: [...new Set(decimals)] };
  }

  ValuesIdentical(other: TableCell): boolean {
    const [a, b] = [this.GetValueCandidates(), other.GetValueCandidates()];
    return (
      a.texts.some((text) => b.texts.includes(text)) || a.decimals.some((value) => b.decimals.includes(value))
    );
  }

  /** Both cells mean the same place and value, within `CellTolerance`. */
  IsIdenticalWith(other: TableCell, params: TableParams): boolean {
    const sameValue = this.ValuesIdentical(other);
    if ([this, other].some(({ Zone, ZoneCut }) => Zone.IsEmpty && ZoneCut.IsEmpty)) return sameValue;
    if (this.OnFollowingPage !== other.OnFollowingPage) return false;
    return (
      ZonesIdentical(this.Zone, other.Zone, this.ColumnDescription.IsNormalizable, sameValue, params) ||
      ZonesIdentical(this.ZoneCut, other.ZoneCut, false, sameValue, params) ||
      ZonesIdentical(this.Zone, other.ZoneCut, false, sameValue, params) ||
      ZonesIdentical(this.ZoneCut, other.Zone, false, sameValue, params)
    );
  }
}

export const CellComparerByHorPos = (a: TableCell, b: TableCell) =>
  a.Zone.Left - b.Zone.Left || a.Zone.Top - b.Zone.Top;

/** For two zones of one page. */
function ZonesIdentical(
  a: Rectangle,
  b: Rectangle,
  normalizable: boolean,
  sameValue: boolean,
  { CellTolerance }: TableParams,
): boolean {
  if (!a.IntersectsWith(b)) return false;
  const edges = ["Left", "Top", "Right", "Bottom"] as const;
  const differing = edges.filter((edge) => Math.abs(a[edge] - b[edge]) >= CellTolerance).length;
  if (!sameValue) return differing === 0;
  return (
    differing <= 2 ||
    normalizable ||
    a.Inflate(CellTolerance).Contains(b) ||
    b.Inflate(CellTolerance).Contains(a)
  );
}
