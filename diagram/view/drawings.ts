import { type Bounds, svgNamespace } from "#diagram/core";
import { type AbstractShape, type Diagram, Edge, type Node, Shape } from "#diagram/shapes";
import { EdgeView } from "./edge-view.ts";
import { NodeView } from "./node-view.ts";
import { Overview } from "./overview.ts";
import { group, type ShapeView } from "./shape-view.ts";
import type { TextMeter } from "./text-meter.ts";

/**
 * Diagrams with more shapes than this are drawn only where they are in view. Smaller ones are drawn whole, so that
 * the page can find and colour every shape.
 */
const mostDrawnWhole = 800;

/** With more shapes in view than this, an overview shows in place of their drawings. */
const mostDrawn = 600;

/** Each shape's ids in the page begin with a number of its own. */
let drawn = 0;

/** The drawings of the shapes that are in view. */
export class Drawings {
  readonly element = group("stencils");
  readonly definitions = document.createElementNS(svgNamespace, "defs");
  readonly #diagram: Diagram;
  readonly #meter: TextMeter;
  readonly #nodes = group("children");
  readonly #edges = group("edge");
  readonly #overview = new Overview();
  readonly #views = new Map<Shape, ShapeView>();

  constructor(diagram: Diagram, meter: TextMeter) {
    this.#diagram = diagram;
    this.#meter = meter;
    this.element.append(group("me"), this.#overview.element, this.#nodes, this.#edges);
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
    const prefix = `d${++drawn}-`;
    return shape instanceof Edge
      ? new EdgeView(shape, prefix, this.#meter, this.definitions)
      : new NodeView(shape as Node, prefix, this.#meter);
  }

  clear(): void {
    this.#removeAll();
    this.#overview.forget();
  }

  /** Brings the drawings of changed shapes up to date. */
  update(changed: ReadonlySet<AbstractShape>): void {
    this.#overview.forget();
    for (const shape of changed) if (shape instanceof Shape) this.#views.get(shape)?.draw();
  }

  /**
   * Draws the shapes of a region that aren't drawn yet, and takes away others.
   *
   * @param changed parents whose shapes may be others, or in another order
   * @param time to draw in, in milliseconds; the rest is left for the next call
   * @returns whether all are drawn
   */
  show(region: Bounds, changed: Iterable<AbstractShape>, time: number): boolean {
    const { shapes, canvas } = this.#diagram;
    const isSmall = shapes.size <= mostDrawnWhole;
    const wanted = isSmall ? new Set(canvas.descendants()) : withHolders(shapes.within(region));
    if (!isSmall && wanted.size > mostDrawn) {
      this.#removeAll();
      this.#overview.show(canvas);
      return true;
    }
    for (const [shape, view] of this.#views) {
      if (wanted.has(shape)) continue;
      view.remove();
      this.#views.delete(shape);
    }
    const parents = new Set(changed);
    const missing = [...wanted].filter((shape) => !this.#views.has(shape));
    const end = performance.now() + time;
    const rest = missing.findIndex((shape) => {
      this.#draw(shape, parents);
      return performance.now() > end;
    });
    for (const parent of parents) this.#arrange(parent);
    if (rest >= 0) return false;
    this.#overview.hide();
    return true;
  }

  #draw(shape: Shape, parents: Set<AbstractShape>): void {
    if (this.#views.has(shape)) return;
    // Its drawing goes into that of what holds it.
    if (shape.parent instanceof Shape) this.#draw(shape.parent, parents);
    const view = this.create(shape);
    this.#views.set(shape, view);
    view.draw();
    parents.add(shape.parent ?? this.#diagram.canvas);
  }

  #removeAll(): void {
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
function withHolders(shapes: Set<Shape>): Set<Shape> {
  for (const { parent } of shapes) if (parent instanceof Shape) shapes.add(parent);
  return shapes;
}
