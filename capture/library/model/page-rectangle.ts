/*
 * Models an axis-parallel rectangle that stores its left and top edges and its size, and derives
 * the right and bottom edges on demand. Hit tests and unions build on these derived edges, so they
 * follow any change of the stored numbers. `union` and `scaled` return new rectangles, while
 * `fromJson` and `clear` change the instance itself.
 */
import { assignFromJson, JsonObject, type JsonTarget } from "../base/json.ts";

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const keys = ["left", "top", "width", "height"];

/** A place on a page, in the coordinates of its owner. All four edges belong to it. */
export class PageRectangle extends JsonObject implements Box {
  left = 0;
  top = 0;
  width = 0;
  height = 0;

  /** The smallest rectangle that holds those that aren't empty; an empty one when there is none. */
  static union(...rectangles: PageRectangle[]): PageRectangle {
    const filled = rectangles.filter(({ isEmpty }) => !isEmpty);
    // Without this, `Math.min` and `Math.max` of nothing would give infinite edges.
    if (!filled.length) return new PageRectangle();
    const left = Math.min(...filled.map(({ left }) => left));
    const top = Math.min(...filled.map(({ top }) => top));
    const right = Math.max(...filled.map(({ right }) => right));
    const bottom = Math.max(...filled.map(({ bottom }) => bottom));
    return new PageRectangle({ left, top, width: right - left, height: bottom - top });
  }

  constructor(json?: unknown) {
    super();
    if (json) this.fromJson(json);
  }

  get right(): number {
    return this.left + this.width;
  }

  get bottom(): number {
    return this.top + this.height;
  }

  get isEmpty(): boolean {
    // One missing dimension is enough: 0 by 5 is empty, wherever it lies.
    return this.width === 0 || this.height === 0;
  }

  overlaps({ left, top, width, height }: Box): boolean {
    // The comparisons include equality, so touching edges count as overlap. Emptiness isn't
    // checked: a box without size overlaps where it lies within the edges.
    return left <= this.right && left + width >= this.left && top <= this.bottom && top + height >= this.top;
  }

  contains(x: number, y: number): boolean {
    return x >= this.left && x <= this.right && y >= this.top && y <= this.bottom;
  }

  /** A copy in another unit. */
  scaled(x: number, y = x): PageRectangle {
    const { left, top, width, height } = this;
    return new PageRectangle({ left: left * x, top: top * y, width: width * x, height: height * y });
  }

  clear(): void {
    this.fromJson(new PageRectangle());
  }

  override toJson(_target?: JsonTarget) {
    const { left, top, width, height } = this;
    return { left, top, width, height };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    return assignFromJson(json, this, target, keys);
  }
}
