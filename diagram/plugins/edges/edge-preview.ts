import { type EdgeStencil, type Point, type RuledShape, roundPoint } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Diagram, Edge, magnetsOf, newResourceId, type Shape } from "#diagram/shapes";
import { showAppendMenu } from "./append-menu.ts";
import { DockMarks } from "./dock-marks.ts";
import { type DockTarget, dockAt, findDockTarget } from "./dock-target.ts";
import { routeTo } from "./route-edge.ts";

/** A new edge on its way from a shape to what the pointer finds. It shows as it would be. */
export class EdgePreview {
  readonly #editor: Editor;
  readonly #source: Shape;
  readonly #stencil: EdgeStencil | undefined;
  readonly #marks: DockMarks;
  /** One for each kind, so that its drawing stays while the pointer moves. */
  readonly #edges = new Map<EdgeStencil, Edge>();
  #edge: Edge | undefined;
  #target: DockTarget | undefined;
  #hasLeft = false;

  /** @param stencil the kind of edge; without it the two shapes decide */
  constructor(editor: Editor, source: Shape, stencil?: EdgeStencil) {
    this.#editor = editor;
    this.#source = source;
    this.#stencil = stencil;
    this.#marks = new DockMarks(editor);
  }

  follow(pointer: Point, isExact: boolean): void {
    const point = roundPoint(pointer);
    const { diagram } = this.#editor;
    const source = this.#source;
    // An edge back to its own shape has to be meant.
    this.#hasLeft ||= !source.absoluteBounds.contains(point);
    const found = this.#hasLeft
      ? findDockTarget(diagram, point, this.#edge, (shape) => this.#stencilTo(shape) !== undefined)
      : undefined;
    const target = found && (found.accepts || !this.#isOpen(found.shape)) ? found : undefined;
    this.#target = target;
    this.#marks.show(target);
    const stencil = target?.accepts
      ? this.#stencilTo(target.shape)
      : firstEdgeFrom(diagram, source, this.#stencil);
    if (!stencil) return;
    const edge = this.#edges.get(stencil) ?? new Edge(newResourceId(), stencil);
    this.#edges.set(stencil, edge);
    this.#edge = edge;
    diagram.preview("Connect shapes", (edit) => {
      edit.add(edge, edit.canvas);
      edit.dock(edge, "source", source, magnetsOf(source)[0]);
      edit.bend(edge, []);
      if (target?.accepts) dockAt(edit, edge, "target", target.shape, point, isExact);
      else routeTo(edit, edge, point);
      edit.selection = [edge];
    });
  }

  /** The edge stays if a shape takes it. Over nothing, the user chooses what it leads to. */
  finish(): void {
    const { diagram } = this.#editor;
    this.#marks.remove();
    if (this.#target?.accepts) diagram.commitPreview();
    else if (this.#target || !this.#hasLeft) diagram.cancelPreview();
    else showAppendMenu(this.#editor, this.#source, this.#edge?.points ?? [], this.#stencil);
  }

  cancel(): void {
    this.#marks.remove();
    this.#editor.diagram.cancelPreview();
  }

  /** Whether there is room for something new, over the shape or in it. */
  #isOpen({ stencil }: Shape): boolean {
    return stencil.type === "edge" || this.#editor.diagram.stencilSet.rules.isContainer(stencil);
  }

  #stencilTo(shape: Shape): EdgeStencil | undefined {
    const [source, target] = [without(this.#source, this.#edge), without(shape, this.#edge)];
    return edgeBetween(this.#editor.diagram, source, target, this.#stencil);
  }
}

/** The kind of edge that joins the two; nothing if the rules allow none, or not the wanted one. */
export function edgeBetween(
  { stencilSet: { rules } }: Diagram,
  source: RuledShape,
  target: RuledShape,
  wanted?: EdgeStencil,
): EdgeStencil | undefined {
  if (!wanted) return rules.defaultEdge(source, target);
  return rules.canConnect({ edge: wanted, source, target }) ? wanted : undefined;
}

/** The kind of edge that begins at the shape, wherever it leads; nothing if none does. */
export function firstEdgeFrom(
  { stencilSet: { stencils, rules } }: Diagram,
  source: Shape,
  wanted?: EdgeStencil,
): EdgeStencil | undefined {
  return stencils
    .filter((stencil) => stencil.type === "edge")
    .find((edge) => (!wanted || edge === wanted) && rules.canConnect({ edge, source }));
}

/** The shape as it is for the rules before the edge is there. */
const without = (
  { stencil, parent, children, incoming, outgoing }: Shape,
  edge: Edge | undefined,
): RuledShape => ({
  stencil,
  parent,
  children,
  incoming: incoming.filter((other) => other !== edge),
  outgoing: outgoing.filter((other) => other !== edge),
});
