import { Bounds, type NodeStencil, type Point } from "#diagram/core";
import { type Diagram, Edge, type Edit, Node, type Parent, provideId, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { addNextLane } from "../bpmn/lane-tools.ts";
import { appendingEdge, appendNode, parentBeside } from "../edges/append-node.ts";
import { isLane } from "../lanes/swimlanes.ts";
import { findFreePosition } from "../shapes/free-position.ts";
import { canSplitEdge, splitEdge } from "../shapes/split-edge.ts";

interface AddRequest {
  readonly diagram: Diagram;
  readonly edit: Edit;
  readonly stencil: NodeStencil;
  /** The selected shape, if there is exactly one. */
  readonly selected: Shape | undefined;
  /** The center of the viewport. */
  readonly middle: Point;
}

/** Adds a new node where it most likely belongs. Undefined if the rules allow it nowhere. */
export function addNode(request: AddRequest): Node | undefined {
  if (isLane(request)) return addLane(request);
  const strategies = request.stencil.figure.docker
    ? [addOntoBorder]
    : [addOntoEdge, addIntoSelected, addAfterSelected, addInTheMiddle];
  for (const add of strategies) {
    const node = add(request);
    if (node) return node;
  }
  return undefined;
}

/** Says so if the canvas takes nodes of the stencil, but has as many as the rules allow. */
export function limitMessage({ canvas, rules }: Diagram, stencil: NodeStencil): string | undefined {
  const isFull = rules.canContain(canvas.stencil, stencil) && !rules.canContain(canvas, stencil);
  return isFull ? `The diagram can't have another "${textOf(stencil.title)}".` : undefined;
}

function addLane({ diagram, edit, stencil, selected, middle }: AddRequest): Node | undefined {
  const near = selected ?? diagram.shapes.getAbstractShapesAtPosition(middle).at(-1);
  return near && addNextLane(edit, stencil, near);
}

/** Next to the host's existing border nodes. */
function addOntoBorder({ diagram, edit, stencil, selected }: AddRequest): Node | undefined {
  const { rules } = diagram;
  if (!(selected instanceof Node)) return undefined;
  if (!rules.canConnect({ edge: stencil, source: selected, target: stencil })) return undefined;
  const node = new Node(provideId(), stencil);
  const { width, height } = selected.bounds;
  const borderNodes = selected.getOutgoingNodes().length;
  edit.moveInto(node, selected.parent ?? edit.canvas);
  edit.attach(node, selected, { x: Math.max(0, width - 20 - borderNodes * 40), y: height });
  return node;
}

function addOntoEdge({ diagram, edit, stencil, selected }: AddRequest): Node | undefined {
  const { rules } = diagram;
  if (!(selected instanceof Edge)) return undefined;
  const parent = parentBeside(diagram, selected);
  const node = newNode(stencil, Bounds.centered(selected.meetingPoint, stencil.figure.size));
  if (!rules.canContain(parent, stencil) || !canSplitEdge(rules, selected, node, parent)) return undefined;
  edit.moveInto(node, parent);
  splitEdge(edit, selected, node);
  return node;
}

function addIntoSelected({ diagram, edit, stencil, selected }: AddRequest): Node | undefined {
  const { rules } = diagram;
  const containers = selected ? [selected, ...selected.getChildShapes(true)] : [];
  const parent = containers.find((shape) => shape instanceof Node && rules.canContain(shape, stencil));
  return parent instanceof Node
    ? addInto(diagram, edit, stencil, parent, parent.absoluteBounds.center)
    : undefined;
}

function addAfterSelected({ diagram, edit, stencil, selected }: AddRequest): Node | undefined {
  if (!selected || diagram.rules.isContainer(selected.stencil)) return undefined;
  const edge = appendingEdge(diagram, selected, stencil);
  return edge && appendNode(diagram, edit, selected, stencil, edge);
}

function addInTheMiddle({ diagram, edit, stencil, middle }: AddRequest): Node | undefined {
  const { rules } = diagram;
  const under = [
    diagram.canvas,
    ...diagram.shapes.getAbstractShapesAtPosition(middle).filter((shape) => shape instanceof Node),
  ];
  const parent = under.findLast((shape) => rules.canContain(shape, stencil));
  return parent && addInto(diagram, edit, stencil, parent, middle);
}

function addInto(diagram: Diagram, edit: Edit, stencil: NodeStencil, parent: Parent, near: Point): Node {
  const node = newNode(stencil, findFreePosition(diagram, near, stencil.figure.size, parent));
  edit.moveInto(node, parent);
  return node;
}

const newNode = (stencil: NodeStencil, place: Bounds) => new Node(provideId(), stencil, place.round());
