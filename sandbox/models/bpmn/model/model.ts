import { type Box, moved, type Point } from "./geometry.ts";
import { isRecord, recordOf } from "./json-value.ts";
import type { BoundsJson, DiagramJson, Properties, ShapeJson } from "./model-json.ts";
import { isEdge } from "./stencils.ts";

/** A shape with what it belongs to and what it is connected with. */
export interface Shape {
  readonly id: string;
  /** The id of its stencil. */
  readonly kind: string;
  readonly record: ShapeJson;
  readonly properties: Properties;
  readonly parent: Shape | undefined;
  readonly children: Shape[];
  /** On the canvas. Edges and shapes without bounds have none. */
  readonly box: Box | undefined;
  /** Edges only. */
  source?: Shape;
  target?: Shape;
  /** The shape on whose border it sits. */
  host?: Shape;
  /** The edges that begin at a shape, in the order in which the process tests their conditions. */
  readonly outgoing: Shape[];
  readonly incoming: Shape[];
}

export interface Model {
  readonly record: DiagramJson;
  readonly properties: Properties;
  /** All shapes, each before those inside it. */
  readonly shapes: readonly Shape[];
}

/** Why a JSON text is no model. */
export class ModelProblem extends Error {}

const maxDepth = 200;

/** Reads model JSON as it arrives. References to shapes that don't exist are passed over. */
export function readModel(json: unknown): Model {
  if (!isRecord(json)) throw new ModelProblem("The model must be a JSON object");
  const shapes: Shape[] = [];
  const addAll = (holder: Record<string, unknown>, parent: Shape | undefined, depth: number) => {
    if (depth > maxDepth) throw new ModelProblem("The shapes are nested too deeply");
    for (const record of childRecords(holder)) {
      const shape = readShape(record, parent);
      shapes.push(shape);
      parent?.children.push(shape);
      addAll(record, shape, depth + 1);
    }
  };
  addAll(json, undefined, 0);
  connect(shapes);
  return { record: json, properties: propertiesOf(json), shapes };
}

/** Old models hold the list as JSON text. */
function childRecords({ childShapes = [] }: Record<string, unknown>): ShapeJson[] {
  let list = childShapes;
  if (typeof list === "string") {
    try {
      list = JSON.parse(list);
    } catch {
      throw new ModelProblem("childShapes holds a text that is no JSON");
    }
  }
  if (!Array.isArray(list)) throw new ModelProblem("childShapes must be a list");
  return list.map((record) => {
    if (!isRecord(record) || typeof record.resourceId !== "string") {
      throw new ModelProblem("Every shape needs a resourceId");
    }
    if (!isRecord(record.stencil) || typeof record.stencil.id !== "string") {
      throw new ModelProblem(`The shape ${record.resourceId} has no stencil id`);
    }
    return record as unknown as ShapeJson;
  });
}

function readShape(record: ShapeJson, parent: Shape | undefined): Shape {
  const kind = record.stencil.id;
  const box = isEdge(kind) ? undefined : readBox(record.bounds);
  return {
    id: record.resourceId,
    kind,
    record,
    properties: propertiesOf(record),
    parent,
    children: [],
    box: box && moved(box, parent?.box ?? { x: 0, y: 0 }),
    outgoing: [],
    incoming: [],
  };
}

const propertiesOf = ({ properties }: Record<string, unknown>): Properties =>
  isRecord(properties) ? properties : {};

function readBox(bounds: BoundsJson | undefined): Box | undefined {
  const [from, to] = [readPoint(bounds?.upperLeft), readPoint(bounds?.lowerRight)];
  return from && to && { ...from, width: to.x - from.x, height: to.y - from.y };
}

export const readPoint = (point: Partial<Point> | undefined): Point | undefined =>
  typeof point?.x === "number" && typeof point.y === "number" ? { x: point.x, y: point.y } : undefined;

/** The shape that lists an edge is its source; an edge is connected to its target only if it lists that too. */
function connect(shapes: readonly Shape[]): void {
  // Where two shapes share an id, references mean the first.
  const byId = new Map(shapes.toReversed().map((shape) => [shape.id, shape]));
  for (const shape of shapes) {
    const named = referencesOf(shape.record);
    const targetId = isEdge(shape.kind) ? (shape.record.target?.resourceId ?? named[0]) : undefined;
    for (const id of named) {
      const other = byId.get(id);
      if (!other) continue;
      if (id === targetId) shape.target = other;
      else if (isEdge(other.kind)) other.source = shape;
      else if (!isEdge(shape.kind)) other.host = shape;
    }
  }
  for (const shape of shapes) {
    for (const id of referencesOf(shape.record)) {
      const edge = byId.get(id);
      if (edge?.source === shape && !shape.outgoing.includes(edge)) shape.outgoing.push(edge);
    }
    sortFlows(shape);
    shape.target?.incoming.push(shape);
  }
}

/** Flows that were drawn after the order was set come last. */
function sortFlows({ outgoing, properties }: Shape): void {
  const order = recordOf(properties.sequencefloworder);
  const ids = isRecord(order) ? order.sequenceFlowOrder : undefined;
  if (!Array.isArray(ids)) return;
  const placeOf = ({ id }: Shape) => (ids.includes(id) ? ids.indexOf(id) : ids.length);
  outgoing.sort((a, b) => placeOf(a) - placeOf(b));
}

export const referencesOf = ({ outgoing }: ShapeJson): string[] =>
  Array.isArray(outgoing) ? outgoing.flatMap(({ resourceId }) => resourceId ?? []) : [];
