import { Bounds, subtract } from "#diagram/core";
import { type Canvas, Edge, type Edit, Node } from "#diagram/shapes";
import { bandWidth } from "../lanes/place-lanes.ts";
import { getLeafLanes, isPool } from "../lanes/swimlanes.ts";
import { moveInto } from "../shapes/drop-target.ts";
import { contentArea, drawSmallerOnTop } from "../shapes/keep-visible.ts";
import { moveShapes, outerBounds } from "../shapes/move-shapes.ts";

/** Between pools that were moved apart. */
const poolGap = 20;

/** Around the shapes that a new pool takes in; at the left there are two caption bands and the first event's name. */
const padding = { left: 2 * bandWidth + 30, other: 30 };

/**
 * Enlarges a pool without lanes so that it holds the whole of every process that it was dropped on. One that begins too
 * far left for the caption band moves to the right as a whole.
 */
export function wrapCoveredNodes(edit: Edit, pool: Node): void {
  const nodes = coveredGroups(edit, pool).flat();
  if (nodes.length === 0) return;
  const box = nodes.map(outerBounds).reduce((all, each) => all.include(each));
  const offset = { x: Math.ceil(Math.max(0, bandWidth - box.left)), y: 0 };
  if (offset.x > 0) moveShapes(edit, nodes, offset);
  const { left, top, right, bottom } = box.moveBy(offset).widen(padding.other);
  const needed = new Bounds(
    Math.max(0, left + padding.other - padding.left),
    Math.max(0, top),
    right,
    bottom,
  );
  edit.setBounds(pool, pool.bounds.include(needed));
}

/**
 * For a pool that was added, moved or resized: separates it from other pools, and moves the nodes under it into its
 * lanes. A node stays on the canvas, drawn above the pool, if a sequence flow ties it to one that doesn't fit.
 */
export function placePool(edit: Edit, pool: Node): void {
  const isNew = edit.changes.before(pool, "parent") === undefined;
  if (!isNew && edit.boundsBefore(pool).equals(pool.absoluteBounds)) return;
  for (const other of nodesOn(edit.canvas)) if (other !== pool && isPool(other)) separate(edit, pool, other);

  const laneFor = (node: Node) =>
    getLeafLanes(pool).find((lane) => {
      const { center, width, height } = outerBounds(node);
      const area = contentArea(lane);
      return area.isIncluded(center) && width <= area.width && height <= area.height;
    });
  for (const group of coveredGroups(edit, pool)) {
    const lanes = group.map(laneFor);
    if (!group.every((node, index) => lanes[index] && edit.rules.canContain(lanes[index], node))) continue;
    for (const [index, node] of group.entries()) if (lanes[index]) adopt(edit, node, lanes[index]);
  }
  for (const node of nodesOn(edit.canvas)) drawSmallerOnTop(edit, pool, node);
}

function adopt(edit: Edit, node: Node, lane: Node): void {
  const box = outerBounds(node);
  const inside = box.moveInside(contentArea(lane));
  if (!inside.equals(box)) moveShapes(edit, [node], subtract(inside.upperLeft, box.upperLeft));
  moveInto(edit, node, lane);
}

/** Moves the lower of two overlapping pools below the other, and further down what it would then cover. */
function separate(edit: Edit, placed: Node, other: Node): void {
  // Pools may touch.
  if (!placed.bounds.widen(-1).intersects(other.bounds)) return;
  const [upper, lower] = placed.bounds.top < other.bounds.top ? [placed, other] : [other, placed];
  moveShapes(edit, [lower], { x: 0, y: upper.bounds.bottom + poolGap - lower.bounds.top });

  const others = nodesOn(edit.canvas).filter((node) => node !== upper && node !== lower && !node.dock);
  const covered = others.filter(({ bounds }) => bounds.intersects(lower.bounds));
  const top = Math.min(...covered.map(({ bounds }) => bounds.top));
  const below = others.filter(({ bounds }) => bounds.top >= top);
  if (below.length > 0) moveShapes(edit, below, { x: 0, y: lower.bounds.bottom + poolGap - top });
}

const nodesOn = ({ children }: Canvas): Node[] => children.filter((child) => child instanceof Node);

/** The nodes of the canvas whose middle lies under the pool, each with all that sequence flows connect to it. */
function coveredGroups({ canvas }: Edit, pool: Node): Node[][] {
  const groups: Set<Node>[] = [];
  for (const node of nodesOn(canvas)) {
    const isCovered = !isPool(node) && pool.bounds.isIncluded(node.bounds.center);
    if (isCovered && !groups.some((group) => group.has(node))) groups.push(connectedNodes(node));
  }
  return groups.map((group) => [...group].filter(({ parent, dock }) => parent === canvas && !dock));
}

function connectedNodes(start: Node): Set<Node> {
  const nodes = new Set([start]);
  for (const node of nodes) {
    const neighbors = node
      .getAllDockedShapes()
      .flatMap((shape) =>
        shape instanceof Edge && shape.stencil.idWithoutNs === "SequenceFlow"
          ? [shape.getSource(), shape.getTarget()]
          : shape,
      );
    for (const neighbor of neighbors) if (neighbor instanceof Node) nodes.add(neighbor);
  }
  return nodes;
}
