import { isOnSegment, type Point, samePoint, subtract } from "#diagram/core";
import { type Edge, type Edit, referencePoint } from "#diagram/shapes";

/** The points through which an edge runs, with its ends where they aim. */
export const lineOf = ({ dockers }: Edge): Point[] => dockers.map(referencePoint);

/** Leads the edge through these points. Docked ends stay at their shapes and aim at the first and the last one. */
export function drawLine(edit: Edit, edge: Edge, line: readonly Point[]): void {
  const before = lineOf(edge);
  for (const end of ["source", "target"] as const) {
    const index = end === "source" ? 0 : -1;
    const [point, present, shape] = [line.at(index), before.at(index), edge[end]];
    if (!point || !present || samePoint(point, present)) continue;
    if (shape) edit.dock(edge, end, shape, subtract(point, shape.origin));
    else edit.moveEnd(edge, end, point);
  }
  edit.bend(edge, line.slice(1, -1));
}

/** The line without the points that lie between their neighbours anyway. */
export function simplifyLine(line: readonly Point[]): Point[] {
  const kept = line.slice(0, 1);
  for (const [index, point] of line.entries()) {
    const [before, after] = [kept.at(-1), line[index + 1]];
    if (index > 0 && before && (!after || !isOnSegment(point, before, after))) kept.push(point);
  }
  return kept;
}
