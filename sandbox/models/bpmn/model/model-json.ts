import type { Point } from "./geometry.ts";

/** A workflow model as the modeler stores it. The keys are fixed; unknown ones are kept. */
export interface DiagramJson {
  resourceId?: string;
  properties?: Properties;
  stencil?: { id: string };
  childShapes?: ShapeJson[];
  bounds?: BoundsJson;
  stencilset?: { namespace: string; url?: string };
  [key: string]: unknown;
}

export type Properties = Record<string, unknown>;

export interface ShapeJson {
  resourceId: string;
  properties?: Properties;
  stencil: { id: string };
  childShapes?: ShapeJson[];
  /** What begins at the shape or is attached to it; for an edge, also its target. */
  outgoing?: Reference[];
  /** Relative to the parent. */
  bounds?: BoundsJson;
  /** The ends of an edge relative to the shapes they are docked to, all other points as they lie on the canvas. */
  dockers?: Point[];
  labels?: LabelJson[];
  target?: Reference;
  [key: string]: unknown;
}

export interface Reference {
  resourceId: string;
}

export interface BoundsJson {
  lowerRight: Point;
  upperLeft: Point;
}

/** A label's position if it was moved. */
export interface LabelJson {
  ref: string;
  x?: number;
  y?: number;
  valign?: string;
  align?: string;
  [key: string]: unknown;
}
