import type { DiagramJson, Properties, ShapeJson } from "../model/model-json.ts";

/** A step from which the named flows lead on. */
export const step = (
  resourceId: string,
  kind: string,
  properties: Properties = {},
  outgoing: string[] = [],
): ShapeJson => ({
  resourceId,
  stencil: { id: kind },
  properties,
  outgoing: outgoing.map((id) => ({ resourceId: id })),
});

export const flow = (resourceId: string, to: string, properties: Properties = {}, kind = "SequenceFlow") => ({
  ...step(resourceId, kind, properties, [to]),
  target: { resourceId: to },
});

export const holding = (shape: ShapeJson, ...childShapes: ShapeJson[]): ShapeJson => ({
  ...shape,
  childShapes,
});

export const model = (...childShapes: ShapeJson[]): DiagramJson => ({
  resourceId: "canvas",
  properties: { process_id: "order", name: "Order", messagedefinitions: [{ id: "paid", name: "Paid" }] },
  childShapes,
});
