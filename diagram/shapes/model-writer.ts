import type { Point, Stencil, StencilSet } from "#diagram/core";
import type { Canvas } from "./canvas.ts";
import { Edge } from "./edge.ts";
import type { BoundsJson, DiagramJson, ShapeJson } from "./model-json.ts";
import type { Node } from "./node.ts";
import type { AbstractShape, Shape, Values } from "./shape.ts";

/** Hosts may change the result: only structured property values are shared with the diagram. */
export function writeDiagram(canvas: Canvas, { namespace, extensions }: StencilSet): DiagramJson {
  return {
    resourceId: canvas.resourceId,
    properties: writeProperties(canvas),
    stencil: { id: canvas.stencil.idWithoutNs },
    childShapes: inFlowOrder(canvas.children).map((shape) => writeShape(shape, namespace)),
    bounds: writeBounds(canvas),
    stencilset: { namespace },
    ssextensions: [...extensions.keys()].filter((name) => !name.endsWith("/meta#")),
  };
}

/**
 * The flows of one source stand as they were stored, and new ones after them. A process may test their conditions in
 * this order, which mustn't depend on which of them lies on top.
 */
export function inFlowOrder(shapes: readonly Shape[]): Shape[] {
  const sourceOf = (shape: Shape) => (shape instanceof Edge ? shape.getSource() : undefined);
  const flows = new Map<Shape | undefined, Edge[]>();
  for (const shape of shapes) {
    const source = sourceOf(shape);
    if (source && shape instanceof Edge) flows.set(source, [...(flows.get(source) ?? []), shape]);
  }
  for (const edges of flows.values()) edges.sort((a, b) => b.number - a.number);
  return shapes.map((shape) => flows.get(sourceOf(shape))?.pop() ?? shape);
}

/** @param namespace of the model; stencils of another set are named in full */
export function writeShape(shape: Shape, namespace: string): ShapeJson {
  const { stencil } = shape;
  const target = shape instanceof Edge ? shape.getTarget() : undefined;
  return {
    resourceId: shape.resourceId,
    properties: writeProperties(shape),
    stencil: { id: stencil.namespace === namespace ? stencil.idWithoutNs : stencil.id },
    childShapes: shape.children.map((child) => writeShape(child, namespace)),
    outgoing: shape.outgoing.map(({ resourceId }) => ({ resourceId })),
    bounds: writeBounds(shape),
    dockers: shape instanceof Edge ? writeDockers(shape) : writeDocker(shape as Node),
    ...(shape.labels.length > 0 && { labels: shape.labels.map((label) => ({ ...label })) }),
    ...(target && { target: { resourceId: target.resourceId } }),
  };
}

export const writeProperties = ({ stencil, properties, hiddenProperties }: AbstractShape) => ({
  ...toRecord(properties, stencil),
  ...toRecord(hiddenProperties, stencil),
});

/** Hosts read the model after every change, when nearly all of these immutable maps are the same as before. */
const records = new WeakMap<Values, Record<string, unknown>>();

/** Stored keys have no prefix. */
function toRecord(values: Values, stencil: Stencil): Record<string, unknown> {
  let record = records.get(values);
  if (!record) {
    const nameOf = (key: string) => stencil.properties.get(key)?.id ?? key.slice(key.indexOf("-") + 1);
    record = Object.fromEntries(Array.from(values, ([key, value]) => [nameOf(key), value]));
    records.set(values, record);
  }
  return record;
}

const writeBounds = ({ bounds }: AbstractShape): BoundsJson => ({
  lowerRight: bounds.lowerRight,
  upperLeft: bounds.upperLeft,
});

const writeDockers = ({ dockers }: Edge): Point[] =>
  dockers.map(({ point, dock }) => ({ ...(dock?.referencePoint ?? point) }));

const writeDocker = ({ stencil, dock, bounds }: Node): Point[] =>
  stencil.figure.docker ? [{ ...(dock?.referencePoint ?? bounds.center) }] : [];
