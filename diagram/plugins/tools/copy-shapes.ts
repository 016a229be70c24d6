import { add, type NodeStencil, type Point, type Rules, subtract } from "#diagram/core";
import {
  type Canvas,
  type Diagram,
  type DiagramJson,
  Edge,
  type Edit,
  inFlowOrder,
  type Node,
  type Shape,
  type ShapeJson,
  writeProperties,
  writeShape,
} from "#diagram/shapes";
import { isLane } from "../lanes/swimlanes.ts";
import { moveNodes, movingNodes } from "../shapes/move-shapes.ts";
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
  const copied = inFlowOrder(getAllShapesToConsider(canvas, shapes));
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

/** The copied model with all shapes where they stood, for a diagram whose lanes may stand elsewhere or be others. */
export function modelFor(diagram: Diagram, { model, corners }: Copy): DiagramJson {
  if (!Array.isArray(model.childShapes)) return model;
  const childShapes = model.childShapes.map((record) => {
    const { parent, bounds } = record;
    if (!parent || !bounds) return record;
    const corner = corners.get(parent.resourceId) ?? { x: 0, y: 0 };
    const by = subtract(corner, cornerOf(diagram, parent.resourceId));
    return {
      ...record,
      bounds: { upperLeft: add(bounds.upperLeft, by), lowerRight: add(bounds.lowerRight, by) },
    };
  });
  return { ...model, childShapes };
}

function cornerOf({ shapes }: Diagram, parent: string): Point {
  return shapes.find(parent)?.absoluteXY ?? { x: 0, y: 0 };
}

/** Moves pasted shapes with the lanes that stand elsewhere than when they were copied. Their edges follow. */
export function followParents(edit: Edit, { corners }: Copy): void {
  const offsetOf = (shape: Shape | undefined): Point => {
    const parent = shape?.parent;
    const corner = parent && corners.get(parent.resourceId);
    return corner ? subtract(parent.absoluteXY, corner) : { x: 0, y: 0 };
  };
  const nodes = new Map(movingNodes(edit.selection).map((node) => [node, offsetOf(node)]));
  if (![...nodes.values()].some(({ x, y }) => x !== 0 || y !== 0)) return;
  const edges = edit.selection.filter((shape) => shape instanceof Edge);
  moveNodes(
    edit,
    nodes,
    new Map(edges.map((edge) => [edge, offsetOf(edge.getSource() ?? edge.getTarget())])),
  );
}

/** The stencil of a copied node whose container isn't here, and which the rules allow nowhere else. */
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
    if (!findParent(canvas, rules, stencil)) return stencil;
  }
  return undefined;
}

/** Where a node goes whose container isn't here: onto the canvas or, in a case, into the plan. */
export function findParent(canvas: Canvas, rules: Rules, stencil: NodeStencil): Canvas | Node | undefined {
  if (rules.canContain(canvas, stencil)) return canvas;
  return isLane({ stencil })
    ? undefined
    : canvas.getChildNodes().find((child) => rules.canContain(child, stencil));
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
