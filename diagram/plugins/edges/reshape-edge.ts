import {
  add,
  CONFIG,
  getDistancePointToPoint,
  getPointOfIntersectionPointLine,
  isPointInLine,
  type Point,
} from "#diagram/core";
import { type Edge, type Edit, getMagnets, Node, type Shape } from "#diagram/shapes";
import { drawLine, lineOf, simplifyLine } from "../routes/edge-line.ts";
import { aimAreaOf } from "../routes/route-edge.ts";

/** Maximum distance of a new bend point from the line. */
const tolerance = 10;
/** Distance of a segment from a shape that it runs along. */
const clearance = 20;

/**
 * The docker index for a new bend point; undefined if the edge is too far away or can't be bent. The first segment in
 * range wins.
 */
export function findBend({ points, stencil }: Edge, place: Point): number | undefined {
  const index = points.findIndex((point, at) => {
    const before = points[at - 1];
    return before !== undefined && isPointInLine(place, before, point, tolerance);
  });
  return index > 0 && stencil.figure.bendable ? index : undefined;
}

export const addDocker = (edit: Edit, edge: Edge, index: number, place: Point): void =>
  edit.bend(edge, edge.points.slice(1, -1).toSpliced(index - 1, 0, place));

export const removeDocker = (edit: Edit, edge: Edge, index: number): void =>
  edit.bend(edge, edge.points.slice(1, -1).toSpliced(index - 1, 1));

/** Removes the bend point if it ends up on the line between its neighbors. */
export const moveBend = (edit: Edit, edge: Edge, index: number, place: Point): void =>
  drawLine(edit, edge, simplifyLine(lineOf(edge).with(index, place)));

/** Snaps a point to the axes of the line's other points, or onto the line between its neighbors. */
export function snapBend(line: readonly Point[], index: number, place: Point): Point {
  const others = line.filter((_, at) => at !== index);
  const x = findNear(others, "x", place.x);
  const y = findNear(others, "y", place.y);
  if (x !== undefined || y !== undefined) return { x: x ?? place.x, y: y ?? place.y };
  const [before, after] = [line[index - 1], line[index + 1]];
  const foot = before && after && getPointOfIntersectionPointLine(before, after, place, true);
  return foot && getDistancePointToPoint(foot, place) < CONFIG.DOCKER_SNAP_OFFSET ? foot : place;
}

export type Axis = "x" | "y";

function findNear(points: readonly Point[], axis: Axis, at: number): number | undefined {
  let found: number | undefined;
  for (const { [axis]: place } of points) {
    if (Math.abs(place - at) < Math.abs((found ?? at + CONFIG.DOCKER_SNAP_OFFSET) - at)) found = place;
  }
  return found;
}

/** The axis along which a horizontal or vertical segment moves; undefined for a slanted one. */
export function axisOf(start: Point, end: Point): Axis | undefined {
  if (Math.abs(start.y - end.y) < 2) return "y";
  return Math.abs(start.x - end.x) < 2 ? "x" : undefined;
}

/**
 * Moves the segment before the docker at `index` sideways. At a shape it slides along the side; beyond the side a new
 * corner is added.
 */
export function moveSegment(edit: Edit, edge: Edge, index: number, place: Point, snaps: boolean): void {
  const line = lineOf(edge);
  const [start, end] = [line[index - 1], line[index]];
  const axis = start && end && axisOf(start, end);
  if (!axis) return;
  const first = index === 1 ? slideOf(edge.getSource(), start, axis) : undefined;
  const last = index === line.length - 1 ? slideOf(edge.getTarget(), end, axis) : undefined;
  const others = [
    ...line.slice(0, index - 1),
    ...line.slice(index + 1),
    ...middlesOf(first && edge.getSource(), last && edge.getTarget()),
  ];
  const inLine = snaps ? findNear(others, axis, place[axis]) : undefined;
  const at = findFree([first, last], inLine ?? Math.round(place[axis]));
  drawLine(
    edit,
    edge,
    simplifyLine([
      ...line.slice(0, index - 1),
      ...(first && !isWithin(first.aimArea, at) ? [start] : []),
      { ...start, [axis]: at },
      { ...end, [axis]: at },
      ...(last && !isWithin(last.aimArea, at) ? [end] : []),
      ...line.slice(index + 1),
    ]),
  );
}

const middlesOf = (...shapes: (Shape | undefined)[]): Point[] =>
  shapes.filter((shape) => shape !== undefined).map((shape) => add(shape.absoluteXY, getMagnets(shape)[0]));

type Range = readonly [number, number];

/** The range in which an edge's end can slide along its shape, and the range that the shape blocks. */
interface Slide {
  readonly aimArea: Range;
  readonly obstacle: Range;
}

function slideOf(shape: Shape | undefined, aim: Point, axis: Axis): Slide {
  const everywhere: Range = [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY];
  if (!shape) return { aimArea: everywhere, obstacle: everywhere };
  if (!(shape instanceof Node)) return { aimArea: [aim[axis], aim[axis]], obstacle: [aim[axis], aim[axis]] };
  const [aimArea, box] = [aimAreaOf(shape, aim), shape.absoluteBounds.widen(clearance)];
  return axis === "x"
    ? { aimArea: [aimArea.left, aimArea.right], obstacle: [box.left, box.right] }
    : { aimArea: [aimArea.top, aimArea.bottom], obstacle: [box.top, box.bottom] };
}

const isWithin = ([low, high]: Range, at: number) => at >= low && at <= high;

/** The nearest position at which a segment either ends at a shape or clears it. */
function findFree(slides: readonly (Slide | undefined)[], wanted: number): number {
  const present = slides.filter((slide) => slide !== undefined);
  const isFree = (at: number) =>
    present.every(({ aimArea, obstacle: [low, high] }) => isWithin(aimArea, at) || at <= low || at >= high);
  const places = [wanted, ...present.flatMap(({ aimArea, obstacle }) => [...aimArea, ...obstacle])];
  const free = places.filter((at) => Number.isFinite(at) && isFree(at));
  return free.reduce(
    (best, at) => (Math.abs(at - wanted) < Math.abs(best - wanted) ? at : best),
    free[0] ?? wanted,
  );
}
