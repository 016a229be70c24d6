import {
  type Bounds,
  getPointBetweenTwoPoints,
  type Point,
  type Property,
  type Stencil,
  type StencilSets,
} from "#diagram/core";
import { Edge } from "./edge.ts";
import type { Edit } from "./edit.ts";
import type { DiagramJson, ShapeJson } from "./model-json.ts";
import { allRecords, readBounds, readPoint } from "./model-records.ts";
import { Node } from "./node.ts";
import { type AbstractShape, type Parent, provideId, type Shape } from "./shape.ts";
import { readLabels, resizeLabels } from "./stored-labels.ts";

type Find = (resourceId: string) => Shape | undefined;

/**
 * Adds the shapes of a model whose stencils are all known, and gives them back in the model's order. References
 * to shapes that don't exist are ignored. Throws for a model that contradicts itself.
 *
 * @param findPresent finds the shapes that the diagram already has
 */
export function addShapeObjects(
  edit: Edit,
  json: DiagramJson,
  stencilSets: StencilSets,
  findPresent: Find,
): Shape[] {
  return new ShapeReader(edit, findPresent).read(json, stencilSets);
}

/**
 * Values of the canvas that its stencil defines are stored as text, unless the property is a list or holds
 * structured values.
 */
export function readCanvasProperties(edit: Edit, json: DiagramJson, keepsStructure: boolean): void {
  const { canvas } = edit;
  const values = Object.entries(json.properties ?? {}).map(([name, value]) => {
    const property = canvas.stencil.propertyById(name);
    const asIs =
      !property || typeof value === "string" || property.isList || (keepsStructure && property.isJson);
    return [name, asIs ? value : JSON.stringify(value)];
  });
  readProperties(edit, canvas, Object.fromEntries(values));
}

class ShapeReader {
  readonly #edit: Edit;
  readonly #findPresent: Find;
  /** In the model's order. */
  readonly #records = new Map<Shape, ShapeJson>();
  readonly #byId = new Map<string, Shape>();

  constructor(edit: Edit, findPresent: Find) {
    this.#edit = edit;
    this.#findPresent = findPresent;
  }

  read(json: DiagramJson, stencilSets: StencilSets): Shape[] {
    const edit = this.#edit;
    this.#createShapes(json, stencilSets);
    const shapes = [...this.#records.keys()];
    const nodes = shapes.filter((shape) => shape instanceof Node);
    const edges = shapes.filter((shape) => shape instanceof Edge);

    for (const node of nodes) this.#placeNode(node);
    for (const edge of edges) this.#placeDockers(edge);
    for (const node of nodes) {
      for (const { resourceId } of this.#record(node).outgoing ?? [])
        this.#beginAt(node, this.#find(resourceId));
    }
    for (const edge of edges) this.#connectEdge(edge);
    edit.settle({ keepsBorderNodes: true });
    for (const edge of edges) this.#finishEdge(edge);
    // Only now, since labels and nodes on edges follow whatever happens to the line.
    for (const shape of shapes) this.#readLabels(shape);
    for (const node of nodes) if (node.parent instanceof Edge) this.#placeNode(node);
    return shapes;
  }

  #find(resourceId: string): Shape | undefined {
    return this.#byId.get(resourceId) ?? this.#findPresent(resourceId);
  }

  #record(shape: Shape): Partial<ShapeJson> {
    return this.#records.get(shape) ?? {};
  }

  /** Where shapes share an id, references mean the first, and the others get new ids. */
  #createShapes(json: DiagramJson, stencilSets: StencilSets): void {
    const edit = this.#edit;
    const created = new Map<ShapeJson | undefined, Shape>();
    const containers = new Map<Shape, Shape | undefined>();
    for (const { record, container } of allRecords(json.childShapes)) {
      const stencil = stencilSets.stencil(record.stencil.id);
      if (!stencil) continue;
      const shape = createShape(this.#byId.has(record.resourceId) ? provideId() : record.resourceId, stencil);
      const read = edit.hooks.beforeDeserialize(shape, record);
      created.set(record, shape);
      containers.set(shape, created.get(container));
      this.#byId.set(shape.resourceId, shape);
      this.#records.set(shape, read);
      readProperties(edit, shape, read.properties ?? {});
    }

    const children = new Map<Parent, Shape[]>();
    for (const [shape, { parent }] of this.#records) {
      const named = parent?.resourceId ? this.#find(parent.resourceId) : containers.get(shape);
      const holder =
        shape instanceof Node && (named instanceof Node || named instanceof Edge) ? named : edit.canvas;
      const siblings = children.get(holder);
      if (siblings) siblings.push(shape);
      else children.set(holder, [shape]);
    }
    for (const [parent, shapes] of children) edit.addAll(shapes, parent);
  }

  #placeNode(node: Node): void {
    const bounds = readBounds(this.#record(node).bounds);
    if (bounds) this.#edit.setBounds(node, bounds);
  }

  /** Without `dockers` the line is straight for now, and gets the bend points of its stencil back once it is docked. */
  #placeDockers(edge: Edge): void {
    const { dockers } = this.#record(edge);
    if (!dockers) this.#edit.bend(edge, []);
    const points = (dockers ?? []).flatMap((point) => readPoint(point) ?? []);
    const [first, last] = [points[0], points.at(-1)];
    if (points.length < 2 || !first || !last) return;
    this.#edit.moveEnd(edge, "source", first);
    this.#edit.moveEnd(edge, "target", last);
    this.#edit.bend(edge, points.slice(1, -1));
  }

  #connectEdge(edge: Edge): void {
    const target = this.#targetId(edge);
    for (const { resourceId } of this.#record(edge).outgoing ?? []) {
      const other = this.#find(resourceId);
      if (resourceId !== target) this.#beginAt(edge, other);
      else if (other)
        this.#edit.dock(edge, "target", other, this.#reference(edge, -1, other) ?? middleOf(other));
    }
  }

  /**
   * Where a record doesn't name the target, it is the first entry of `outgoing`; but an edge there may also be one that
   * begins at this one.
   */
  #targetId(edge: Edge): string | undefined {
    const { target, outgoing } = this.#record(edge);
    if (target) return target.resourceId;
    const first = outgoing?.[0]?.resourceId;
    const shape = first === undefined ? undefined : this.#find(first);
    const isTarget =
      !(shape instanceof Edge) || this.#edit.rules.canConnect({ edge: edge.stencil, target: shape.stencil });
    return isTarget ? first : undefined;
  }

  #beginAt(host: Shape, other: Shape | undefined): void {
    if (other instanceof Edge) {
      this.#edit.dock(other, "source", host, this.#reference(other, 0, host) ?? middleOf(host));
    } else if (other instanceof Node && other.stencil.figure.docker) {
      this.#edit.attach(other, host, this.#reference(other, 0, host));
    }
  }

  /** A stored docker as a point on its host. It is scaled where the host's stencil forced another size on it. */
  #reference(shape: Shape, index: number, host: Shape): Point | undefined {
    const point = readPoint(this.#record(shape).dockers?.at(index));
    const stored = this.#overriddenBounds(host);
    if (!point || !stored) return point;
    const { width, height } = host.bounds;
    return {
      x: (point.x * width) / (stored.width || width),
      y: (point.y * height) / (stored.height || height),
    };
  }

  /** The stored bounds of a node that couldn't take their size. */
  #overriddenBounds(shape: Shape): Bounds | undefined {
    const stored = shape instanceof Node ? readBounds(this.#record(shape).bounds) : undefined;
    return stored?.equals(shape.bounds) ? undefined : stored;
  }

  #finishEdge(edge: Edge): void {
    const { dockers, bounds } = this.#record(edge);
    if (!dockers) {
      const [first, last = first] = [edge.dockers[0].point, edge.points.at(-1)];
      const { points } = edge.stencil.figure;
      const bends = points
        .slice(1, -1)
        .map((_, index) => getPointBetweenTwoPoints(first, last, (index + 1) / (points.length - 1)));
      if (bends.length > 0) this.#edit.bend(edge, bends);
    }
    // Other editors find the outline of a shape a little elsewhere: such bounds stay as they were stored.
    const stored = readBounds(bounds);
    const isClose = (side: "left" | "top" | "right" | "bottom") =>
      stored !== undefined && Math.abs(stored[side] - edge.bounds[side]) <= boundsTolerance;
    if (stored && isClose("left") && isClose("top") && isClose("right") && isClose("bottom")) {
      this.#edit.changes.write<AbstractShape, "bounds">(edge, "bounds", stored);
    }
  }

  #readLabels(shape: Shape): void {
    const { labels: records } = this.#record(shape);
    if (!Array.isArray(records) || records.length === 0) return;
    if (records.some((record) => typeof record !== "object" || record === null)) {
      throw new Error(`A label of ${shape.resourceId} is no record.`);
    }
    const labels = readLabels(shape, records);
    const stored = this.#overriddenBounds(shape);
    const isResized = stored && shape instanceof Node;
    this.#edit.setLabels(shape, isResized ? resizeLabels(shape, labels, stored, shape.bounds) : labels);
  }
}

/** How far the stored bounds of an edge may be from those of its line, in canvas units. */
const boundsTolerance = 2;

const createShape = (resourceId: string, stencil: Stencil): Shape =>
  stencil.type === "node" ? new Node(resourceId, stencil) : new Edge(resourceId, stencil);

const middleOf = ({ bounds }: Shape): Point => ({ x: bounds.width / 2, y: bounds.height / 2 });

/** Names of records' own fields, which older models also hold among the properties. */
const reserved = new Set(["bounds", "parent", "target", "dockers", "docker", "outgoing", "incoming"]);

function readProperties(edit: Edit, shape: AbstractShape, values: Record<string, unknown>): void {
  const properties = new Map(shape.properties);
  const hidden = new Map(shape.hiddenProperties);
  for (const [name, value] of Object.entries(values)) {
    const property = shape.stencil.propertyById(name);
    if (property) properties.set(property.key, readValue(property, value));
    else if (!reserved.has(name)) hidden.set(`diagram-${name}`, value);
  }
  edit.changes.write(shape, "properties", properties);
  if (hidden.size > 0) edit.changes.write(shape, "hiddenProperties", hidden);
}

/** A list may be stored as JSON text, or as its only entry. */
function readValue({ isList }: Property, value: unknown): unknown {
  if (!isList || typeof value !== "string") return value;
  const text = value.trim();
  if (text === "") return [];
  try {
    const list: unknown = text.startsWith("[") ? JSON.parse(text) : undefined;
    return Array.isArray(list) ? list : [text];
  } catch {
    return [text];
  }
}
