import { add, type Point } from "#diagram/core";
import {
  type Diagram,
  type DiagramJson,
  Edge,
  type Shape,
  type ShapeJson,
  writeProperties,
  writeShape,
} from "#diagram/shapes";
import { getAllShapesToConsider } from "../shapes/with-content.ts";

export interface Copy {
  readonly model: DiagramJson;
  /** Where the parents of the copied shapes stood on the canvas. */
  readonly corners: ReadonlyMap<string, Point>;
}

/**
 * A model of the shapes with their content, border nodes and inner edges. It refers to nothing outside except their
 * parents; other edge ends become free.
 */
export function copyShapes({ canvas, stencilSet }: Diagram, shapes: readonly Shape[]): Copy {
  const copied = getAllShapesToConsider(canvas, shapes);
  const all = new Set(copied.flatMap((shape) => [shape, ...shape.getChildShapes(true)]));
  const names = new Set(Array.from(all, ({ resourceId }) => resourceId));
  const corners = copied.flatMap(({ parent }) =>
    parent ? [[parent.resourceId, parent.absoluteXY] as const] : [],
  );
  const model = {
    // Plugins find here what the process defines for the copied shapes.
    properties: writeProperties(canvas),
    childShapes: copied.map((shape) => {
      const record = withoutOthers(writeShape(shape, stencilSet.namespace), names);
      const parent = shape.parent && { parent: { resourceId: shape.parent.resourceId } };
      if (!(shape instanceof Edge)) return { ...record, ...parent };
      const dockers = shape.dockers.map(({ point, dock }) =>
        dock && all.has(dock.shape) ? dock.referencePoint : point,
      );
      return { ...record, ...parent, dockers };
    }),
    stencilset: { namespace: stencilSet.namespace },
  };
  return { model, corners: new Map(corners) };
}

/** The copied model for a diagram that may lack some of the parents. Their shapes keep their places on the canvas. */
export function modelFor({ shapes }: Diagram, { model, corners }: Copy): DiagramJson {
  if (!Array.isArray(model.childShapes)) return model;
  const childShapes = model.childShapes.map((record) => {
    const { parent, bounds } = record;
    const corner = parent && !shapes.find(parent.resourceId) && corners.get(parent.resourceId);
    if (!corner || !bounds) return record;
    const { upperLeft, lowerRight } = bounds;
    return { ...record, bounds: { upperLeft: add(upperLeft, corner), lowerRight: add(lowerRight, corner) } };
  });
  return { ...model, childShapes };
}

/** The stencil of a copied node that would land on the canvas, although the rules don't allow it there. */
export function findUnplaceable(
  { canvas, shapes, rules, stencilSets }: Diagram,
  { childShapes }: DiagramJson,
) {
  const records = Array.isArray(childShapes) ? childShapes : [];
  const borderNodes = new Set(
    records.flatMap(({ outgoing = [] }) => outgoing.map(({ resourceId }) => resourceId)),
  );
  for (const record of records) {
    const container = record.parent?.resourceId ?? "";
    const stencil = stencilSets.stencil(record.stencil.id);
    if (stencil?.type !== "node" || borderNodes.has(record.resourceId) || shapes.find(container)) continue;
    // A border node that was copied alone waits to be dragged onto a host.
    if (stencil.figure.docker && container === canvas.resourceId) continue;
    if (!rules.canContain(canvas, stencil)) return stencil;
  }
  return undefined;
}

/** The record without references to shapes outside the copy. */
function withoutOthers({ target, ...record }: ShapeJson, names: ReadonlySet<string>): ShapeJson {
  const { outgoing = [], childShapes } = record;
  return {
    ...record,
    ...(target && names.has(target.resourceId) && { target }),
    outgoing: outgoing.filter(({ resourceId }) => names.has(resourceId)),
    childShapes: Array.isArray(childShapes) ? childShapes.map((child) => withoutOthers(child, names)) : [],
  };
}
