import { type AbstractShape, Shape } from "#diagram/shapes";

/** The values under `key` of the start, of its contents and of all that leads to them. Empty values are skipped. */
export const collectPropertiesFromPrecedingElements = (start: Shape, key: string): unknown[] =>
  walkBackwards([start])
    .map((shape) => shape.property(key))
    .filter(Boolean);

/** The shapes that lead to the start, with their contents, whose full stencil id contains the text. */
export const collectElementsFromPrecedingElements = (start: Shape, stencilText: string): Shape[] =>
  walkBackwards(start.incoming).filter(({ stencil }) => stencil.id.includes(stencilText));

/** All shapes that lead to the start or to the containers on the way, edges included. The nearest comes last. */
export const collectSortedElementsFromPrecedingElements = (start: Shape): Shape[] =>
  walkBackwards(start.incoming, ({ parent }) => (parent instanceof Shape ? parent.incoming : [])).reverse();

/** The value of the innermost container around the element that has one. */
export function getPropertyFromParent(element: AbstractShape, key: string): unknown {
  const parent = element instanceof Shape ? element.parent : undefined;
  return parent && (parent.property(key) || getPropertyFromParent(parent, key));
}

/** Depth first and each shape once: a shape, then what leads to it, its children, and `further`. */
function walkBackwards(starts: readonly Shape[], further?: (shape: Shape) => readonly Shape[]): Shape[] {
  const visited = new Set<Shape>();
  const pending = starts.toReversed();
  for (let shape = pending.pop(); shape; shape = pending.pop()) {
    if (visited.has(shape)) continue;
    visited.add(shape);
    pending.push(...[...shape.incoming, ...shape.children, ...(further?.(shape) ?? [])].reverse());
  }
  return [...visited];
}
