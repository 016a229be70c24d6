import { type AbstractShape, type Canvas, Edge, Node, Shape } from "#diagram/shapes";

export const isPool = ({ stencil }: Pick<AbstractShape, "stencil">): boolean =>
  stencil.localId.endsWith("Pool");

export const isLane = ({ stencil }: Pick<AbstractShape, "stencil">): boolean =>
  stencil.localId.endsWith("Lane");

/** The lanes directly inside, in no certain order. */
export const lanesIn = ({ children }: AbstractShape): Node[] =>
  children.filter((child) => child instanceof Node).filter(isLane);

/** The lanes inside, each before its own. */
export const allLanesIn = (shape: AbstractShape): Node[] =>
  lanesIn(shape).flatMap((lane) => [lane, ...allLanesIn(lane)]);

/** What a lane holds beside lanes. */
export const contentOf = ({ children }: AbstractShape): Node[] =>
  children.filter((child) => child instanceof Node).filter((child) => !isLane(child));

/** The pool that the shape is or lies in. */
export function poolOf(shape: AbstractShape | undefined): Node | undefined {
  if (!(shape instanceof Shape)) return undefined;
  return shape instanceof Node && isPool(shape) ? shape : poolOf(shape.parent);
}

/** The lanes that hold no others, or the shape itself if it has no lanes at all, from top to bottom. */
export function leavesOf(shape: Node): Node[] {
  const lanes = lanesIn(shape).sort((a, b) => a.bounds.top - b.bounds.top);
  return lanes.length > 0 ? lanes.flatMap(leavesOf) : [shape];
}

/** What takes lanes that are let go over a shape: they become neighbours of the lane there. */
export function laneDropParent(under: Canvas | Node): Canvas | Node {
  if (!(under instanceof Node) || isPool(under)) return under;
  const { parent } = under;
  if (!parent || parent instanceof Edge) return under;
  return isLane(under) ? parent : laneDropParent(parent);
}
