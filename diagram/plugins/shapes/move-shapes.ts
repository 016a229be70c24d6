import { add, type Point } from "#diagram/core";
import { type AbstractShape, Edge, type Edit, Node, Shape } from "#diagram/shapes";
import { followMove } from "../edges/follow-move.ts";

/**
 * The nodes that move when these shapes are moved: none that lies inside another one, and none that sits on the
 * border of another one and so follows it.
 */
export function movingNodes(shapes: readonly Shape[]): Node[] {
  const chosen = new Set<AbstractShape | undefined>(shapes);
  const isInside = ({ parent }: Shape): boolean =>
    parent instanceof Shape && (chosen.has(parent) || isInside(parent));
  return shapes
    .filter((shape) => shape instanceof Node)
    .filter((node) => !chosen.has(node.dock?.shape) && !isInside(node));
}

/** Edges with an end at a shape follow that; only those that are free move by themselves. */
export const isFreeEdge = (shape: Shape): shape is Edge =>
  shape instanceof Edge && !shape.source && !shape.target;

/**
 * Edges keep their course where both their ends move. A border node that moves without its host comes off it.
 */
export function moveShapes(edit: Edit, shapes: readonly Shape[], offset: Point): void {
  const nodes = movingNodes(shapes);
  const moving = new Set<Shape | undefined>(nodes.flatMap(withFollowers));
  const edges = new Set(
    Array.from(moving, (shape) => [...(shape?.outgoing ?? []), ...(shape?.incoming ?? [])])
      .flat()
      .filter((shape) => shape instanceof Edge),
  );

  for (const node of nodes) {
    if (node.dock) edit.attach(node, undefined);
    edit.moveBy(node, offset);
  }
  const stretched: Edge[] = [];
  for (const edge of edges) {
    if (moving.has(edge.source) && moving.has(edge.target)) moveBends(edit, edge, offset);
    else stretched.push(edge);
  }
  for (const edge of shapes.filter(isFreeEdge)) {
    const [first, last] = [edge.points[0], edge.points.at(-1)];
    if (!first || !last) continue;
    moveBends(edit, edge, offset);
    edit.moveEnd(edge, "source", add(first, offset));
    edit.moveEnd(edge, "target", add(last, offset));
  }
  followMove(edit, stretched);
}

const moveBends = (edit: Edit, edge: Edge, offset: Point) =>
  edit.bend(
    edge,
    edge.points.slice(1, -1).map((point) => add(point, offset)),
  );

/** What is inside a node and what sits on borders moves with it. */
function withFollowers(node: Node): Node[] {
  const followers = [...node.children, ...node.outgoing].filter((shape) => shape instanceof Node);
  return [node, ...followers.flatMap(withFollowers)];
}
