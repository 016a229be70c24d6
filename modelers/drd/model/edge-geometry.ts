import type { Box, Point } from "./drd-json.ts";

type Side = "left" | "right" | "top" | "bottom";

/** The ends of an edge that runs between the borders of two nodes, and the sides that they lie on. */
export function getEdgeParams(source: Box, target: Box) {
  const start = getNodeIntersection(source, target);
  const end = getNodeIntersection(target, source);
  return {
    sx: start.x,
    sy: start.y,
    tx: end.x,
    ty: end.y,
    sourcePos: getEdgePosition(source, start),
    targetPos: getEdgePosition(target, end),
  };
}

/** Where the ray from the center of `node` towards `other` leaves `node`. For nodes on the same spot, the center. */
function getNodeIntersection(node: Box, other: Box): Point {
  const [dx, dy] = [other.x - node.x, other.y - node.y];
  const [halfWidth, halfHeight] = [node.width / 2, node.height / 2];
  const reach = Math.max(Math.abs(dx) / halfWidth, Math.abs(dy) / halfHeight) || 1;
  return { x: node.x + halfWidth + dx / reach, y: node.y + halfHeight + dy / reach };
}

/** The side of `node` that a point lies on, within one unit. */
function getEdgePosition(node: Box, point: Point): Side {
  const [x, y] = [Math.round(point.x), Math.round(point.y)];
  if (x <= Math.round(node.x) + 1) return "left";
  if (x >= Math.round(node.x) + node.width - 1) return "right";
  if (y <= Math.round(node.y) + 1) return "top";
  return y >= node.y + node.height - 1 ? "bottom" : "top";
}
