import type { ShapeJson } from "#diagram/shapes";

/** The forward walk gives each shape that it reaches its resource id as `id`. */
type Step = ShapeJson & { id?: string };

/** The shapes of one stencil at any depth. Children come before their parents. */
export const collectShapes = (shapes: readonly ShapeJson[], stencilId: string): ShapeJson[] =>
  shapes.flatMap((shape) => [
    ...collectShapes(Array.isArray(shape.childShapes) ? shape.childShapes : [], stencilId),
    ...(shape.stencil?.id === stencilId ? [shape] : []),
  ]);

/** Every path from the first element along `outgoing`, flows included. */
export function extractSortedSteps(elements?: readonly Step[] | null): Step[] {
  const steps: Step[] = [];
  const elementsById = Object.fromEntries((elements ?? []).map((each) => [each.resourceId, each]));
  getOutgoingElements(elements?.[0], elementsById, steps, true);
  return steps;
}

export const extractSortedStepsOfType = (
  elements: readonly Step[] | null | undefined,
  stencilId: string,
): Step[] => extractSortedSteps(elements).filter(({ stencil }) => stencil?.id === stencilId);

/**
 * Appends the element before each of its branches, and what several paths reach once for each. A path ends where it
 * would run into itself.
 *
 * @param onlyStep leaves this element out if it is a flow; later ones are always appended
 */
export function getOutgoingElements(
  element: Step | undefined,
  elementsById: Readonly<Record<string, Step>> | undefined,
  output: Step[],
  onlyStep = false,
): void {
  const path = new Set<Step>();
  const follow = (current: Step | undefined, isSkipped = false) => {
    if (!current || !elementsById || path.has(current)) return;
    path.add(current);
    for (const next of current.outgoing?.length ? current.outgoing : [undefined]) {
      if (!isSkipped) output.push(Object.assign(current, { id: current.resourceId }));
      if (next && Object.hasOwn(elementsById, next.resourceId)) follow(elementsById[next.resourceId]);
    }
    path.delete(current);
  };
  follow(element, onlyStep && !_elementIsStep(element));
}

export const _elementIsStep = (element?: Partial<ShapeJson>): boolean =>
  element?.stencil !== undefined && element.stencil.id !== "SequenceFlow";
