import { parseInteger } from "../arithmetic.ts";

/** A zone in integer page units, y downwards. `Right` and `Bottom` are exclusive. */
export class Rectangle {
  static readonly Empty = new Rectangle(0, 0, 0, 0);

  readonly Right: number;
  readonly Bottom: number;

  constructor(
    readonly Left: number,
    readonly Top: number,
    readonly Width: number,
    readonly Height: number,
  ) {
    this.Right = Left + Width;
    this.Bottom = Top + Height;
  }

  static FromEdges(left: number, top: number, right: number, bottom: number): Rectangle {
    return new Rectangle(left, top, right - left, bottom - top);
  }

  /** Reads "left top width height". */
  static ReadZone(text: string): Rectangle {
    const parts = text.split(" ");
    if (parts.length !== 4) throw new RangeError();
    const [left = 0, top = 0, width = 0, height = 0] = parts.map(parseInteger);
    return new Rectangle(left, top, width, height);
  }

  static Intersect(a: Rectangle, b: Rectangle): Rectangle {
    if (!a.IntersectsWith(b)) return Rectangle.Empty;
    return new Rectangle(
      Math.max(a.Left, b.Left),
      Math.max(a.Top, b.Top),
      a.commonWidth(b),
      a.commonHeight(b),
    );
  }

  static Union(a: Rectangle, b: Rectangle): Rectangle {
    return Rectangle.FromEdges(
      Math.min(a.Left, b.Left),
      Math.min(a.Top, b.Top),
      Math.max(a.Right, b.Right),
      Math.max(a.Bottom, b.Bottom),
    );
  }

  static UnionAll(zones: readonly Rectangle[]): Rectangle {
    return zones.length ? zones.reduce((a, b) => Rectangle.Union(a, b)) : Rectangle.Empty;
  }

  /** The bounding box of the zones that aren't empty. */
  static GetCircumscribingRectangle(zones: readonly Rectangle[]): Rectangle {
    return Rectangle.UnionAll(zones.filter((zone) => !zone.IsEmpty));
  }

  static AreAdjacentHorizontally(a: Rectangle, b: Rectangle): boolean {
    return Math.abs(a.commonWidth(b)) <= 1;
  }

  get IsEmpty(): boolean {
    return this.Width <= 0 || this.Height <= 0;
  }

  get HorCenter(): number {
    return this.Left + this.Width / 2;
  }

  get VerCenter(): number {
    return this.Top + this.Height / 2;
  }

  equals(other: Rectangle): boolean {
    return (
      this.Left === other.Left &&
      this.Top === other.Top &&
      this.Right === other.Right &&
      this.Bottom === other.Bottom
    );
  }

  Inflate(n: number): Rectangle {
    return new Rectangle(this.Left - n, this.Top - n, this.Width + 2 * n, this.Height + 2 * n);
  }

  /** Wider by n on the left and on the right. */
  widen(n: number): Rectangle {
    return new Rectangle(this.Left - n, this.Top, this.Width + 2 * n, this.Height);
  }

  Contains(other: Rectangle): boolean {
    return (
      this.Left <= other.Left &&
      this.Top <= other.Top &&
      this.Right >= other.Right &&
      this.Bottom >= other.Bottom
    );
  }

  IntersectsWith(other: Rectangle): boolean {
    const meets =
      this.Top < other.Bottom &&
      other.Top < this.Bottom &&
      this.Left < other.Right &&
      other.Left < this.Right;
    return meets && !this.IsEmpty && !other.IsEmpty;
  }

  /** More than half of this zone lies in the other. */
  MainlyInRectangle(other: Rectangle): boolean {
    return 2 * this.commonArea(other) > this.Width * this.Height;
  }

  /** At least half of one of the two zones lies in the other. */
  MainlyOverlapping(other: Rectangle): boolean {
    const common = this.commonArea(other);
    return common > 0 && 2 * common >= Math.min(this.Width * this.Height, other.Width * other.Height);
  }

  /** The two zones lie on one text line. */
  VerticalOverlap(other: Rectangle): boolean {
    return this.VertOverlap(other) >= 0.5;
  }

  VerticalOverlapExact(other: Rectangle): boolean {
    return this.commonHeight(other) > 0;
  }

  /** The common width as a share of the narrower zone's. */
  HorizontalOverlap(other: Rectangle): number {
    const common = this.commonWidth(other);
    return common > 0 ? common / Math.min(this.Width, other.Width) : 0;
  }

  /** The common height as a share of the lower zone's. */
  VertOverlap(other: Rectangle): number {
    const common = this.commonHeight(other);
    return common > 0 ? common / Math.min(this.Height, other.Height) : 0;
  }

  /** The gap between the zones, or -1 when they overlap. */
  GetDist(other: Rectangle): number {
    return this.IntersectsWith(other) ? -1 : Math.max(0, -this.commonWidth(other), -this.commonHeight(other));
  }

  /** How far the four edges lie from the other zone's, in sum. */
  GetDist2(other: Rectangle): number {
    const horizontal = Math.abs(this.Left - other.Left) + Math.abs(this.Right - other.Right);
    return horizontal + Math.abs(this.Top - other.Top) + Math.abs(this.Bottom - other.Bottom);
  }

  private commonWidth(other: Rectangle): number {
    return Math.min(this.Right, other.Right) - Math.max(this.Left, other.Left);
  }

  private commonHeight(other: Rectangle): number {
    return Math.min(this.Bottom, other.Bottom) - Math.max(this.Top, other.Top);
  }

  private commonArea(other: Rectangle): number {
    return Math.max(0, this.commonWidth(other)) * Math.max(0, this.commonHeight(other));
  }
}
