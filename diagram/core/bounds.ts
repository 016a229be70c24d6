import type { Point, Size } from "./geometry.ts";

/**
 * An immutable rectangle: every operation gives a new one. Its corners are kept as they were given, not
 * as position and size, so that a model is written with the very numbers it was read with.
 */
export class Bounds {
  constructor(
    readonly left: number,
    readonly top: number,
    readonly right: number,
    readonly bottom: number,
  ) {
    if (!Number.isFinite(left + top + right + bottom)) {
      throw new RangeError(`No rectangle: ${left}, ${top}, ${right}, ${bottom}`);
    }
  }

  static at({ x, y }: Point, { width, height }: Size): Bounds {
    return new Bounds(x, y, x + width, y + height);
  }

  static centered({ x, y }: Point, { width, height }: Size): Bounds {
    return new Bounds(x - width / 2, y - height / 2, x + width / 2, y + height / 2);
  }

  /** The smallest rectangle around the points, or around rectangles given by their corners. */
  static around(points: readonly Point[]): Bounds {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const { x, y } of points) {
      left = Math.min(left, x);
      top = Math.min(top, y);
      right = Math.max(right, x);
      bottom = Math.max(bottom, y);
    }
    return new Bounds(left, top, right, bottom);
  }

  get width(): number {
    return this.right - this.left;
  }

  get height(): number {
    return this.bottom - this.top;
  }

  get upperLeft(): Point {
    return { x: this.left, y: this.top };
  }

  get lowerRight(): Point {
    return { x: this.right, y: this.bottom };
  }

  get center(): Point {
    return { x: (this.left + this.right) / 2, y: (this.top + this.bottom) / 2 };
  }

  moveBy({ x, y }: Point): Bounds {
    return x === 0 && y === 0
      ? this
      : new Bounds(this.left + x, this.top + y, this.right + x, this.bottom + y);
  }

  moveTo({ x, y }: Point): Bounds {
    return this.moveBy({ x: x - this.left, y: y - this.top });
  }

  centerMoveTo(point: Point): Bounds {
    const { x, y } = this.center;
    return this.moveBy({ x: point.x - x, y: point.y - y });
  }

  /** Moves the upper left corner to integer coordinates. */
  round(): Bounds {
    return this.moveTo({ x: Math.round(this.left), y: Math.round(this.top) });
  }

  /** Moves as little as needed to lie in the area. One that is too large for it begins where the area does. */
  moveInside(area: Bounds): Bounds {
    return this.moveTo({
      x: Math.max(area.left, Math.min(this.left, area.right - this.width)),
      y: Math.max(area.top, Math.min(this.top, area.bottom - this.height)),
    });
  }

  resize({ width, height }: Size): Bounds {
    return new Bounds(this.left, this.top, this.left + width, this.top + height);
  }

  /** Grows by the same length on each side, or shrinks by it. */
  widen(by: number): Bounds {
    return new Bounds(this.left - by, this.top - by, this.right + by, this.bottom + by);
  }

  include(other: Bounds): Bounds {
    return new Bounds(
      Math.min(this.left, other.left),
      Math.min(this.top, other.top),
      Math.max(this.right, other.right),
      Math.max(this.bottom, other.bottom),
    );
  }

  /** Whether the point lies in the rectangle. The border is inside. A negative tolerance counts as its absolute value. */
  isIncluded({ x, y }: Point, tolerance = 0): boolean {
    const by = Math.abs(tolerance);
    return x >= this.left - by && x <= this.right + by && y >= this.top - by && y <= this.bottom + by;
  }

  intersects(other: Bounds): boolean {
    return (
      this.left <= other.right &&
      this.right >= other.left &&
      this.top <= other.bottom &&
      this.bottom >= other.top
    );
  }

  toString(): string {
    return `( ${this.left} | ${this.top} )/( ${this.right} | ${this.bottom} )`;
  }

  serializeForERDF(): string {
    return [this.left, this.top, this.right, this.bottom].join();
  }

  equals(other: Bounds): boolean {
    return (
      this.left === other.left &&
      this.top === other.top &&
      this.right === other.right &&
      this.bottom === other.bottom
    );
  }
}
