import type { Point } from "#diagram/core";

/** A diagram as hosts store it. Keys and meaning are fixed; readers ignore what they don't know. */
export interface DiagramJson {
  resourceId?: string;
  properties?: Record<string, unknown>;
  stencil?: { id: string };
  /** Old models hold the list as JSON text. */
  childShapes?: ShapeJson[] | string | null;
  bounds?: BoundsJson;
  stencilset?: { url?: string; namespace: string };
  ssextensions?: string[];
}

export interface ShapeJson {
  resourceId: string;
  properties?: Record<string, unknown>;
  stencil: { id: string };
  childShapes?: ShapeJson[] | string | null;
  /** What begins at the shape; for an edge, also its target. */
  outgoing?: ReferenceJson[];
  /** Relative to the parent. */
  bounds?: BoundsJson;
  /** A docked end as a point on the shape it is docked to, every other one in canvas units. */
  dockers?: Point[];
  labels?: LabelJson[];
  target?: ReferenceJson;
  /** Names the parent in place of the record's own place in the tree. */
  parent?: ReferenceJson;
}

export interface ReferenceJson {
  resourceId: string;
}

export interface BoundsJson {
  lowerRight: Point;
  upperLeft: Point;
}

/** Where a label stands if not where the stencil puts it: at a point, on an edge, or beside one of its segments. */
export interface LabelJson {
  /** The id of the text in the stencil's view. */
  ref: string;
  edge?: string;
  x?: number;
  y?: number;
  left?: true;
  right?: true;
  top?: true;
  bottom?: true;
  valign?: string;
  align?: string;
  /** From the segment; positive to the left of its direction. */
  distance?: number;
  /** The dockers that bound the segment, by index. */
  from?: number;
  to?: number;
  orientation?: string;
}
