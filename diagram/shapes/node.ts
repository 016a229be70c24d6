import { Bounds, CONFIG, type NodeStencil, Outline, type Point } from "#diagram/core";
import type { Dock } from "./docker.ts";
import { Shape, type Values } from "./shape.ts";

/** A box-like shape: an event, a task, a gateway, a pool … */
export class Node extends Shape {
  /** Where the node sits on the border of another one; only stencils with a docker do that. */
  readonly dock: Dock | undefined = undefined;
  readonly stencil: NodeStencil;
  #outline: { readonly values: Values; readonly outline: Outline } | undefined;

  constructor(
    resourceId: string,
    stencil: NodeStencil,
    bounds = Bounds.at({ x: 0, y: 0 }, stencil.figure.size),
  ) {
    super(resourceId, stencil, bounds);
    this.stencil = stencil.shapeStencil;
  }

  /** What shows of the node's view with its present values. */
  get outline(): Outline {
    const values = this.properties;
    if (this.#outline?.values !== values)
      this.#outline = { values, outline: Outline.of(this.stencil, values) };
    return this.#outline.outline;
  }

  /** Whether the node's outline lies under the point, given in canvas units. */
  isPointIncluded(point: Point): boolean {
    const { x, y } = this.absoluteXY;
    const { width, height } = this.bounds;
    const inside = { x: point.x - x, y: point.y - y };
    if (inside.x < 0 || inside.y < 0 || inside.x > width || inside.y > height) return false;
    return this.outline.covers(inside, { width, height });
  }

  /** Whether a border node dropped at the point would sit on the node's border. */
  isPointOverOffset(point: Point): boolean {
    const { BORDER_OFFSET } = CONFIG;
    const box = this.absoluteBounds;
    return box.widen(BORDER_OFFSET).isIncluded(point) && !box.widen(-BORDER_OFFSET).isIncluded(point);
  }
}
