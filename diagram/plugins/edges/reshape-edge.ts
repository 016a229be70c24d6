import { add, distance, isOnSegment, type Point, projectOnSegment } from "#diagram/core";
import { type Edge, type Edit, magnetsOf, Node, type Shape } from "#diagram/shapes";
import { drawLine, lineOf, simplifyLine } from "./edge-line.ts";
import { aimAreaOf } from "./route-edge.ts";

/** How near a line must be to a place at which it is bent. */
const tolerance = 10;
/** How near to being in line points are pulled. */
const snapDistance = 10;
/** How far from a shape a line runs along it. */
const clearance = 20;

/**
 * The place among the dockers of a new bend point; nothing if the edge is too far off or can't be bent. Of several
 * segments that are near the first one counts.
 */
export function findBend({ points, stencil }: Edge, place: Point): number | undefined {
  const index = points.findIndex((point, at) => {
    const before = points[at - 1];
    return before !== undefined && isOnSegment(place, before, point, tolerance);
  });
  return index > 0 && stencil.figure.bendable ? index : undefined;
}

export const addBend = (edit: Edit, edge: Edge, index: number, place: Point): void =>
  edit.bend(edge, edge.points.slice(1, -1).toSpliced(index - 1, 0, place));

export const removeBend = (edit: Edit, edge: Edge, index: number): void =>
  edit.bend(edge, edge.points.slice(1, -1).toSpliced(index - 1, 1));

/** A bend point that comes to lie on the line between its neighbours goes. */
export const moveBend = (edit: Edit, edge: Edge, index: number, place: Point): void =>
  drawLine(edit, edge, simplifyLine(lineOf(edge).with(index, place)));

/** The place in line with other points of the line, or between the two neighbours, if one of them is near. */
export function snapBend(line: readonly Point[], index: number, place: Point): Point {
  const others = line.filter((_, at) => at !== index);
  const x = findNear(others, "x", place.x);
  const y = findNear(others, "y", place.y);
  if (x !== undefined || y !== undefined) return { x: x ?? place.x, y: y ?? place.y };
  const [before, after] = [line[index - 1], line[index + 1]];
  const foot = before && after && projectOnSegment(before, after, place);
  return foot && distance(foot, place) < snapDistance ? foot : place;
}

export type Axis = "x" | "y";

function findNear(points: readonly Point[], axis: Axis, at: number): number | undefined {
  let found: number | undefined;
  for (const { [axis]: place } of points) {
    if (Math.abs(place - at) < Math.abs((found ?? at + snapDistance) - at)) found = place;
  }
  return found;
}

/** The axis along which a level or upright segment moves; nothing for a sloped one. */
export function axisOf(start: Point, end: Point): Axis | undefined {
  if (Math.abs(start.y - end.y) < 2) return "y";
  return Math.abs(start.x - end.x) < 2 ? "x" : undefined;
}

/**
 * Moves the segment before the docker with the index sideways to a place. At a shape it slides along the side; further
 * out a new corner leads to it.
 */
export function moveSegment(edit: Edit, edge: Edge, index: number, place: Point, snaps: boolean): void {
  const line = lineOf(edge);
  const [start, end] = [line[index - 1], line[index]];
  const axis = start && end && axisOf(start, end);
  if (!axis) return;
  const first = index === 1 ? slideOf(edge.source, start, axis) : undefined;
  const last = index === line.length - 1 ? slideOf(edge.target, end, axis) : undefined;
  const others = [
    ...line.slice(0, index - 1),
    ...line.slice(index + 1),
    ...middlesOf(first && edge.source, last && edge.target),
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
  shapes.filter((shape) => shape !== undefined).map((shape) => add(shape.origin, magnetsOf(shape)[0]));

type Range = readonly [number, number];

/** Where an end of an edge can slide along its shape, and how far the shape is in the way of a line beside it. */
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

/** The nearest place at which a segment either ends at a shape or runs clear of it. */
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
