import { Bounds, samePoint } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type AbstractShape, type Diagram, Edge, type Edit, Node, type Parent } from "#diagram/shapes";
import { bandWidth } from "../lanes/place-lanes.ts";
import { isLane, showsCaption } from "../lanes/swimlanes.ts";
import { growAncestors } from "./make-space.ts";
import { moveShapes, outerBounds } from "./move-shapes.ts";

/** Whichever command moved, added or resized a node: it ends up inside its container, and hides no smaller node. */
export const keepVisible: Plugin = {
  name: "KeepVisible",
  partOf: "DIAGRAM.Plugins.DragDropResize",
  start({ diagram }) {
    diagram.editRules.push((edit) => keepNodesVisible(diagram, edit));
  },
};

function keepNodesVisible({ shapes }: Diagram, edit: Edit): void {
  edit.settle();
  const placed = placedNodes(edit);
  const canvasBefore = edit.changes.before<AbstractShape, "bounds">(edit.canvas, "bounds");
  const { width, height } = edit.canvas.bounds;
  // Whoever takes a strip of the canvas away pushes shapes over its edge.
  const isShrunk = width < canvasBefore.width || height < canvasBefore.height;
  for (const parent of new Set(placed.map(({ parent }) => parent))) {
    if (parent === edit.canvas && isShrunk) continue;
    const nodes = placed.filter((node) => node.parent === parent);
    if (parent && !(parent instanceof Edge)) fitInto(edit, nodes, parent);
  }
  const isPlaced = new Set<AbstractShape>(placed);
  for (const node of placed) {
    for (const other of shapes.within(node.absoluteBounds)) {
      // Nodes that moved together keep their order.
      if (other instanceof Node && !isPlaced.has(other)) drawSmallerOnTop(edit, node, other);
    }
  }
}

/** Where a container's content may lie, in canvas units: all of it but a lane's caption band. */
export function contentArea(parent: Parent): Bounds {
  const { left, top, right, bottom } = parent.absoluteBounds;
  const hasBand = parent instanceof Node && isLane(parent) && showsCaption(parent);
  return new Bounds(hasBand ? left + bandWidth : left, top, right, bottom);
}

/** If one of two siblings covers the middle of a smaller one, moves it behind that. */
export function drawSmallerOnTop(edit: Edit, a: Node, b: Node): void {
  const [smaller, larger] = areaOf(a) < areaOf(b) ? [a, b] : [b, a];
  const { parent } = larger;
  // The size of a copy can differ by a rounding error.
  if (!parent || parent !== smaller.parent || areaOf(larger) - areaOf(smaller) < 1) return;
  const hides = edit.rules.isContainer(larger.stencil)
    ? larger.bounds.intersects(smaller.bounds)
    : larger.bounds.isIncluded(smaller.bounds.center);
  const index = parent.children.indexOf(smaller);
  if (hides && index < parent.children.indexOf(larger)) edit.add(larger, parent, index);
}

const areaOf = ({ bounds }: Node): number => bounds.width * bounds.height;

/**
 * The nodes that the edit has put somewhere else by themselves; for a border node, its host. Lanes have their own
 * layout, and the content of a new container stays as it came.
 */
function placedNodes(edit: Edit): Node[] {
  const { changes } = edit;
  const isNew = (shape: AbstractShape | undefined) =>
    shape instanceof Node && changes.before(shape, "parent") === undefined;
  const nodes = [...changes.targets]
    .filter((target) => target instanceof Node)
    .filter((node) => changes.has<AbstractShape>(node, "bounds") || changes.has(node, "parent"))
    .filter((node) => isNew(node) || !edit.boundsBefore(node).equals(node.absoluteBounds))
    .map((node) => (node.dock?.shape instanceof Node ? node.dock.shape : node));
  return [...new Set(nodes)].filter((node) => node.parent && !isLane(node) && !isNew(node.parent));
}

/** Containers grow only to the right and down, so what sticks out at the left or top moves in. */
function fitInto(edit: Edit, nodes: readonly Node[], parent: Parent): void {
  const area = contentArea(parent);
  const box = nodes.map(outerBounds).reduce((all, each) => all.include(each));
  const offset = {
    x: Math.ceil(Math.max(0, area.left - box.left)),
    y: Math.ceil(Math.max(0, area.top - box.top)),
  };
  if (!samePoint(offset, { x: 0, y: 0 })) moveShapes(edit, nodes, offset);
  for (const node of nodes) growAncestors(edit, node);
}
