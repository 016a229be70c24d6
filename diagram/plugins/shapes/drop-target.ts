import { Bounds, type Point, subtract } from "#diagram/core";
import { type Canvas, type Diagram, type Dock, Edge, type Edit, Node, type Shape } from "#diagram/shapes";
import { isLane, isPool, laneDropParent } from "../lanes/swimlanes.ts";
import { layoutEdges, recordAims } from "../routes/layout-edges.ts";
import { borderNodesOf, edgesAt, outerBounds } from "./move-shapes.ts";
import { canSplitEdge, splitEdge } from "./split-edge.ts";

/** Where nodes are dropped: into a container or, for a single node, onto a shape's border or into an edge. */
export type DropTarget =
  | { readonly kind: "container"; readonly shape: Canvas | Node; readonly accepts: boolean }
  | { readonly kind: "border"; readonly shape: Node; readonly dock: Dock; readonly accepts: true }
  | { readonly kind: "edge"; readonly shape: Edge; readonly parent: Canvas | Node; readonly accepts: true };

/** Maximum distance of a host's border from the pointer. */
const hitDistance = 20;

/**
 * Finds the drop target under the pointer; undefined left of or above the canvas.
 *
 * @param nodes may be new ones that aren't in the diagram yet
 * @param ignored the dragged shapes; neither they nor their content can be the target
 */
export function findDropTarget(
  diagram: Diagram,
  point: Point,
  nodes: readonly Node[],
  ignored: readonly Shape[] = [],
): DropTarget | undefined {
  const { canvas, shapes } = diagram;
  const { rules } = diagram;
  // On the other sides the canvas grows.
  if (point.x < 0 || point.y < 0) return undefined;
  const isStationary = (shape: Shape) => !ignored.some((other) => other.contains(shape));
  const only = nodes.length === 1 ? nodes[0] : undefined;
  const host = only && findHost(diagram, point, only, isStationary);
  if (host) {
    const dock = { shape: host, referencePoint: subtract(point, host.absoluteXY) };
    return { kind: "border", shape: host, dock, accepts: true };
  }

  // Edges alone always go onto the canvas.
  const under = nodes.length > 0 ? shapes.getAbstractShapesAtPosition(point).filter(isStationary) : [];
  const top = under.findLast((each) => each instanceof Node) ?? canvas;
  const shape = nodes.some(isLane) ? laneDropParent(top) : top;
  const accepts = nodes.every((node) => node.parent === shape || rules.canContain(shape, node));
  const edge = under.at(-1);
  if (only && accepts && edge instanceof Edge && canSplitEdge(rules, edge, only, shape)) {
    return { kind: "edge", shape: edge, parent: shape, accepts };
  }
  return { kind: "container", shape, accepts };
}

/** Attaches nodes, already at their drop position, to the target. */
export function dropNodes(edit: Edit, nodes: readonly Node[], target: DropTarget): void {
  for (const node of nodes) {
    switch (target.kind) {
      case "container":
        moveInto(edit, node, target.shape);
        // One with content may be passing over others.
        if (node.children.length === 0) takeInCovered(edit, node);
        break;
      case "border": {
        const aims = recordAims(edit, edgesAt(node));
        // Last among its siblings, so that it is drawn above its host.
        edit.moveInto(node, target.shape.parent ?? edit.canvas);
        edit.attach(node, target.shape, target.dock.referencePoint);
        layoutEdges(edit, aims);
        break;
      }
      case "edge":
        moveInto(edit, node, target.parent);
        splitEdge(edit, target.shape, node);
        break;
    }
  }
}

/** What lies wholly within a container that was put or drawn around it belongs to it. Pools have a layout of their own. */
export function takeInCovered(edit: Edit, container: Node): void {
  const { parent, absoluteBounds, stencil } = container;
  if (!parent || !edit.rules.isContainer(stencil) || isPool(container) || isLane(container)) return;
  const covered = parent.children
    .filter((child) => child instanceof Node)
    .filter((node) => node !== container && !node.dock)
    .filter((node) => absoluteBounds.include(outerBounds(node)).equals(absoluteBounds));
  for (const node of covered) if (edit.rules.canContain(container, node)) moveInto(edit, node, container);
}

/** Also moves the node's border nodes. */
export function moveInto(edit: Edit, node: Node, parent: Canvas | Node): void {
  if (node.parent === parent) return;
  for (const each of [node, ...borderNodesOf(node)]) edit.moveInto(each, parent);
}

/** The innermost shape on whose border the node may sit at the point. */
function findHost(
  { shapes, rules }: Diagram,
  point: Point,
  borderNode: Node,
  isStationary: (shape: Shape) => boolean,
): Node | undefined {
  if (!borderNode.stencil.figure.docker) return undefined;
  const hosts = [...shapes.within(new Bounds(point.x, point.y, point.x, point.y).widen(hitDistance))]
    .filter((shape) => shape instanceof Node)
    .filter((host) => host.isPointOverOffset(point) && isStationary(host))
    .filter((host) => rules.canConnect({ edge: borderNode, source: host, target: borderNode }));
  return hosts.find((host) => !hosts.some((other) => other !== host && host.contains(other)));
}
