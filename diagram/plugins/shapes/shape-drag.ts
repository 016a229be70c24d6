import { Bounds, CONFIG, type Point, subtract } from "#diagram/core";
import { type Editor, trackPointer } from "#diagram/editor";
import { borderPlace, Canvas, type Edge, Node } from "#diagram/shapes";
import { isLane } from "../lanes/swimlanes.ts";
import { type DropTarget, findDropTarget } from "./drop-target.ts";
import { Ghost } from "./ghost.ts";
import { GuideLines } from "./guide-lines.ts";
import { contentArea } from "./keep-visible.ts";
import { movingWith } from "./move-shapes.ts";
import { boundsOf, SelectedRect } from "./selection-frame.ts";
import { snapToGrid } from "./snapping.ts";

interface DragOptions {
  /** The nodes that need a drop target; they may be new ones that aren't in the diagram yet. */
  readonly nodes: readonly Node[];
  /** Edges with two free ends. */
  readonly edges?: readonly Edge[];
  /** The pointer's start position, in canvas units. */
  readonly grabPoint: Point;
  /** @param offset by which the shapes have moved */
  drop(offset: Point, target: DropTarget): void;
}

/**
 * Drags shapes to a drop target. Their ghosts snap to other shapes unless Shift or Ctrl is held, and the target under
 * the pointer is marked as valid or invalid.
 */
export function startShapeDrag(editor: Editor, press: PointerEvent, options: DragOptions): void {
  let drag: ShapeDrag | undefined;
  trackPointer(editor, press, {
    move(point, event) {
      drag ??= new ShapeDrag(editor, options);
      drag.follow(point, CONFIG.GRID_ENABLED && !event.shiftKey && !event.ctrlKey && !event.metaKey);
    },
    end() {
      drag?.removeMarks();
      hideHighlights(editor);
      if (drag?.target?.accepts) options.drop(drag.offset, drag.target);
      // Listeners read the model, so it comes after the drop.
      if (drag) editor.handleEvents({ type: "dragdrop.end" });
    },
    cancel() {
      drag?.removeMarks();
      hideHighlights(editor);
      if (drag) editor.handleEvents({ type: "dragdrop.end" });
    },
  });
}

function hideHighlights(editor: Editor): void {
  editor.handleEvents({ type: "highlight.hideHighlight", highlightId: "dragdropresize.contain" });
  editor.handleEvents({ type: "highlight.hideHighlight", highlightId: "dragdropresize.attached" });
}

class ShapeDrag {
  offset: Point = { x: 0, y: 0 };
  target: DropTarget | undefined;
  readonly #editor: Editor;
  readonly #options: DragOptions;
  /** All shapes that move. */
  readonly #dragged: readonly (Node | Edge)[];
  readonly #start: Bounds;
  readonly #others: readonly Bounds[];
  readonly #ghost: Ghost;
  readonly #frame: SelectedRect;
  readonly #guides: GuideLines;

  constructor(editor: Editor, options: DragOptions) {
    const { view, diagram } = editor;
    this.#editor = editor;
    this.#options = options;
    this.#dragged = [...movingWith(options.nodes), ...(options.edges ?? [])];
    this.#start = boundsOf([...options.nodes, ...(options.edges ?? [])]);
    // The start position is a snap target too.
    this.#others = [...diagram.shapes.within(view.visible)]
      .filter((shape) => shape instanceof Node)
      .filter((node) => !options.nodes.some((moved) => moved !== node && moved.contains(node)))
      .map((node) => node.absoluteBounds);
    this.#ghost = new Ghost(view, this.#dragged);
    this.#frame = new SelectedRect(view.marks);
    this.#guides = new GuideLines(view.marks);
    editor.handleEvents({ type: "dragdrop.start" });
  }

  follow(point: Point, aligns: boolean): void {
    const { view, diagram } = this.#editor;
    const { nodes, grabPoint } = this.#options;
    const isInView = view.visible.isIncluded(point);
    const wanted = subtract(point, grabPoint);
    // A shape grabbed by its label goes where it is itself, and stops at the border of the canvas.
    const inside = this.#start.moveBy(wanted).widen(-10);
    const place = Bounds.around([point]).moveInside(inside).moveInside(diagram.canvas.bounds).upperLeft;
    this.#mark(isInView ? findDropTarget(diagram, place, nodes, this.#dragged) : undefined);

    const { offset, guides } = aligns
      ? snapToGrid(this.#start, wanted, this.#others, view.zoom)
      : { offset: wanted, guides: {} };
    const box = this.#start.moveBy(offset);
    const placed = this.#constrain(box);
    this.offset = subtract(placed.upperLeft, this.#start.upperLeft);
    this.#ghost.moveTo(this.offset);
    this.#frame.show(placed);
    this.#guides.show(placed.equals(box) ? guides : {}, diagram.canvas.bounds);
  }

  removeMarks(): void {
    this.#ghost.remove();
    this.#frame.element.remove();
    this.#guides.remove();
  }

  /** Puts the dragged box onto the target's border, or wholly into the target container. */
  #constrain(box: Bounds): Bounds {
    const { target } = this;
    if (target?.kind === "border") return box.centerMoveTo(borderPlace(target.dock));
    const isInContainer =
      target?.kind === "container" &&
      target.accepts &&
      target.shape instanceof Node &&
      !this.#options.nodes.some(isLane);
    return box.moveInside(isInContainer ? contentArea(target.shape) : this.#editor.diagram.canvas.bounds);
  }

  /** The bare canvas needs no mark of its own. */
  #mark(target: DropTarget | undefined): void {
    const editor = this.#editor;
    const before = this.target;
    this.target = target;
    this.#frame.element.classList.toggle("refused", !target?.accepts);
    if (before?.shape === target?.shape && before?.kind === target?.kind) return;
    const color = target?.accepts ? CONFIG.SELECTION_VALID_COLOR : CONFIG.SELECTION_INVALID_COLOR;
    const elements = target && !(target.shape instanceof Canvas) ? [target.shape] : [];
    const isBorder = target?.kind === "border";
    editor.handleEvents({
      type: "highlight.showHighlight",
      highlightId: "dragdropresize.attached",
      elements: isBorder ? elements : [],
      style: CONFIG.SELECTION_HIGHLIGHT_STYLE_RECTANGLE,
      color,
    });
    editor.handleEvents({
      type: "highlight.showHighlight",
      highlightId: "dragdropresize.contain",
      elements: isBorder ? [] : elements,
      color,
    });
  }
}
