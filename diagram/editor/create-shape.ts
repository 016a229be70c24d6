import { add, Bounds, type NodeStencil, type Point, subtract } from "#diagram/core";
import { type Canvas, Edge, type Edit, getMagnets, Node, provideId, type Shape } from "#diagram/shapes";
import type { Editor } from "./editor.ts";

export interface ShapeOptions {
  /** The stencil's id, with its namespace. */
  readonly type: string;
  /** Of the stencil set. */
  readonly namespace: string;
  /** Of the middle, relative to the parent. */
  readonly position?: Point;
  /** Receives a new node. By default it is the canvas, where edges always stand. */
  readonly parent?: Canvas | Node;
  /** The stencil of an edge that leads to a new node from `connectedShape`. */
  readonly connectingType?: string;
  /** Where a new edge, or the edge to a new node, begins. */
  readonly connectedShape?: Shape;
  /** A new node isn't selected. */
  readonly dontUpdateSelection?: boolean;
}

/** Adds a shape, whatever the rules say. Throws without changing anything if there is no such stencil. */
export function createShape(editor: Editor, edit: Edit, options: ShapeOptions): Shape {
  const { type, namespace, connectingType, connectedShape } = options ?? {};
  if (!type || !namespace)
    throw new Error("To create a new shape you have to give an argument with type and namespace");
  const stencilOf = (id: string) => {
    const stencil = editor.getStencilSets().get(namespace)?.stencil(id);
    if (!stencil) throw new Error(`There is no stencil ${id}.`);
    return stencil;
  };
  const stencil = stencilOf(type);
  const connecting = connectingType && connectedShape ? stencilOf(connectingType) : undefined;
  if (stencil.type === "edge") {
    const edge = new Edge(provideId(), stencil);
    edit.add(edge, edit.canvas);
    placeEdge(edit, edge, options);
    return edge;
  }
  const node = createNode(edit, stencil, options);
  if (connecting?.type === "edge" && connectedShape) {
    const edge = new Edge(provideId(), connecting);
    edit.add(edge, edit.canvas);
    edit.dock(edge, "source", connectedShape, getMagnets(connectedShape)[0]);
    edit.dock(edge, "target", node, getMagnets(node)[0]);
    edit.alignDockers(edge);
    editor.handleEvents({ type: "layout.dolayout", shapes: edge });
  }
  if (!options.dontUpdateSelection) edit.selection = [node];
  return node;
}

const defaultPosition = { x: 100, y: 200 };

function createNode(
  edit: Edit,
  stencil: NodeStencil,
  { parent = edit.canvas, position = defaultPosition }: ShapeOptions,
): Node {
  const { width, height } = edit.canvas.bounds;
  const bounds = Bounds.centered(position, stencil.figure.size).moveInside(new Bounds(0, 0, width, height));
  const node = new Node(provideId(), stencil, bounds);
  edit.add(node, parent);
  return node;
}

/** From the connected shape to the position, or around the position. */
function placeEdge(
  edit: Edit,
  edge: Edge,
  { connectedShape, position = defaultPosition }: ShapeOptions,
): void {
  if (connectedShape) {
    edit.dock(edge, "source", connectedShape, getMagnets(connectedShape)[0]);
    edit.moveEnd(edge, "target", position);
  } else {
    const box = edge.bounds.centerMoveTo(position).moveInside(edit.canvas.bounds);
    const offset = subtract(box.upperLeft, edge.bounds.upperLeft);
    for (const end of ["source", "target"] as const) {
      const docker = edge.dockers.at(end === "source" ? 0 : -1);
      if (docker) edit.moveEnd(edge, end, add(docker.point, offset));
    }
  }
  edit.alignDockers(edge);
}
