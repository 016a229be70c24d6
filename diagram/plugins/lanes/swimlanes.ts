import { type AbstractShape, type Canvas, Edge, Node, Shape } from "#diagram/shapes";

export const isPool = ({ stencil }: Pick<AbstractShape, "stencil">): boolean =>
  stencil.idWithoutNs.endsWith("Pool");

export const isLane = ({ stencil }: Pick<AbstractShape, "stencil">): boolean =>
  stencil.idWithoutNs.endsWith("Lane");

/** The property that says whether a lane shows its name. */
export const captionKey = "diagram-showcaption";

/** Models may hold the value as text. */
export const showsCaption = (lane: Node): boolean => `${lane.property(captionKey)}` !== "false";

/** The direct lanes, in no particular order. */
export const lanesIn = ({ children }: AbstractShape): Node[] =>
  children.filter((child) => child instanceof Node).filter(isLane);

/** The lanes at any depth, in pre-order. */
export const allLanesIn = (shape: AbstractShape): Node[] =>
  lanesIn(shape).flatMap((lane) => [lane, ...allLanesIn(lane)]);

/** The child nodes that aren't lanes. */
export const contentOf = ({ children }: AbstractShape): Node[] =>
  children.filter((child) => child instanceof Node).filter((child) => !isLane(child));

/** The pool that the shape is or lies in. */
export function getParentPool(shape: AbstractShape | undefined): Node | undefined {
  if (!(shape instanceof Shape)) return undefined;
  return shape instanceof Node && isPool(shape) ? shape : getParentPool(shape.parent);
}

/** The lanes that hold no others, or the shape itself if it has no lanes at all, from top to bottom. */
export function getLeafLanes(shape: Node): Node[] {
  const lanes = lanesIn(shape).sort((a, b) => a.bounds.top - b.bounds.top);
  return lanes.length > 0 ? lanes.flatMap(getLeafLanes) : [shape];
}

/** The parent for lanes dropped on a shape: they become siblings of the lane there. */
export function laneDropParent(under: Canvas | Node): Canvas | Node {
  if (!(under instanceof Node) || isPool(under)) return under;
  const { parent } = under;
  if (!parent || parent instanceof Edge) return under;
  return isLane(under) ? parent : laneDropParent(parent);
}
