import { type Box, bottom, type Point, right } from "../model/geometry.ts";

const cellSize = 250;

/** Boxes that cover more cells aren't indexed; every query tests them. */
const maxCells = 200;

/** A grid index of the boxes that lines and shapes must avoid. */
export class SpatialIndex {
  readonly #cells = new Map<string, Box[]>();
  readonly #all: Box[] = [];
  readonly #large: Box[] = [];

  constructor(boxes: Iterable<Box> = []) {
    for (const box of boxes) this.add(box);
  }

  add(box: Box): void {
    this.#all.push(box);
    if (isLarge(box)) this.#large.push(box);
    else this.#sort(box);
  }

  #sort(box: Box): void {
    for (const cell of cellsOf(box)) {
      const list = this.#cells.get(cell);
      if (list) list.push(box);
      else this.#cells.set(cell, [box]);
    }
  }

  /** The boxes that an area touches, each once. */
  at(area: Box): Set<Box> {
    const candidates = isLarge(area) ? this.#all : this.#large;
    const found = new Set(candidates.filter((box) => touch(box, area)));
    if (isLarge(area)) return found;
    for (const cell of cellsOf(area)) {
      for (const box of this.#cells.get(cell) ?? []) if (touch(box, area)) found.add(box);
    }
    return found;
  }

  /** The boxes that a horizontal or vertical line crosses. */
  on(from: Point, to: Point): Set<Box> {
    return this.at({
      x: Math.min(from.x, to.x),
      y: Math.min(from.y, to.y),
      width: Math.abs(from.x - to.x),
      height: Math.abs(from.y - to.y),
    });
  }
}

const isLarge = ({ width, height }: Box): boolean =>
  (width / cellSize + 1) * (height / cellSize + 1) > maxCells;

const touch = (a: Box, b: Box): boolean =>
  a.x < right(b) && b.x < right(a) && a.y < bottom(b) && b.y < bottom(a);

function* cellsOf(box: Box): Generator<string> {
  for (let x = Math.floor(box.x / cellSize); x <= right(box) / cellSize; x++) {
    for (let y = Math.floor(box.y / cellSize); y <= bottom(box) / cellSize; y++) yield `${x} ${y}`;
  }
}
