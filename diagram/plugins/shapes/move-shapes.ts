import { add, type Point } from "#diagram/core";
import { Edge, type Edit, Node, type Parent, type Shape } from "#diagram/shapes";
import { followMove } from "../edges/follow-move.ts";

/**
 * The nodes that move when these shapes are moved: none that lies inside another one, and none that sits on the
 * border of another one and so follows it.
 */
export function movingNodes(shapes: readonly Shape[]): Node[] {
  return shapes
    .filter((shape) => shape instanceof Node)
    .filter((node) => !shapes.some((other) => other !== node && other.holds(node)))
    .filter(({ dock }) => !dock || !shapes.includes(dock.shape));
}

/**
 * Moves shapes, and hands the nodes to a new parent if one is given. Edges keep their course where both their ends
 * move. A border node that moves without its host comes off it.
 */
export function moveShapes(edit: Edit, shapes: readonly Shape[], offset: Point, parent?: Parent): void {
  const nodes = movingNodes(shapes);
  const movesAlong = (shape: Shape | undefined) => nodes.some((node) => node.holds(shape));
  const edges = new Set(shapes.filter((shape) => shape instanceof Edge));
  for (const node of nodes) {
    for (const inside of [node, ...node.descendants()]) {
      for (const edge of [...inside.outgoing, ...inside.incoming]) if (edge instanceof Edge) edges.add(edge);
    }
  }

  for (const node of nodes) {
    if (node.dock) edit.attach(node, undefined);
    edit.moveBy(node, offset);
    if (parent && node.parent !== parent) edit.moveInto(node, parent);
  }
  const stretched: Edge[] = [];
  for (const edge of edges) {
    const isFree = !edge.source && !edge.target;
    const keepsCourse = isFree ? shapes.includes(edge) : movesAlong(edge.source) && movesAlong(edge.target);
    if (!keepsCourse) {
      if (!isFree) stretched.push(edge);
      continue;
    }
    const points = edge.points.map((point) => add(point, offset));
    const [first, last] = [points[0], points.at(-1)];
    if (isFree && first && last) {
      edit.moveEnd(edge, "source", first);
      edit.moveEnd(edge, "target", last);
    }
    edit.bend(edge, points.slice(1, -1));
  }
  followMove(edit, stretched);
}
