import type { Bounds } from "./bounds.ts";

const cellSize = 400;
/** A rectangle over more cells than this is kept apart, so that no coordinate can fill the memory. */
const maxCells = 1000;

/**
 * Finds what lies in a region without looking at everything else. Each item stands in all square cells that
 * its rectangle touches.
 */
export class SpatialIndex<Item> {
  readonly #bounds = new Map<Item, Bounds>();
  readonly #cells = new Map<string, Set<Item>>();
  readonly #large = new Set<Item>();

  get size(): number {
    return this.#bounds.size;
  }

  set(item: Item, bounds: Bounds): void {
    const before = this.#bounds.get(item);
    if (before?.equals(bounds)) return;
    if (before) this.#leaveCells(item, before);
    this.#bounds.set(item, bounds);
    if (isLarge(bounds)) {
      this.#large.add(item);
      return;
    }
    for (const key of cellsOf(bounds)) {
      const cell = this.#cells.get(key);
      if (cell) cell.add(item);
      else this.#cells.set(key, new Set([item]));
    }
  }

  /** False for an item that wasn't there. */
  delete(item: Item): boolean {
    const bounds = this.#bounds.get(item);
    if (!bounds) return false;
    this.#leaveCells(item, bounds);
    return this.#bounds.delete(item);
  }

  clear(): void {
    this.#bounds.clear();
    this.#cells.clear();
    this.#large.clear();
  }

  /** The items whose rectangles intersect the region. */
  search(region: Bounds): Set<Item> {
    const found = new Set<Item>();
    const collect = (items: Iterable<Item>) => {
      for (const item of items) if (this.#bounds.get(item)?.intersects(region)) found.add(item);
    };
    if (isLarge(region)) {
      collect(this.#bounds.keys());
      return found;
    }
    collect(this.#large);
    for (const key of cellsOf(region)) collect(this.#cells.get(key) ?? []);
    return found;
  }

  #leaveCells(item: Item, bounds: Bounds): void {
    if (this.#large.delete(item)) return;
    for (const key of cellsOf(bounds)) {
      const cell = this.#cells.get(key);
      cell?.delete(item);
      if (cell?.size === 0) this.#cells.delete(key);
    }
  }
}

const cell = (value: number) => Math.floor(value / cellSize);

const isLarge = ({ left, top, right, bottom }: Bounds) =>
  (cell(right) - cell(left) + 1) * (cell(bottom) - cell(top) + 1) > maxCells;

/** Counts from 0, because adding 1 to a very large number doesn't change it. */
function* cellsOf({ left, top, right, bottom }: Bounds): Generator<string> {
  const [columns, rows] = [cell(right) - cell(left), cell(bottom) - cell(top)];
  for (let column = 0; column <= columns; column++) {
    for (let row = 0; row <= rows; row++) yield `${cell(left) + column} ${cell(top) + row}`;
  }
}
