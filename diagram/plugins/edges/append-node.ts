import { Bounds, type EdgeStencil, type NodeStencil, type Size } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Diagram, Edge, type Edit, Node, type Parent, provideId, type Shape } from "#diagram/shapes";
import { connectShapes } from "../shapes/connect-shapes.ts";
import { findFreeRow } from "../shapes/free-position.ts";
import { growAncestors } from "../shapes/make-space.ts";

/** Stencils that the menus offer to append. Those that a stencil set lacks are skipped. */
export const appendableStencils = ["UserTask", "ExclusiveGateway", "EndNoneEvent", "TextAnnotation"];

/** Between a shape and what is appended to it. */
const gap = { x: 50, y: 40 };

/** Adds a node, if it has a place, and brings it into view. The drawing takes the focus, so that typing names it. */
export function addInView(editor: Editor, place: (edit: Edit) => Node | undefined): Node | undefined {
  let node: Node | undefined;
  editor.apply("Add shape", (edit) => {
    node = place(edit);
    if (node) edit.selection = [node];
  });
  if (node) {
    editor.view.scrollTo(node);
    editor.view.focus();
  }
  return node;
}

/** The edge by which a new node would be appended to the shape; undefined if the rules allow none. */
export function appendingEdge(diagram: Diagram, shape: Shape, stencil: NodeStencil): EdgeStencil | undefined {
  const { rules } = diagram;
  const parent = parentBeside(diagram, shape);
  if (!rules.canContain(parent, stencil)) return undefined;
  return rules.connectMorph(shape, { stencil, parent, children: [] });
}

/** Adds a node and an edge that leads to it. Containers grow if they have no room left. */
export function appendNode(
  diagram: Diagram,
  edit: Edit,
  shape: Shape,
  stencil: NodeStencil,
  edge: EdgeStencil,
): Node {
  const parent = parentBeside(diagram, shape);
  const place = findFreeRow(diagram, placeBeside(shape, stencil.figure.size, edge), parent);
  const node = new Node(provideId(), stencil, place);
  edit.moveInto(node, parent);
  // The new edge would run around what gives way.
  growAncestors(edit, node);
  connectShapes(edit, edge, shape, node);
  return node;
}

/** The parent for nodes appended to the shape. */
export function parentBeside({ canvas }: Diagram, shape: Shape): Parent {
  const neighbor = shape instanceof Edge ? shape.getSource() : shape instanceof Node && shape.dock?.shape;
  return (neighbor || shape).parent ?? canvas;
}

/** Sequence flows lead to the right, or away from a border node's host. Other nodes go above. */
function placeBeside(shape: Shape, size: Size, edge: EdgeStencil): Bounds {
  const { center, right, top } =
    shape instanceof Edge ? Bounds.around([shape.meetingPoint]) : shape.absoluteBounds;
  if (!edge.idWithoutNs.endsWith("Flow")) {
    return Bounds.at({ x: right + gap.x / 2, y: top - gap.y - size.height }, size);
  }
  const host = shape instanceof Node ? shape.dock?.shape.absoluteBounds : undefined;
  if (!host) return Bounds.at({ x: right + gap.x, y: center.y - size.height / 2 }, size);
  const isAbove = center.y < host.center.y;
  return Bounds.at(
    { x: right + gap.x / 2, y: isAbove ? host.top - gap.y - size.height : host.bottom + gap.y },
    size,
  );
}
