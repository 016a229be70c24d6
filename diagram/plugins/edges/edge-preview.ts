import { type EdgeStencil, type Point, roundPoint } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import { type Diagram, Edge, getMagnets, provideId, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { routeTo } from "../routes/route-edge.ts";
import { showAppendMenu } from "./append-menu.ts";
import { DockMarks } from "./dock-marks.ts";
import { type DockTarget, dockAt, findDockTarget } from "./dock-target.ts";

/** The preview of a new edge from a shape to the pointer. */
export class EdgePreview {
  readonly #editor: Editor;
  readonly #source: Shape;
  readonly #stencil: EdgeStencil | undefined;
  readonly #marks: DockMarks;
  /** One edge per stencil, so that its drawing is reused while the pointer moves. */
  readonly #edges = new Map<EdgeStencil, Edge>();
  #edge: Edge | undefined;
  #target: DockTarget | undefined;
  #hasLeft = false;

  /** @param stencil without it, the connection rules choose one */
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
    // A self-loop must be deliberate.
    this.#hasLeft ||= !source.absoluteBounds.isIncluded(point);
    const found = this.#hasLeft
      ? findDockTarget(diagram, point, this.#edge, (shape) => this.#stencilTo(shape) !== undefined)
      : undefined;
    const target = found && (found.accepts || !this.#isOpen(found.shape)) ? found : undefined;
    this.#target = target;
    this.#marks.show(target);
    const stencil = target?.accepts
      ? this.#stencilTo(target.shape)
      : firstEdgeFrom(diagram, source, this.#stencil, this.#edge);
    if (!stencil) return;
    const edge = this.#edges.get(stencil) ?? new Edge(provideId(), stencil);
    this.#edges.set(stencil, edge);
    this.#edge = edge;
    diagram.preview("Connect shapes", (edit) => {
      edit.add(edge, edit.canvas);
      edit.dock(edge, "source", source, getMagnets(source)[0]);
      edit.bend(edge, []);
      if (target?.accepts) dockAt(edit, edge, "target", target.shape, point, isExact);
      else routeTo(edit, edge, point);
      edit.selection = [edge];
    });
  }

  /** Commits the edge on a valid target. On empty space, offers nodes to append. */
  finish(): void {
    const { diagram } = this.#editor;
    this.#marks.remove();
    if (this.#target?.accepts) diagram.commitPreview();
    else if (this.#target || !this.#hasLeft) {
      diagram.cancelPreview();
      if (this.#target) this.#suggestBorderNode(this.#target.shape);
    } else showAppendMenu(this.#editor, this.#source, this.#edge?.points ?? [], this.#stencil);
  }

  cancel(): void {
    this.#marks.remove();
    this.#editor.diagram.cancelPreview();
  }

  /** Says how to connect to a shape that takes edges only on its border, as tasks of cases do at their criteria. */
  #suggestBorderNode(target: Shape): void {
    const { rules, stencilSet } = this.#editor.diagram;
    const node = stencilSet.nodes.find(
      (stencil) =>
        rules.canConnect({ edge: stencil, source: target, target: stencil }) &&
        rules.connectMorph(this.#source, stencil),
    );
    if (node)
      this.#editor.showProblem(
        `To connect to this shape, drop "${textOf(node.title)}" on its border and connect to that.`,
      );
  }

  /** Whether a new node could be placed here. */
  #isOpen({ stencil }: Shape): boolean {
    return stencil.type === "edge" || this.#editor.diagram.rules.isContainer(stencil);
  }

  #stencilTo(shape: Shape): EdgeStencil | undefined {
    return edgeBetween(this.#editor.diagram, this.#source, shape, this.#stencil, this.#edge);
  }
}

/** The edge stencil that connects the two; undefined if the rules allow none, or not the wanted one. */
export function edgeBetween(
  { rules }: Diagram,
  source: Shape,
  target: Shape,
  wanted?: EdgeStencil,
  drawn?: Edge,
): EdgeStencil | undefined {
  if (!wanted) return rules.connectMorph(source, target, drawn);
  return rules.outgoingEdgeStencils({ source, target }, drawn).find((edge) => edge === wanted);
}

/** An edge stencil that can start at the shape, if any. */
export function firstEdgeFrom(
  { rules }: Diagram,
  source: Shape,
  wanted?: EdgeStencil,
  drawn?: Edge,
): EdgeStencil | undefined {
  return rules.outgoingEdgeStencils({ source }, drawn).find((edge) => !wanted || edge === wanted);
}
