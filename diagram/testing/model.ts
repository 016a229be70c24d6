/*
 * Builds diagram JSON for tests from short calls. Shapes are complete once node has made them, but
 * a flow holds only the ids of its ends until model looks both up, computes the docking points and
 * links the source to the flow.
 */
import type { Point } from "#diagram/core";
import type { DiagramJson, ShapeJson } from "#diagram/shapes";

type Box = [x: number, y: number, width: number, height: number];

/** A node as models store it. */
export const node = (
  stencil: string,
  id: string,
  [x, y, width, height]: Box,
  more: Partial<ShapeJson> = {},
): ShapeJson => ({
  resourceId: id,
  stencil: { id: stencil },
  bounds: { upperLeft: { x, y }, lowerRight: { x: x + width, y: y + height } },
  ...more,
});

export const start = (id: string, x: number, y: number) => node("StartNoneEvent", id, [x, y, 30, 30]);
export const end = (id: string, x: number, y: number) => node("EndNoneEvent", id, [x, y, 30, 30]);
/**
 * Properties in more replace the default ones as a whole, so the name is lost unless it is given
 * again.
 */
export const task = (id: string, x: number, y: number, more: Partial<ShapeJson> = {}) =>
  node("UserTask", id, [x, y, 100, 80], { properties: { name: id }, ...more });

interface Flow {
  id?: string;
  stencil?: string;
  bends?: Point[];
  properties?: Record<string, unknown>;
}

/** A flow from the middle of one shape to the middle of another. */
export const flow = (
  from: string,
  to: string,
  { id, stencil = "SequenceFlow", bends = [], properties = {} }: Flow = {},
): FlowJson => ({
  from,
  to,
  id: id ?? `${from}-${to}`,
  stencil,
  bends,
  properties,
});

interface FlowJson {
  from: string;
  to: string;
  id: string;
  stencil: string;
  bends: Point[];
  properties: Record<string, unknown>;
}

/** A model with these shapes; flows are written into the shapes that they join. */
export function model(...parts: (ShapeJson | FlowJson)[]): DiagramJson {
  const shapes = parts.filter((part) => "resourceId" in part);
  const flows = parts.filter((part) => "from" in part);
  // Lists nested shapes too, each parent before its children, so flows can join shapes at any
  // depth.
  const all = (list: ShapeJson[]): ShapeJson[] =>
    list.flatMap((shape) => [shape, ...all(Array.isArray(shape.childShapes) ? shape.childShapes : [])]);
  // Measured from the shape's own upper left corner: a task of 100 by 80 gives 50, 40 wherever it
  // stands.
  const middle = (id: string): Point => {
    const bounds = all(shapes).find(({ resourceId }) => resourceId === id)?.bounds;
    if (!bounds) throw new Error(`No shape ${id}`);
    return {
      x: (bounds.lowerRight.x - bounds.upperLeft.x) / 2,
      y: (bounds.lowerRight.y - bounds.upperLeft.y) / 2,
    };
  };
  for (const { from, id } of flows) {
    const source = all(shapes).find(({ resourceId }) => resourceId === from);
    // Changes the shape that was passed in and keeps its earlier entries. An unknown source is
    // passed over here, but middle throws for it below.
    if (source) source.outgoing = [...(source.outgoing ?? []), { resourceId: id }];
  }
  return {
    childShapes: [
      ...shapes,
      ...flows.map(({ from, to, id, stencil, bends, properties }) => ({
        resourceId: id,
        stencil: { id: stencil },
        properties,
        outgoing: [{ resourceId: to }],
        target: { resourceId: to },
        dockers: [middle(from), ...bends, middle(to)],
      })),
    ],
  };
}
