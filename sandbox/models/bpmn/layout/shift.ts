import { type Box, bottom, center, type Point, right, type Size } from "../model/geometry.ts";

/** A box and the amount by which it grows. */
export interface Growth extends Size {
  readonly box: Box;
  /** Neighbors stay aligned with its center. */
  readonly isCentred: boolean;
}

/** Where points of a drawing go when boxes in it grow to the right and down. */
export class Shift {
  readonly #right: (x: number) => number;
  readonly #down: (y: number) => number;
  readonly #centred: readonly Growth[];

  constructor(growths: readonly Growth[]) {
    this.#right = reachOf(growths.map(({ box, width }) => [center(box).x, right(box), width]));
    this.#down = reachOf(growths.map(({ box, height }) => [center(box).y, bottom(box), height]));
    this.#centred = growths.filter(({ isCentred, height }) => isCentred && height > 0);
  }

  /** The offset of whatever lies at a point. */
  of({ x, y }: Point): Point {
    const beside = this.#centred.filter(({ box }) => y > box.y + 1 && y < bottom(box) - 1);
    return { x: this.#right(x), y: this.#down(y) + Math.max(0, ...beside.map(({ height }) => height / 2)) };
  }

  move(point: Point): Point {
    const { x, y } = this.of(point);
    return { x: point.x + x, y: point.y + y };
  }

  /** Moves each border of a container by its own offset. */
  stretch(box: Box): Box {
    const [x, y] = [box.x + this.#right(box.x), box.y + this.#down(box.y)];
    const [far, low] = [right(box), bottom(box)];
    return { x, y, width: far + this.#right(far) - x, height: low + this.#down(low) - y };
  }
}

/**
 * How far a place is pushed. Boxes one behind the other push by the sum of their growth, those side by side by the
 * largest.
 *
 * @param spans the middle of each box, its end, and by how much it grows
 */
function reachOf(spans: readonly (readonly [number, number, number])[]): (at: number) => number {
  const ends: number[] = [];
  const reaches: number[] = [];
  const reach = (at: number): number => {
    let [low, high] = [0, ends.length];
    while (low < high) {
      const half = (low + high) >> 1;
      if ((ends[half] ?? 0) <= at + 1) low = half + 1;
      else high = half;
    }
    return reaches[low - 1] ?? 0;
  };
  for (const [middle, end, growth] of [...spans].sort((a, b) => a[1] - b[1])) {
    const pushed = Math.max(reaches.at(-1) ?? 0, reach(middle) + growth);
    ends.push(end);
    reaches.push(pushed);
  }
  return reach;
}
