import { midPoint, type Point } from "#diagram/core";
import type { Edge } from "#diagram/shapes";
import { type Axis, axisOf } from "./reshape-edge.ts";

/** Shorter segments have no handle of their own. */
const minSegmentLength = 40;

/** A drag handle of an edge: an end, a bend point, or the middle of a segment. */
export interface Handle {
  readonly kind: "end" | "bend" | "segment";
  /** The index of the docker, or of the docker after the segment. */
  readonly index: number;
  readonly place: Point;
  /** The axis along which a horizontal or vertical segment moves. */
  readonly axis?: Axis | undefined;
  /** For an end that isn't docked to a shape. */
  readonly isLoose?: boolean;
}

export function handlesOf({ points, dockers, stencil }: Edge): Handle[] {
  return points.flatMap((place, index) => {
    const isEnd = index === 0 || index === points.length - 1;
    const docker: Handle = isEnd
      ? { kind: "end", index, place, isLoose: !dockers[index]?.dock }
      : { kind: "bend", index, place };
    const before = points[index - 1];
    if (!before || Math.hypot(place.x - before.x, place.y - before.y) < minSegmentLength) return [docker];
    const axis = axisOf(before, place);
    if (!axis && !stencil.figure.bendable) return [docker];
    return [{ kind: "segment", index, place: midPoint(before, place), axis }, docker];
  });
}
