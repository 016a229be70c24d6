import { Bounds, CONFIG, type Point, type Size, subtract } from "#diagram/core";
import { type Edge, type EdgeEnd, type Edit, getAbsoluteReferencePoint, Node } from "#diagram/shapes";
import { minimumLaneSize } from "../lanes/minimum-size.ts";
import { isLane, isPool } from "../lanes/swimlanes.ts";
import { layoutEdges, recordAims } from "../routes/layout-edges.ts";
import { borderNodesOf, edgesAt } from "./move-shapes.ts";

export type Corner = "northwest" | "southeast";

/** Limits for shapes whose stencil gives none. */
const defaultLimits = {
  min: { width: CONFIG.MINIMUM_SIZE, height: CONFIG.MINIMUM_SIZE },
  max: { width: CONFIG.MAXIMUM_SIZE, height: CONFIG.MAXIMUM_SIZE },
};

/** Tolerance for a line to count as horizontal or vertical. */
const tolerance = 3;

/** The padding that a shrinking container keeps around its content; larger at the top for its name. */
const padding = { left: 10, top: 30, right: 10, bottom: 10 };

/**
 * The bounds of a node when one corner is dragged and the opposite one is fixed. A proportional resize follows the
 * smaller of the two changes.
 */
export function dragCorner(node: Node, corner: Corner, by: Point, keepsRatio: boolean): Bounds {
  const { left, top, right, bottom, width, height } = node.absoluteBounds;
  const sign = corner === "southeast" ? 1 : -1;
  const wanted = { width: width + sign * by.x, height: height + sign * by.y };
  const isFixed = keepsRatio || node.stencil.fixedAspectRatio;
  const fitting = fitSize(wanted, node.bounds, limitsOf(node, corner), isFixed);
  const size = { width: Math.round(fitting.width), height: Math.round(fitting.height) };
  return corner === "southeast"
    ? new Bounds(left, top, left + size.width, top + size.height)
    : new Bounds(right - size.width, bottom - size.height, right, bottom);
}

interface Limits {
  readonly min: Size;
  readonly max: Size;
}

function fitSize(wanted: Size, present: Size, { min, max }: Limits, keepsRatio: boolean): Size {
  const clamp = (value: number, low: number, high: number) => Math.max(low, Math.min(value, high));
  if (!keepsRatio) {
    return {
      width: clamp(wanted.width, min.width, max.width),
      height: clamp(wanted.height, min.height, max.height),
    };
  }
  const { width, height } = present;
  const scale = clamp(
    Math.min(wanted.width / width, wanted.height / height),
    Math.max(min.width / width, min.height / height),
    Math.min(max.width / width, max.height / height),
  );
  return { width: width * scale, height: height * scale };
}

/** A container can't shrink past its content. */
function limitsOf(node: Node, corner: Corner): Limits {
  const { bounds } = node;
  const { figure } = node.stencil;
  if (isPool(node) || isLane(node)) return { min: minimumLaneSize(node, corner), max: defaultLimits.max };
  const min = figure.minimumSize ?? defaultLimits.min;
  const content = contentOf(node).map((child) => child.bounds);
  const extent = (start: "left" | "top", end: "right" | "bottom", length: number) =>
    Math.max(
      ...content.map((box) =>
        corner === "southeast" ? box[end] + padding[end] : length - box[start] + padding[start],
      ),
    );
  return {
    min: {
      width: Math.max(min.width, extent("left", "right", bounds.width)),
      height: Math.max(min.height, extent("top", "bottom", bounds.height)),
    },
    max: figure.maximumSize ?? defaultLimits.max,
  };
}

const contentOf = ({ children }: Node): Node[] => children.filter((child) => child instanceof Node);

/** Gives a node new bounds on the canvas. What is inside stays where it is, and straight edges stay straight. */
export function resizeNode(edit: Edit, node: Node, bounds: Bounds): void {
  const before = node.absoluteBounds;
  const aims = recordAims(edit, [node, ...borderNodesOf(node)].flatMap(edgesAt));
  const straight = [...aims.keys()].flatMap((edge) => straightEnds(edge, node, bounds));
  edit.setBounds(node, node.bounds.moveBy(subtract(bounds.upperLeft, before.upperLeft)).resize(bounds));
  const now = node.absoluteBounds;
  const shift = subtract(before.upperLeft, now.upperLeft);
  for (const child of contentOf(node)) edit.moveBy(child, shift);
  for (const { edge, end, axis, line } of straight) {
    const { dock } = (end === "source" ? edge.dockers[0] : edge.dockers.at(-1)) ?? {};
    const [start, length] = axis === "x" ? [now.left, now.width] : [now.top, now.height];
    if (!dock || line <= start || line >= start + length) continue;
    edit.dock(edge, end, node, { ...dock.referencePoint, [axis]: line - start });
    aims.delete(edge);
  }
  layoutEdges(edit, aims);
}

interface StraightEnd {
  readonly edge: Edge;
  readonly end: EdgeEnd;
  /** "y" for a horizontal edge, "x" for a vertical one. */
  readonly axis: "x" | "y";
  readonly line: number;
}

/** The ends at the node from which an edge runs horizontal or vertical, also once the node has its new bounds. */
function straightEnds(edge: Edge, node: Node, bounds: Bounds): StraightEnd[] {
  const { dockers } = edge;
  const ends = [
    { end: "source", docker: dockers[0], next: dockers[1] },
    { end: "target", docker: dockers.at(-1), next: dockers.at(-2) },
  ] as const;
  return ends.flatMap(({ end, docker, next }) => {
    if (docker?.dock?.shape !== node || !next) return [];
    const [from, to] = [docker, next].map(getAbsoluteReferencePoint) as [Point, Point];
    const axis = (["x", "y"] as const).find((each) => Math.abs(from[each] - to[each]) < tolerance);
    return axis && !bounds.isIncluded(to) ? [{ edge, end, axis, line: from[axis] }] : [];
  });
}
