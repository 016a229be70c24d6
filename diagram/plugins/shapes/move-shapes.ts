import { add, type Bounds, type Point, samePoint } from "#diagram/core";
import { type AbstractShape, Edge, type Edit, Node, Shape } from "#diagram/shapes";
import { isLane, isPool } from "../lanes/swimlanes.ts";
import { layoutEdges, recordAims } from "../routes/layout-edges.ts";

/** The nodes to move explicitly: not those inside, or on the border of, another moved shape. */
export function movingNodes(shapes: readonly Shape[]): Node[] {
  const chosen = new Set<AbstractShape | undefined>(shapes);
  const isInside = ({ parent }: Shape): boolean =>
    parent instanceof Shape && (chosen.has(parent) || isInside(parent));
  return shapes
    .filter((shape) => shape instanceof Node)
    .filter((node) => !chosen.has(node.dock?.shape) && !isInside(node));
}

export const borderNodesOf = (host: Shape): Node[] =>
  host.getOutgoingNodes().filter(({ dock }) => dock?.shape === host);

export const edgesAt = (shape: Shape): Edge[] =>
  shape.getAllDockedShapes().filter((other) => other instanceof Edge);

/** The bounds of a shape together with its border nodes, in canvas units. */
export const outerBounds = (shape: Shape): Bounds =>
  borderNodesOf(shape).reduce((all, node) => all.include(node.absoluteBounds), shape.absoluteBounds);

/** Only edges with two free ends move by themselves; docked ones follow their shapes. */
export const isFreeEdge = (shape: Shape): shape is Edge =>
  shape instanceof Edge && !shape.getSource() && !shape.getTarget();

/**
 * The shapes that move along with these nodes: border nodes, and edges between moving shapes. Descendants aren't
 * listed.
 */
export function movingWith(nodes: readonly Node[]): (Node | Edge)[] {
  const moving = new Set<AbstractShape | undefined>(nodes.flatMap(withFollowers));
  const shapes = [...moving].filter((shape) => shape instanceof Node);
  const edges = new Set(shapes.flatMap(({ outgoing }) => outgoing.filter((shape) => shape instanceof Edge)));
  return [
    ...shapes.filter(({ parent }) => !moving.has(parent)),
    ...[...edges].filter((edge) => moving.has(edge.getTarget())),
  ];
}

/** A border node that moves without its host is detached. Free ends of the given edges move along. */
export function moveShapes(edit: Edit, shapes: readonly Shape[], offset: Point): void {
  const edges = shapes.filter((shape) => shape instanceof Edge);
  moveNodes(
    edit,
    new Map(movingNodes(shapes).map((node) => [node, offset])),
    new Map(edges.map((edge) => [edge, offset])),
  );
}

/**
 * Moves each node and each edge's free ends by an offset of its own. An edge whose ends move equally keeps its shape.
 */
export function moveNodes(
  edit: Edit,
  nodes: ReadonlyMap<Node, Point>,
  edges: ReadonlyMap<Edge, Point> = new Map(),
): void {
  const moving = new Map<Shape, Point>();
  for (const [node, offset] of nodes) for (const each of withFollowers(node)) moving.set(each, offset);
  const attached = [...moving.keys()].flatMap(edgesAt);
  const aims = recordAims(edit, new Set([...edges.keys(), ...attached]));
  const containers = containersOf(nodes);

  for (const [node, offset] of nodes) {
    if (node.dock) edit.attach(node, undefined);
    edit.moveBy(node, offset);
  }
  for (const edge of aims.keys()) {
    const [source, target] = [edge.getSource(), edge.getTarget()];
    const [start, end] = [source, target].map((shape) => (shape ? moving.get(shape) : edges.get(edge)));
    const movesWhole = start && end && samePoint(start, end);
    if (movesWhole) moveEdge(edit, edge, start);
    if (movesWhole || !(source || target)) aims.delete(edge);
    const [startAim, endAim] = aims.get(edge) ?? [];
    if (!startAim || !endAim) continue;
    aims.set(edge, [
      carryBends(edit, edge, 0, startAim, source && containers.get(source)),
      carryBends(edit, edge, -1, endAim, target && containers.get(target)),
    ]);
  }
  layoutEdges(edit, aims);
}

interface MovedContainer {
  readonly node: Node;
  /** Where it was before. */
  readonly area: Bounds;
  readonly offset: Point;
}

/** The moved container of each shape inside one. Lanes are left out: their pool moves the bend points over them. */
function containersOf(nodes: ReadonlyMap<Node, Point>): Map<AbstractShape, MovedContainer> {
  const containers = new Map<AbstractShape, MovedContainer>();
  for (const [node, offset] of nodes) {
    if (isLane(node)) continue;
    const container = { node, area: node.absoluteBounds, offset };
    for (const shape of node.getChildShapes(true)) containers.set(shape, container);
  }
  return containers;
}

/**
 * Moves the bend points that lay in the container of an edge's end along with it. One outside that was in line with
 * such a point stays in line.
 *
 * @param end the index of the end's docker
 * @param aim at which the end aimed before
 * @returns the aim, moved if the bend point next to it has moved too
 */
function carryBends(edit: Edit, edge: Edge, end: 0 | -1, aim: Point, container?: MovedContainer): Point {
  // Message flows between pools are laid out anew.
  if (!container || (isPool(container.node) && edge.stencil.idWithoutNs === "MessageFlow")) return aim;
  const { area, offset } = container;
  const bends = edge.points.slice(1, -1);
  const isInside = (bend: Point | undefined) => bend !== undefined && area.isIncluded(bend);
  if (!bends.some(isInside)) return aim;
  const moved = bends.map((bend, index) => {
    if (isInside(bend)) return add(bend, offset);
    const next = [bends[index - 1], bends[index + 1]].find(isInside);
    if (next && Math.abs(next.x - bend.x) < 2) return { x: bend.x + offset.x, y: bend.y };
    if (next && Math.abs(next.y - bend.y) < 2) return { x: bend.x, y: bend.y + offset.y };
    return bend;
  });
  edit.bend(edge, moved);
  return isInside(bends.at(end)) ? add(aim, offset) : aim;
}

/** Docked ends follow their shapes. */
function moveEdge(edit: Edit, edge: Edge, offset: Point): void {
  const points = edge.points.map((point) => add(point, offset));
  const [first, last] = [points[0], points.at(-1)];
  edit.bend(edge, points.slice(1, -1));
  if (first && !edge.getSource()) edit.moveEnd(edge, "source", first);
  if (last && !edge.getTarget()) edit.moveEnd(edge, "target", last);
}

/** The node with its descendants and all their border nodes. */
function withFollowers(node: Node): Node[] {
  const followers = [...node.children, ...node.outgoing].filter((shape) => shape instanceof Node);
  return [node, ...followers.flatMap(withFollowers)];
}
