import { type Bounds, type Point, subtract } from "#diagram/core";
import { type Editor, trackPointer } from "#diagram/editor";
import { borderPlace, Canvas, type Edge, Node } from "#diagram/shapes";
import { alignMove } from "./alignment.ts";
import { type DropTarget, findDropTarget } from "./drop-target.ts";
import { Ghost } from "./ghost.ts";
import { GuideLines } from "./guide-lines.ts";
import { movingWith } from "./move-shapes.ts";
import { boundsOf, SelectionFrame } from "./selection-frame.ts";

/** How near to being in line shapes are pulled, in pixels. */
const reach = 10;

interface Load {
  /** What something has to take: nodes of the diagram, or new ones that aren't part of it yet. */
  readonly nodes: readonly Node[];
  /** Those that move by themselves. */
  readonly edges?: readonly Edge[];
  /** Where on the canvas the pointer holds them. */
  readonly grip: Point;
  /** @param offset by which the shapes have moved */
  drop(offset: Point, target: DropTarget): void;
}

/**
 * Lets shapes follow the pointer to what takes them. On the way they show as pictures that come in line with other
 * shapes, unless Shift or Ctrl is held, and what is under the pointer is marked as fit or not.
 */
export function carryShapes(editor: Editor, press: PointerEvent, load: Load): void {
  let journey: Journey | undefined;
  trackPointer(editor, press, {
    move(point, event) {
      journey ??= new Journey(editor, load);
      journey.follow(point, !event.shiftKey && !event.ctrlKey && !event.metaKey);
    },
    end() {
      journey?.end();
      if (journey?.target?.accepts) load.drop(journey.offset, journey.target);
    },
    cancel: () => journey?.end(),
  });
}

class Journey {
  offset: Point = { x: 0, y: 0 };
  target: DropTarget | undefined;
  readonly #editor: Editor;
  readonly #load: Load;
  /** All that moves along. */
  readonly #carried: readonly (Node | Edge)[];
  readonly #start: Bounds;
  readonly #others: readonly Bounds[];
  readonly #ghost: Ghost;
  readonly #frame: SelectionFrame;
  readonly #guides: GuideLines;

  constructor(editor: Editor, load: Load) {
    const { view, diagram, events } = editor;
    this.#editor = editor;
    this.#load = load;
    this.#carried = [...movingWith(load.nodes), ...(load.edges ?? [])];
    this.#start = boundsOf([...load.nodes, ...(load.edges ?? [])]);
    // The place that a shape is about to leave is one to be in line with, too.
    this.#others = [...diagram.shapes.within(view.visible)]
      .filter((shape) => shape instanceof Node)
      .filter((node) => !load.nodes.some((moved) => moved !== node && moved.holds(node)))
      .map((node) => node.absoluteBounds);
    this.#ghost = new Ghost(view, this.#carried);
    this.#frame = new SelectionFrame(view.marks);
    this.#guides = new GuideLines(view.marks);
    events.raise("dragdrop.start", {});
  }

  follow(point: Point, aligns: boolean): void {
    const { view, diagram } = this.#editor;
    const { nodes, grip } = this.#load;
    const isInView = view.visible.contains(point);
    // Shapes stop at the border of the canvas, also if the pointer goes on.
    const place = { x: Math.max(0, point.x), y: Math.max(0, point.y) };
    this.#mark(isInView ? findDropTarget(diagram, place, nodes, this.#carried) : undefined);

    const wanted = subtract(point, grip);
    const { offset, guides } = aligns
      ? alignMove(this.#start, wanted, this.#others, reach / view.zoom)
      : { offset: wanted, guides: {} };
    const box = this.#start.moveBy(offset);
    const placed =
      this.target?.kind === "border"
        ? box.centerAt(borderPlace(this.target.dock))
        : box.moveInside(view.room);
    this.offset = subtract(placed.upperLeft, this.#start.upperLeft);
    this.#ghost.moveTo(this.offset);
    this.#frame.show(placed);
    this.#guides.show(placed.equals(box) ? guides : {}, view.room);
  }

  end(): void {
    const { events } = this.#editor;
    this.#ghost.remove();
    this.#frame.element.remove();
    this.#guides.remove();
    events.raise("highlight.hideHighlight", { highlightId: "dragdropresize.contain" });
    events.raise("highlight.hideHighlight", { highlightId: "dragdropresize.attached" });
    events.raise("dragdrop.end", {});
  }

  /** The bare canvas needs no mark of its own. */
  #mark(target: DropTarget | undefined): void {
    const { events } = this.#editor;
    const before = this.target;
    this.target = target;
    this.#frame.element.classList.toggle("refused", !target?.accepts);
    if (before?.shape === target?.shape && before?.kind === target?.kind) return;
    const color = target?.accepts ? "var(--lum-palette-done, #1A7846)" : "var(--lum-palette-failed, #BC2A22)";
    const elements = target && !(target.shape instanceof Canvas) ? [target.shape] : [];
    const isBorder = target?.kind === "border";
    events.raise("highlight.showHighlight", {
      highlightId: "dragdropresize.attached",
      elements: isBorder ? elements : [],
      style: "rectangle",
      color,
    });
    events.raise("highlight.showHighlight", {
      highlightId: "dragdropresize.contain",
      elements: isBorder ? [] : elements,
      color,
    });
  }
}
