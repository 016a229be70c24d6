import type { Point } from "#diagram/core";
import type { Shape } from "./shape.ts";

/** A point of an edge, or the point by which a node sits on the border of another shape. */
export interface Docker {
  /** In canvas units. Of a docked end: where the line meets the outline. */
  readonly point: Point;
  /** The shape that the docker is docked to, and the point on it at which the line aims. */
  readonly dock?: Dock | undefined;
}

export interface Dock {
  readonly shape: Shape;
  /** Relative to the shape's upper left corner. */
  readonly referencePoint: Point;
}
