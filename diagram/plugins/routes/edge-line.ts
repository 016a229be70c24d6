import { isPointInLine, type Point, samePoint, subtract } from "#diagram/core";
import { type Edge, type Edit, getAbsoluteReferencePoint } from "#diagram/shapes";

/** An edge's points, with the reference points of its ends. */
export const lineOf = ({ dockers }: Edge): Point[] => dockers.map(getAbsoluteReferencePoint);

/** Sets an edge's points. The first and the last become the reference points of docked ends. */
export function drawLine(edit: Edit, edge: Edge, line: readonly Point[]): void {
  const before = lineOf(edge);
  for (const end of ["source", "target"] as const) {
    const index = end === "source" ? 0 : -1;
    const [point, present, shape] = [line.at(index), before.at(index), edge.getEnd(end)];
    if (!point || !present || samePoint(point, present)) continue;
    if (shape) edit.dock(edge, end, shape, subtract(point, shape.absoluteXY));
    else edit.moveEnd(edge, end, point);
  }
  edit.bend(edge, line.slice(1, -1));
}

/** Removes points that lie on the line between their neighbors, and those from which it goes straight back. */
export function simplifyLine(line: readonly Point[]): Point[] {
  const kept = line.slice(0, 1);
  for (const [index, point] of line.entries()) {
    const [before, after] = [kept.at(-1), line[index + 1]];
    const isCorner =
      !before || !after || !(isPointInLine(point, before, after) || isTip(point, before, after));
    if (index > 0 && isCorner) kept.push(point);
  }
  return kept;
}

const isTip = (point: Point, before: Point, after: Point): boolean =>
  (["x", "y"] as const).some(
    (axis) => Math.abs(before[axis] - point[axis]) < 1 && Math.abs(after[axis] - point[axis]) < 1,
  );
