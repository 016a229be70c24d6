import { add, getDistancePointToPoint, midPoint, type Point, placeOnFigure, subtract } from "#diagram/core";
import type { Dock, Docker } from "./docker.ts";
import { Edge } from "./edge.ts";
import { Node } from "./node.ts";
import type { Shape } from "./shape.ts";

/** A narrow notch in an outline could keep the search for the border from ending. */
const maxBisections = 40;

/** The point at which a docked docker aims, in canvas units; the docker's own point if it is free. */
export const getAbsoluteReferencePoint = ({ point, dock }: Docker): Point =>
  dock ? add(dock.shape.absoluteXY, dock.referencePoint) : point;

/** The points of a shape to which the ends of edges snap, relative to its upper left corner. New ones take the first. */
export function getMagnets(shape: Shape): readonly [Point, ...Point[]] {
  const { width, height } = shape.bounds;
  const middleOfBox = { x: width / 2, y: height / 2 };
  if (!(shape instanceof Node)) return [middleOfBox];
  const { figure } = shape.stencil;
  const [first = middleOfBox, ...others] = figure.magnets.map((magnet) =>
    placeOnFigure(figure, magnet, { width, height }),
  );
  return [first, ...others];
}

/** The dockers with both ends put where the line meets the outlines of the shapes they are docked to. */
export function dockEnds(dockers: Edge["dockers"]): Edge["dockers"] {
  const [first, ...rest] = dockers;
  const last = rest.pop() ?? first;
  const source = dockEnd(first, getAbsoluteReferencePoint(rest[0] ?? last));
  const target = dockEnd(last, getAbsoluteReferencePoint(rest.at(-1) ?? first));
  return source === first && target === last ? dockers : [source, ...rest, target];
}

function dockEnd(docker: Docker, towards: Point): Docker {
  if (!docker.dock) return docker;
  const { shape } = docker.dock;
  const from = getAbsoluteReferencePoint(docker);
  const point =
    shape instanceof Edge ? shape.meetingPoint : (getIntersectionPoint(shape, from, towards) ?? from);
  return point.x === docker.point.x && point.y === docker.point.y ? docker : { ...docker, point };
}

/** Where the center of a border node lies, in canvas units: on the border, in line with its host's middle. */
export function borderPlace({ shape, referencePoint }: Dock): Point {
  if (shape instanceof Edge) return shape.meetingPoint;
  const from = add(shape.absoluteXY, referencePoint);
  const { width, height, center } = shape.absoluteBounds;
  if (shape instanceof Node && !shape.isPointIncluded(from))
    return getIntersectionPoint(shape, center, from) ?? from;
  const outwards = subtract(from, center);
  const far = { x: from.x + outwards.x * width * height, y: from.y + outwards.y * width * height };
  return getIntersectionPoint(shape, from, far) ?? from;
}

/**
 * The first point outside the shape on the way between a point inside it and one outside; nothing if both are on
 * the same side.
 */
function getIntersectionPoint(shape: Shape, a: Point, b: Point): Point | undefined {
  if (!(shape instanceof Node)) return undefined;
  const coversA = shape.isPointIncluded(a);
  if (coversA === shape.isPointIncluded(b)) return undefined;
  let [inside, outside] = coversA ? [a, b] : [b, a];
  for (let step = 0; step < maxBisections; step++) {
    const half = midPoint(inside, outside);
    if (shape.isPointIncluded(half)) inside = half;
    else outside = half;
    const length = getDistancePointToPoint(inside, outside);
    const next = {
      x: inside.x + (outside.x - inside.x) / length,
      y: inside.y + (outside.y - inside.y) / length,
    };
    if (!shape.isPointIncluded(next)) return next;
  }
  return outside;
}
