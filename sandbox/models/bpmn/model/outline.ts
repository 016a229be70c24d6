import { type Box, bottom, center, covers, moved, near, type Point, right, rounded } from "./geometry.ts";
import { readPoint, type Shape } from "./model.ts";
import { stencils } from "./stencils.ts";

type Outline = "box" | "circle" | "diamond";

const outlineOf = (kind: string): Outline => {
  const group = stencils.get(kind)?.group;
  return group === "event" ? "circle" : group === "gateway" ? "diamond" : "box";
};

/** The points of an edge, from border to border; none if an end is unconnected. */
export function lineOf({ record, source, target }: Shape): Point[] {
  if (!source?.box || !target?.box) return [];
  const points = (record.dockers ?? []).flatMap((point) => readPoint(point) ?? []);
  const bends = points.slice(1, -1);
  const start = dockedAt(source.box, points[0]);
  const end = dockedAt(target.box, points.length > 1 ? points.at(-1) : undefined);
  return [
    outlineCrossing(source.kind, source.box, start, bends[0] ?? end),
    ...bends,
    outlineCrossing(target.kind, target.box, end, bends.at(-1) ?? start),
  ];
}

const dockedAt = (box: Box, reference: Point | undefined): Point =>
  reference ? moved(reference, box) : center(box);

/** Where a line from inside a shape to the outside crosses the outline; the start point if it doesn't cross. */
export function outlineCrossing(kind: string, box: Box, from: Point, to: Point): Point {
  if (!covers(box, from) || covers(box, to)) return from;
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const share = shareInside[outlineOf(kind)](box, from, { x: dx, y: dy });
  if (!(share > 0 && share <= 1)) return from;
  return { x: rounded(from.x + dx * share), y: rounded(from.y + dy * share) };
}

/** The fraction of the line that lies inside the shape. */
const shareInside: Record<Outline, (box: Box, from: Point, offset: Point) => number> = {
  box: (box, from, offset) => {
    const side = (towards: number, low: number, high: number, at: number) =>
      towards === 0 ? Infinity : ((towards > 0 ? high : low) - at) / towards;
    return Math.min(side(offset.x, box.x, right(box), from.x), side(offset.y, box.y, bottom(box), from.y));
  },
  circle: (box, from, offset) => {
    const { start, step } = inUnits(box, from, offset);
    const a = step.x ** 2 + step.y ** 2;
    const b = start.x * step.x + start.y * step.y;
    const c = start.x ** 2 + start.y ** 2 - 1;
    return (Math.sqrt(b * b - a * c) - b) / a;
  },
  diamond: (box, from, offset) => {
    const { start, step } = inUnits(box, from, offset);
    const sides = [1, -1].flatMap((x) => [1, -1].map((y) => ({ x, y })));
    const shares = sides.flatMap(({ x, y }) => {
      const towards = x * step.x + y * step.y;
      return towards > 0 ? (1 - x * start.x - y * start.y) / towards : [];
    });
    return Math.min(...shares);
  },
};

/** Both with the centre as origin and half the box as the unit. */
function inUnits(box: Box, from: Point, offset: Point) {
  const [half, high] = [box.width / 2, box.height / 2];
  const { x, y } = center(box);
  return {
    start: { x: (from.x - x) / half, y: (from.y - y) / high },
    step: { x: offset.x / half, y: offset.y / high },
  };
}

/** How far a diagonal line may miss a shape's center and still be docked to it. */
const tolerance = 1.5;

/**
 * The docking point, relative to the shape's corner, of a line that ends at the shape's border. It is the
 * center if the line points there, so that the line stays right when the shape moves.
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
  // Horizontal and vertical lines keep their direction.
  if (Math.abs(dy) < 0.01) return { x: middle.x, y: border.y };
  if (Math.abs(dx) < 0.01) return { x: border.x, y: middle.y };
  const missed = Math.abs((middle.x - end.x) * dy - (middle.y - end.y) * dx) / Math.hypot(dx, dy);
  const isAhead = (middle.x - end.x) * dx + (middle.y - end.y) * dy >= 0;
  return isAhead && missed <= tolerance ? middle : border;
}
