import { Bounds, type Point, SpatialIndex } from "#diagram/core";
import type { Canvas } from "./canvas.ts";
import type { Changes } from "./changes.ts";
import { Edge } from "./edge.ts";
import type { Node } from "./node.ts";
import { type AbstractShape, Shape } from "./shape.ts";

/** Finds the shapes of a diagram by resource id and by position, without visiting all of them. */
export class ShapeIndex {
  readonly #byId = new Map<string, Shape>();
  readonly #places = new SpatialIndex<Shape>();

  get size(): number {
    return this.#byId.size;
  }

  /** References in models may begin with a "#". */
  find(resourceId: string): Shape | undefined {
    return this.#byId.get(resourceId) ?? this.#byId.get(resourceId.replace(/^#/, ""));
  }

  /** What lies at least partly in the region, given in canvas units. */
  within(region: Bounds): Set<Shape> {
    return this.#places.search(region);
  }

  /** The shapes under the point, from the lowest to the topmost. Those inside a shape that isn't hit don't count. */
  getAbstractShapesAtPosition(point: Point): Shape[] {
    const near = this.within(new Bounds(point.x, point.y, point.x, point.y));
    const hit = new Set([...near].filter((shape) => (shape as Node | Edge).isPointIncluded(point)));
    return [...hit]
      .filter(({ parent }) => !(parent instanceof Shape) || hit.has(parent))
      .map((shape) => ({ shape, zOrder: zOrderOf(shape) }))
      .sort((a, b) => compare(a.zOrder, b.zOrder))
      .map(({ shape }) => shape);
  }

  clear(): void {
    this.#byId.clear();
    this.#places.clear();
  }

  update(canvas: Canvas, changes: Changes): void {
    for (const target of changes.targets) {
      if (!(target instanceof Shape)) continue;
      const placed = changes.has<AbstractShape>(target, "bounds") || changes.has(target, "parent");
      if (placed) this.#place(target, isOn(canvas, target));
    }
  }

  #place(shape: Shape, isPresent: boolean): void {
    for (const inside of [shape, ...shape.getChildShapes(true)]) {
      if (isPresent) {
        this.#byId.set(inside.resourceId, inside);
        this.#places.set(
          inside,
          inside instanceof Edge ? Bounds.around(inside.points).widen(5) : inside.absoluteBounds,
        );
      } else {
        this.#places.delete(inside);
        // Another shape may have taken over the id.
        if (this.#byId.get(inside.resourceId) === inside) this.#byId.delete(inside.resourceId);
      }
    }
  }
}

const isOn = (canvas: Canvas, shape: Shape): boolean =>
  shape.parent === canvas || (shape.parent instanceof Shape && isOn(canvas, shape.parent));

/** The indexes of a shape and its ancestors among their siblings. Edges are drawn above all nodes. */
function zOrderOf(shape: Shape): number[] {
  const own = (shape.parent?.children.indexOf(shape) ?? 0) + (shape instanceof Edge ? 1e9 : 0);
  return shape.parent instanceof Shape ? [...zOrderOf(shape.parent), own] : [own];
}

function compare(a: readonly number[], b: readonly number[]): number {
  const index = a.findIndex((value, at) => value !== b[at]);
  return index < 0 ? a.length - b.length : (a[index] ?? 0) - (b[index] ?? -1);
}
