import { type Bounds, svgNamespace } from "#diagram/core";
import { type AbstractShape, type Diagram, Edge, type Node, Shape } from "#diagram/shapes";
import { Decorations, type ShapeDrawing } from "./decorations.ts";
import { EdgeView } from "./edge-view.ts";
import { NodeView } from "./node-view.ts";
import { drawOutline, Overview } from "./overview.ts";
import { group, type ShapeView } from "./shape-view.ts";
import type { TextMeter } from "./text-meter.ts";

/**
 * Diagrams with more shapes than this are drawn only where they are in view. Smaller ones are drawn whole.
 */
const virtualizationThreshold = 800;

/**
 * With more shapes in view than this, an overview shows in place of their drawings; with `legible` as long as their
 * names can be read.
 */
const overviewThresholds = { legible: 2000, tiny: 600 };

/** How far around the visible part shapes are drawn, in pixels: labels reach out of their shapes, and scrolling is smooth. */
const margin = 250;

/** From which on the names of shapes can be read. */
const legibleZoom = 0.3;

/** Each shape's ids in the page begin with a number of its own. */
let drawingCount = 0;

/** The drawings of the shapes that are in view. */
export class Drawings {
  readonly element = group("stencils");
  readonly definitions = document.createElementNS(svgNamespace, "defs");
  readonly decorations = new Decorations((resourceId) => this.#drawingOf(resourceId));
  readonly #diagram: Diagram;
  readonly #meter: TextMeter;
  readonly #nodes = group("children");
  readonly #edges = group("edge");
  readonly #overview = new Overview();
  readonly #views = new Map<Shape, ShapeView>();
  readonly #outlineLayer = group("outlines");
  /** What decorators mark while the overview stands in for all drawings, by resource id; undefined at other times. */
  #outlines: Map<string, ShapeDrawing> | undefined;

  constructor(diagram: Diagram, meter: TextMeter) {
    this.#diagram = diagram;
    this.#meter = meter;
    this.element.append(group("me"), this.#overview.element, this.#outlineLayer, this.#nodes, this.#edges);
  }

  /** Whether the overview shows, also while drawings are on their way. */
  get isOverview(): boolean {
    return this.#overview.isShown;
  }

  find(shape: Shape): ShapeView | undefined {
    return this.#views.get(shape);
  }

  /** A drawing that isn't in the page yet. */
  create(shape: Shape): ShapeView {
    const prefix = `d${++drawingCount}-`;
    return shape instanceof Edge
      ? new EdgeView(shape, prefix, this.#meter, this.definitions)
      : new NodeView(shape as Node, prefix, this.#meter);
  }

  clear(): void {
    this.#removeOutlines();
    this.#removeAll();
    this.#overview.invalidate();
  }

  /** Brings the drawings of changed shapes up to date. */
  update(changed: ReadonlySet<AbstractShape>): void {
    this.#overview.invalidate();
    this.#removeOutlines();
    for (const shape of changed) {
      const view = shape instanceof Shape ? this.#views.get(shape) : undefined;
      if (!view?.shape.parent) continue;
      this.decorations.takeOff(shape.resourceId);
      view.draw();
      this.decorations.apply(view);
    }
  }

  /** For when the widths of texts have changed. All else of the drawings stays as it is. */
  rewrapLabels(): void {
    for (const view of this.#views.values()) view.rewrapLabels();
  }

  /** Draws every shape, however many there are. */
  showAll(): void {
    this.#showOnly(new Set(this.#diagram.canvas.getChildShapes(true)), [], Number.POSITIVE_INFINITY);
  }

  /**
   * Draws the shapes in and near the view that aren't drawn yet, and takes away others. As long as names can be read,
   * those near it are left out before an overview shows.
   *
   * @param changed parents whose shapes may be others, or in another order
   * @param time to draw in, in milliseconds; the rest is left for the next call
   * @returns whether all are drawn
   */
  show(visible: Bounds, zoom: number, changed: Iterable<AbstractShape>, time: number): boolean {
    const { shapes, canvas } = this.#diagram;
    const isSmall = shapes.size <= virtualizationThreshold;
    let wanted = isSmall
      ? new Set(canvas.getChildShapes(true))
      : withAncestors(shapes.within(visible.widen(margin / zoom)));
    const isLegible = zoom >= legibleZoom;
    const most = overviewThresholds[isLegible ? "legible" : "tiny"];
    if (!isSmall && wanted.size > most && isLegible) wanted = withAncestors(shapes.within(visible));
    if (!isSmall && wanted.size > most) {
      this.#removeAll();
      this.#overview.show(canvas);
      this.#showOutlines();
      return true;
    }
    return this.#showOnly(wanted, changed, time);
  }

  #drawingOf(resourceId: string): ShapeDrawing | undefined {
    const shape = this.#diagram.shapes.find(resourceId);
    if (!this.#outlines) return shape && this.#views.get(shape);
    this.#outlines.get(resourceId)?.root.remove();
    this.#outlines.delete(resourceId);
    if (!shape || !this.decorations.has(resourceId)) return undefined;
    const outline = drawOutline(shape);
    this.#outlines.set(resourceId, outline);
    this.#outlineLayer.append(outline.root);
    return outline;
  }

  #showOutlines(): void {
    if (this.#outlines) return;
    this.#outlines = new Map();
    for (const resourceId of this.decorations.ids) {
      const outline = this.#drawingOf(resourceId);
      if (outline) this.decorations.apply(outline);
    }
  }

  #removeOutlines(): void {
    for (const resourceId of this.#outlines?.keys() ?? []) this.decorations.takeOff(resourceId);
    this.#outlines = undefined;
    this.#outlineLayer.replaceChildren();
  }

  #showOnly(wanted: ReadonlySet<Shape>, changed: Iterable<AbstractShape>, time: number): boolean {
    this.#removeOutlines();
    for (const [shape, view] of this.#views) {
      if (wanted.has(shape)) continue;
      this.decorations.takeOff(shape.resourceId);
      view.remove();
      this.#views.delete(shape);
    }
    const missing = [...wanted].filter((shape) => !this.#views.has(shape));
    const end = performance.now() + time;
    const drawn: ShapeView[] = [];
    const rest = missing.findIndex((shape) => {
      this.#draw(shape, drawn);
      return performance.now() > end;
    });
    const parents = new Set([...changed, ...drawn.flatMap(({ shape }) => shape.parent ?? [])]);
    for (const parent of parents) this.#arrange(parent);
    for (const view of drawn) this.decorations.apply(view);
    if (rest >= 0) return false;
    this.#overview.hide();
    return true;
  }

  #draw(shape: Shape, drawn: ShapeView[]): void {
    if (this.#views.has(shape)) return;
    // Its drawing goes into that of what holds it.
    if (shape.parent instanceof Shape) this.#draw(shape.parent, drawn);
    const view = this.create(shape);
    this.#views.set(shape, view);
    view.draw();
    drawn.push(view);
  }

  #removeAll(): void {
    for (const { resourceId } of this.#views.keys()) this.decorations.takeOff(resourceId);
    this.#views.clear();
    for (const layer of [this.#nodes, this.#edges, this.definitions]) layer.replaceChildren();
  }

  /** Puts the drawings of a parent's children into the order of the model. */
  #arrange(parent: AbstractShape): void {
    const holder = parent instanceof Shape ? this.#views.get(parent) : undefined;
    if (parent instanceof Shape && !holder) return;
    const next = new Map<SVGGElement, SVGGElement>();
    for (const child of parent.children.toReversed()) {
      const view = this.#views.get(child);
      if (!view) continue;
      const layer = holder?.children ?? (child instanceof Edge ? this.#edges : this.#nodes);
      const before = next.get(layer) ?? null;
      if (view.root.parentNode !== layer || view.root.nextSibling !== before)
        layer.insertBefore(view.root, before);
      next.set(layer, view.root);
    }
  }
}

/** What is inside a shape is drawn inside its drawing. */
function withAncestors(shapes: Set<Shape>): Set<Shape> {
  for (const { parent } of shapes) if (parent instanceof Shape) shapes.add(parent);
  return shapes;
}
