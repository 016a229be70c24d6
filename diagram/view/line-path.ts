import { getDistancePointToPoint, getPointBetweenTwoPoints, type Point } from "#diagram/core";

/** How far the corners of lines are rounded. */
const cornerRadius = 8;

/** Path data of a line through the points. */
export const sharpPath = (points: readonly Point[]): string =>
  `M${points.map(({ x, y }) => `${x} ${y}`).join("L")}`;

/** The same with rounded corners. */
export function roundedPath(points: readonly Point[]): string {
  const parts = points.map((point, index) => {
    const [before, after] = [points[index - 1], points[index + 1]];
    if (!before) return `M${point.x} ${point.y}`;
    if (!after) return `L${point.x} ${point.y}`;
    const start = cornerEnd(point, before);
    const end = cornerEnd(point, after);
    return `L${start.x} ${start.y}Q${point.x} ${point.y} ${end.x} ${end.y}`;
  });
  return parts.join("");
}

/** A corner takes up half of a segment at most. */
function cornerEnd(corner: Point, next: Point): Point {
  const length = getDistancePointToPoint(corner, next);
  return length === 0 ? corner : getPointBetweenTwoPoints(corner, next, Math.min(cornerRadius / length, 0.5));
}
