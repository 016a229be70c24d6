import { ZRError } from "#capture/library";

/** A first-in-first-out list with a fixed capacity. */
export class BoundedQueue<Item> {
  #items: Item[] = [];

  constructor(readonly capacity: number) {
    if (capacity <= 0) throw new ZRError("Size must be a positive number");
  }

  get length(): number {
    return this.#items.length;
  }

  /** Returns the oldest item if it had to make room. */
  add(item: Item): Item | undefined {
    const removed = this.length >= this.capacity ? this.fetch() : undefined;
    this.#items.push(item);
    return removed;
  }

  /** Returns the items that made room, oldest first. */
  addItems(items: readonly Item[]): Item[] {
    return items.map((item) => this.add(item)).filter((removed) => removed !== undefined);
  }

  /** Takes out the oldest item. */
  fetch(): Item | undefined {
    return this.#items.shift();
  }

  /** Position 0 is the oldest. */
  get(position: number): Item | undefined {
    return this.#items[position];
  }

  toArray(): Item[] {
    return [...this.#items];
  }

  clear(): void {
    this.#items = [];
  }

  [Symbol.iterator](): Iterator<Item> {
    return this.#items.values();
  }
}
