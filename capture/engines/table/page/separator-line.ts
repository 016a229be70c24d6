/** A horizontal or vertical border between the pieces of a subdivided page. */
export class SeparatorLine {
  constructor(
    readonly Vertical: boolean,
    /** x of a vertical separator, y of a horizontal one. */
    readonly Position: number,
    readonly Begin: number,
    public End: number,
    /** The level of the cut that it comes from. */
    public Depth: number,
    public CrossingPoints = 0,
  ) {}

  /** Touching isn't crossing. */
  Crosses(other: SeparatorLine): boolean {
    return this.Vertical !== other.Vertical && this.spans(other.Position) && other.spans(this.Position);
  }

  IncrementCrossingPoints(): void {
    this.CrossingPoints++;
  }

  /** Takes in a later separator of the same position that begins at most one unit after this one's end. */
  TryToMerge(other: SeparatorLine): boolean {
    if (this.Vertical !== other.Vertical || this.Position !== other.Position || other.Begin > this.End + 1)
      return false;
    this.End = Math.max(this.End, other.End);
    this.Depth = Math.min(this.Depth, other.Depth);
    return true;
  }

  toString(): string {
    return `${this.Vertical ? "v" : "h"}${this.Position} ${this.Begin}-${this.End}`;
  }

  private spans(position: number): boolean {
    return this.Begin < position && position < this.End;
  }
}

const SeparatorLineComparer = (a: SeparatorLine, b: SeparatorLine) =>
  a.Position - b.Position || a.Begin - b.Begin || a.End - b.End || a.Depth - b.Depth;

/** In ascending order. The separators that stay are changed. */
export function MergeSeparators(separators: readonly SeparatorLine[]): SeparatorLine[] {
  const kept: SeparatorLine[] = [];
  for (const separator of separators.toSorted(SeparatorLineComparer)) {
    if (!kept.at(-1)?.TryToMerge(separator)) kept.push(separator);
  }
  return kept;
}
