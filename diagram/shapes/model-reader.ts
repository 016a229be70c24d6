import { Bounds, type Point, type Stencil, type StencilSet } from "#diagram/core";
import { Edge } from "./edge.ts";
import type { Edit } from "./edit.ts";
import type { BoundsJson, DiagramJson, ReferenceJson, ShapeJson } from "./model-json.ts";
import { Node } from "./node.ts";
import type { AbstractShape, Parent, Shape } from "./shape.ts";

/** In words for the user; nothing if the stencil set offers every shape of the model. */
export function findUnsupported(json: DiagramJson, stencilSet: StencilSet): string | undefined {
  const ids = recordsOf(json.childShapes).map(({ record }) => record.stencil.id);
  const refused = ids.find((id) => stencilSet.stencil(id)?.isRefused);
  const unknown = ids.filter((id) => !stencilSet.stencil(id));
  if (refused === undefined && unknown.length === 0) return undefined;
  const names = refused ?? `[${unknown.join(", ")}].`;
  return `The imported model contains unsupported constructs ${names} Please correct the model and retry.`;
}

/** Finds shapes that the diagram already has. */
type Find = (resourceId: string) => Shape | undefined;

interface Entry<Kind extends Shape = Shape> {
  readonly shape: Kind;
  readonly record: ShapeJson;
  readonly parent: string | undefined;
}

/**
 * Adds the shapes of a model whose stencils are all known, and gives them back in the model's order. References
 * to shapes that don't exist are passed over.
 */
export function readShapes(
  edit: Edit,
  json: DiagramJson,
  stencilSet: StencilSet,
  findPresent: Find,
): Shape[] {
  const entries = recordsOf(json.childShapes).flatMap(({ record, parent }): Entry[] => {
    const stencil = stencilSet.stencil(record.stencil.id);
    return stencil ? [{ shape: createShape(record.resourceId, stencil), record, parent }] : [];
  });
  const isNode = (entry: Entry): entry is Entry<Node> => entry.shape instanceof Node;
  const isEdge = (entry: Entry): entry is Entry<Edge> => entry.shape instanceof Edge;
  // Where two shapes share an id, references mean the first.
  const byId = new Map(entries.toReversed().map((entry) => [entry.shape.resourceId, entry]));
  const find: Find = (id) => byId.get(id)?.shape ?? findPresent(id);
  const dockerOf = (shape: Shape, index: number) =>
    readPoint(byId.get(shape.resourceId)?.record.dockers?.at(index));

  for (const { shape, record } of entries) {
    readProperties(edit, shape, record.properties ?? {});
  }
  addToParents(edit, entries, find);
  for (const { shape, record } of entries.filter(isNode)) {
    const bounds = readBounds(record.bounds);
    if (bounds) edit.setBounds(shape, bounds);
  }

  for (const { shape, record } of entries.filter(isEdge)) {
    const points = (record.dockers ?? []).flatMap((point) => readPoint(point) ?? []);
    const [first, last] = [points[0], points.at(-1)];
    if (points.length < 2 || !first || !last) continue;
    edit.moveEnd(shape, "source", first);
    edit.moveEnd(shape, "target", last);
    edit.bend(shape, points.slice(1, -1));
  }
  const beginAt = (host: Shape, other: Shape | undefined) => {
    if (other instanceof Edge) edit.dock(other, "source", host, dockerOf(other, 0) ?? middleOf(host));
    else if (other instanceof Node && other.stencil.figure.docker)
      edit.attach(other, host, dockerOf(other, 0));
  };
  for (const { shape, record } of entries.filter(isNode)) {
    for (const { resourceId } of record.outgoing ?? []) beginAt(shape, find(resourceId));
  }
  for (const { shape, record } of entries.filter(isEdge)) {
    const target = (record.target ?? firstTarget(edit, shape, record, find))?.resourceId;
    for (const { resourceId } of record.outgoing ?? []) {
      const other = find(resourceId);
      if (resourceId !== target) beginAt(shape, other);
      else if (other) edit.dock(shape, "target", other, dockerOf(shape, -1) ?? middleOf(other));
    }
  }
  edit.settle({ keepsBorderNodes: true });
  for (const { shape, record } of entries.filter(isEdge)) keepBounds(edit, shape, readBounds(record.bounds));
  // Only now, since labels and nodes on edges follow whatever happens to the line.
  for (const { shape, record } of entries)
    if (Array.isArray(record.labels)) edit.setLabels(shape, record.labels);
  for (const { shape, record } of entries.filter(isNode)) {
    const bounds = shape.parent instanceof Edge ? readBounds(record.bounds) : undefined;
    if (bounds) edit.setBounds(shape, bounds);
  }
  return entries.map(({ shape }) => shape);
}

/**
 * Where a record doesn't name the target, it is what begins at the edge first; but an edge there may also be one that
 * really begins at this one.
 */
function firstTarget(edit: Edit, edge: Edge, { outgoing }: ShapeJson, find: Find): ReferenceJson | undefined {
  const first = outgoing?.[0];
  const shape = first && find(first.resourceId);
  const isTarget =
    !(shape instanceof Edge) || edit.rules.canConnect({ edge: edge.stencil, target: shape.stencil });
  return isTarget ? first : undefined;
}

function createShape(resourceId: string, stencil: Stencil): Shape {
  return stencil.type === "node" ? new Node(resourceId, stencil) : new Edge(resourceId, stencil);
}

/** All records, each before those inside it. */
function recordsOf(
  childShapes: ShapeJson[] | string | undefined,
  holder?: string,
): { record: ShapeJson; parent: string | undefined }[] {
  const records: ShapeJson[] =
    typeof childShapes === "string" ? JSON.parse(childShapes) : (childShapes ?? []);
  return records.flatMap((record) => [
    { record, parent: record.parent?.resourceId ?? holder },
    ...recordsOf(record.childShapes, record.resourceId),
  ]);
}

function addToParents(edit: Edit, entries: readonly Entry[], find: Find): void {
  const children = new Map<Parent, Shape[]>();
  for (const { shape, parent } of entries) {
    const named = parent === undefined || shape instanceof Edge ? undefined : find(parent);
    const holder = named instanceof Node || named instanceof Edge ? named : edit.canvas;
    const siblings = children.get(holder);
    if (siblings) siblings.push(shape);
    else children.set(holder, [shape]);
  }
  for (const [parent, shapes] of children) edit.addAll(shapes, parent);
}

/** Names of records' own fields, which older models also hold among the properties. */
const reserved = new Set(["bounds", "parent", "target", "dockers", "docker", "outgoing", "incoming"]);

function readProperties(edit: Edit, shape: AbstractShape, values: Record<string, unknown>): void {
  const properties = new Map(shape.properties);
  const hidden = new Map(shape.hiddenProperties);
  for (const [name, value] of Object.entries(values)) {
    const key = `diagram-${name}`;
    const property = shape.stencil.properties.get(key);
    if (property) properties.set(key, property.isList && typeof value === "string" ? readList(value) : value);
    else if (!reserved.has(name)) hidden.set(key, value);
  }
  edit.changes.write(shape, "properties", properties);
  if (hidden.size > 0) edit.changes.write(shape, "hiddenProperties", hidden);
}

/** A list may be stored as JSON text, or as its only entry. */
function readList(text: string): unknown[] {
  const trimmed = text.trim();
  if (trimmed === "") return [];
  try {
    const list: unknown = trimmed.startsWith("[") ? JSON.parse(trimmed) : undefined;
    return Array.isArray(list) ? list : [trimmed];
  } catch {
    return [trimmed];
  }
}

export function readBounds(json: BoundsJson | undefined): Bounds | undefined {
  const upperLeft = readPoint(json?.upperLeft);
  const lowerRight = readPoint(json?.lowerRight);
  return upperLeft && lowerRight && new Bounds(upperLeft.x, upperLeft.y, lowerRight.x, lowerRight.y);
}

const readPoint = (json: Partial<Point> | undefined): Point | undefined =>
  json && Number.isFinite(json.x) && Number.isFinite(json.y)
    ? { x: Number(json.x), y: Number(json.y) }
    : undefined;

const middleOf = ({ bounds }: Shape): Point => ({ x: bounds.width / 2, y: bounds.height / 2 });

/** Other editors find the outline of a shape a little elsewhere: such bounds stay as they were stored. */
function keepBounds(edit: Edit, edge: Edge, stored: Bounds | undefined): void {
  const { bounds } = edge;
  const isClose =
    stored !== undefined &&
    [
      stored.left - bounds.left,
      stored.top - bounds.top,
      stored.right - bounds.right,
      stored.bottom - bounds.bottom,
    ].every((difference) => Math.abs(difference) <= 2);
  if (isClose) edit.changes.write<AbstractShape, "bounds">(edge, "bounds", stored);
}

/**
 * Values of the canvas that its stencil defines are stored as text, unless the property is a list or holds
 * structured values.
 */
export function readCanvasProperties(edit: Edit, json: DiagramJson, keepsStructure: boolean): void {
  const { canvas } = edit;
  const values = Object.entries(json.properties ?? {}).map(([name, value]) => {
    const property = canvas.stencil.properties.get(`diagram-${name}`);
    const asIs =
      !property || typeof value === "string" || property.isList || (keepsStructure && property.isJson);
    return [name, asIs ? value : JSON.stringify(value)];
  });
  readProperties(edit, canvas, Object.fromEntries(values));
}
