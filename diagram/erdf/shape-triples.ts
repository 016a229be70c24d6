import type { Point } from "#diagram/core";
import {
  type AbstractShape,
  type Diagram,
  Edge,
  Node,
  type SerializedEntry,
  type Shape,
  writeShape,
} from "#diagram/shapes";
import { __stripHashes, Literal, Resource, type Term, Triple } from "./triples.ts";

/** A key such as "diagram-name", and its value. */
type Entry = readonly [key: string, object: Term];

export const resourceOf = ({ resourceId }: AbstractShape): Resource =>
  new Resource(`#${__stripHashes(resourceId)}`);

/** The type, properties, geometry and references of a shape. */
export function shapeTriples({ hooks }: Diagram, shape: Shape): Triple[] {
  const entries = serialized([
    ...propertyEntries(shape),
    ...geometryEntries(shape),
    ...referenceEntries(shape),
  ]);
  return toTriples(shape, hooks.afterSerialize(shape, entries));
}

/** The canvas's properties, its stencil set and a reference to every shape. */
export function canvasTriples(diagram: Diagram): Triple[] {
  const { canvas, stencilSet } = diagram;
  const entries = serialized([
    ...propertyEntries(canvas),
    ["diagram-mode", new Literal("writable")],
    ["diagram-mode", new Literal("fullscreen")],
    // Stencil sets are part of the build and have no address, so the namespace stands for the source.
    ["diagram-stencilset", new Resource(stencilSet.namespace.replaceAll("&", "%26"))],
    ["diagram-ssnamespace", new Resource(stencilSet.namespace)],
    ...(diagram.toJson().ssextensions ?? []).map((each): Entry => ["diagram-ssextension", new Literal(each)]),
    ...Array.from(canvas.getChildShapes(true), (shape): Entry => ["diagram-render", resourceOf(shape)]),
  ]);
  return toTriples(canvas, entries);
}

const toTriples = (shape: AbstractShape, entries: readonly SerializedEntry[]): Triple[] =>
  entries.map(({ prefix, name, value, type }) => {
    const object = type === "resource" ? new Resource(`${value}`) : new Literal(value);
    return new Triple(resourceOf(shape), { prefix, name }, object);
  });

const serialized = (entries: readonly Entry[]): SerializedEntry[] =>
  entries.map(([key, object]) => {
    const [prefix = "", ...name] = key.split("-");
    return {
      prefix,
      name: name.join("-"),
      value: object.value,
      type: object.isResource() ? "resource" : "literal",
    };
  });

const propertyEntries = ({ stencil, hiddenProperties, properties }: AbstractShape): Entry[] => [
  ["diagram-type", new Literal(stencil.id)],
  ...[...hiddenProperties, ...properties].map(([key, value]): Entry => [key, new Literal(value)]),
];

function geometryEntries(shape: Shape): Entry[] {
  const bounds: Entry = ["diagram-bounds", new Literal(shape.bounds.serializeForERDF())];
  if (shape instanceof Edge) {
    const points = (writeShape(shape, "").dockers ?? []).map(({ x, y }: Point) => `${x} ${y} `);
    return [bounds, ["diagram-dockers", new Literal(`${points.join("")} # `)]];
  }
  const point = shape instanceof Node && shape.dock?.referencePoint;
  return point ? [bounds, ["diagram-docker", new Literal(`${point.x},${point.y}`)]] : [bounds];
}

function referenceEntries(shape: Shape): Entry[] {
  const references = {
    outgoing: shape.outgoing,
    parent: [shape.parent],
    target: shape instanceof Edge ? [shape.getTarget()] : [],
  };
  return Object.entries(references).flatMap(([name, others]) =>
    others.flatMap((other): Entry[] => (other ? [[`model-${name}`, resourceOf(other)]] : [])),
  );
}
