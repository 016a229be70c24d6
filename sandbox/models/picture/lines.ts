import {
  type Box,
  center,
  moved,
  outlineCrossing,
  type Point,
  readPoint,
  type Shape,
} from "#sandbox/models/bpmn";

/** The points of an edge, from border to border; none if an end is unconnected. */
export function lineOf({ record, source, target }: Shape): Point[] {
  if (!source?.box || !target?.box) return [];
  const points = (record.dockers ?? []).flatMap((point) => readPoint(point) ?? []);
  const bends = points.slice(1, -1);
  const start = aim(source.box, points[0]);
  const end = aim(target.box, points.length > 1 ? points.at(-1) : undefined);
  return [
    outlineCrossing(source.kind, source.box, start, bends[0] ?? end),
    ...bends,
    outlineCrossing(target.kind, target.box, end, bends.at(-1) ?? start),
  ];
}

const aim = (box: Box, reference: Point | undefined): Point =>
  reference ? moved(reference, box) : center(box);

const radius = 8;

/** A path with round corners. */
export function roundedPath(points: readonly Point[]): string {
  return points
    .map((point, index) => {
      const [before, after] = [points[index - 1], points[index + 1]];
      if (!before) return `M${point.x} ${point.y}`;
      if (!after) return `L${point.x} ${point.y}`;
      const [from, to] = [towards(point, before), towards(point, after)];
      return `L${from.x} ${from.y}Q${point.x} ${point.y} ${to.x} ${to.y}`;
    })
    .join("");
}

function towards(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  const share = Math.min(radius, length / 2) / length;
  return { x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share };
}
