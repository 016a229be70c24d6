import { Bounds, coversPoint, type NodeStencil, type Point } from "#diagram/core";
import type { Dock } from "./docker.ts";
import { Shape } from "./shape.ts";

/** How near the edge of its box a node takes border nodes, inside and outside. */
const borderWidth = 14;

/** A box-like shape: an event, a task, a gateway, a pool … */
export class Node extends Shape {
  /** Where the node sits on the border of another one; only stencils with a docker do that. */
  readonly dock: Dock | undefined = undefined;

  constructor(
    resourceId: string,
    readonly stencil: NodeStencil,
    bounds = Bounds.at({ x: 0, y: 0 }, stencil.figure.size),
  ) {
    super(resourceId, stencil, bounds);
  }

  /** Whether the node's figure lies under the point, given in canvas units. */
  covers(point: Point): boolean {
    const { x, y } = this.origin;
    const { width, height } = this.bounds;
    const inside = { x: point.x - x, y: point.y - y };
    if (inside.x < 0 || inside.y < 0 || inside.x > width || inside.y > height) return false;
    return coversPoint(this.stencil.figure, { width, height }, inside);
  }

  /** Whether a border node dropped at the point would sit on the node's border. */
  isNearBorder(point: Point): boolean {
    const box = this.absoluteBounds;
    return box.widen(borderWidth).contains(point) && !box.widen(-borderWidth).contains(point);
  }
}
