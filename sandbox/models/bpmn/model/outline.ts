import { stencils } from "../language/stencils.ts";
import { type Box, bottom, center, covers, near, type Point, right, tidy } from "./geometry.ts";

type Outline = "box" | "circle" | "diamond";

const outlineOf = (kind: string): Outline => {
  const group = stencils.get(kind)?.group;
  return group === "event" ? "circle" : group === "gateway" ? "diamond" : "box";
};

/** Where a line from a point in a shape to one outside crosses the outline. If it doesn't, it begins at the point. */
export function leave(kind: string, box: Box, from: Point, to: Point): Point {
  if (!covers(box, from) || covers(box, to)) return from;
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const share = shareInside[outlineOf(kind)](box, from, { x: dx, y: dy });
  if (!(share > 0 && share <= 1)) return from;
  return { x: tidy(from.x + dx * share), y: tidy(from.y + dy * share) };
}

/** How much of the way lies inside. */
const shareInside: Record<Outline, (box: Box, from: Point, way: Point) => number> = {
  box: (box, from, way) => {
    const side = (towards: number, low: number, high: number, at: number) =>
      towards === 0 ? Infinity : ((towards > 0 ? high : low) - at) / towards;
    return Math.min(side(way.x, box.x, right(box), from.x), side(way.y, box.y, bottom(box), from.y));
  },
  circle: (box, from, way) => {
    const { start, step } = inUnits(box, from, way);
    const a = step.x ** 2 + step.y ** 2;
    const b = start.x * step.x + start.y * step.y;
    const c = start.x ** 2 + start.y ** 2 - 1;
    return (Math.sqrt(b * b - a * c) - b) / a;
  },
  diamond: (box, from, way) => {
    const { start, step } = inUnits(box, from, way);
    const sides = [1, -1].flatMap((x) => [1, -1].map((y) => ({ x, y })));
    const shares = sides.flatMap(({ x, y }) => {
      const towards = x * step.x + y * step.y;
      return towards > 0 ? (1 - x * start.x - y * start.y) / towards : [];
    });
    return Math.min(...shares);
  },
};

/** Both with the centre as origin and half the box as the unit. */
function inUnits(box: Box, from: Point, way: Point) {
  const [half, high] = [box.width / 2, box.height / 2];
  const { x, y } = center(box);
  return {
    start: { x: (from.x - x) / half, y: (from.y - y) / high },
    step: { x: way.x / half, y: way.y / high },
  };
}

/** How far a sloping line may miss the middle of a shape and still be meant to end there. */
const tolerance = 1.5;

/**
 * The point in a shape at which a line aims that ends at its border, relative to the corner of the shape: the middle
 * if the line points there, so that it stays in order when the shape moves.
 */
export function aimOf(box: Box, end: Point, before: Point): Point {
  const aim = near(end, center(box), 0.5) ? center(box) : aimThrough(box, end, before);
  return { x: aim.x - box.x, y: aim.y - box.y };
}

function aimThrough(box: Box, end: Point, before: Point): Point {
  const middle = center(box);
  const border = {
    x: Math.min(right(box), Math.max(box.x, end.x)),
    y: Math.min(bottom(box), Math.max(box.y, end.y)),
  };
  const [dx, dy] = [end.x - before.x, end.y - before.y];
  // Level and upright lines stay so.
  if (Math.abs(dy) < 0.01) return { x: middle.x, y: border.y };
  if (Math.abs(dx) < 0.01) return { x: border.x, y: middle.y };
  const missed = Math.abs((middle.x - end.x) * dy - (middle.y - end.y) * dx) / Math.hypot(dx, dy);
  const isAhead = (middle.x - end.x) * dx + (middle.y - end.y) * dy >= 0;
  return isAhead && missed <= tolerance ? middle : border;
}
