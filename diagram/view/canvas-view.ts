import { add, Bounds, defaultFontSize, type Point, svgNamespace } from "#diagram/core";
import { type AbstractShape, type Diagram, Edge, type LabelPlace, Node, Shape } from "#diagram/shapes";
import { EdgeView } from "./edge-view.ts";
import { NodeView } from "./node-view.ts";
import { Overview } from "./overview.ts";
import { group, type ShapeView } from "./shape-view.ts";
import { TextMeter } from "./text-meter.ts";

/**
 * Diagrams with more shapes than this are drawn only where they are in view. Smaller ones are drawn whole, so that
 * the page can find and colour every shape.
 */
const mostDrawnWhole = 800;

/** With more shapes in view than this, an overview shows in place of their drawings. */
const mostDrawn = 1000;

/** How far around the visible part shapes are drawn, in pixels: labels reach out of their shapes, and scrolling is smooth. */
const margin = 250;

const fontFamily = '"IBM Plex Sans", Verdana, sans-serif';

/** Each shape's ids in the page begin with a number of its own. */
let drawn = 0;

/**
 * Draws a diagram into an element that scrolls. The drawing follows the model: after a change, `update` looks at
 * the shapes that changed and at nothing else.
 */
export class CanvasView {
  readonly element: HTMLElement;
  /** For marks that belong to the drawing and are scaled with it. */
  readonly marks = group("svgcontainer");
  /**
   * For HTML over the drawing, placed in pixels from its upper left corner. A length in canvas units becomes one in
   * pixels by `calc(var(--zoom) * 1px * …)`, and so follows the zoom by itself.
   */
  readonly overlay: HTMLElement;
  readonly #diagram: Diagram;
  readonly #scroller: HTMLElement;
  readonly #svg: SVGSVGElement;
  readonly #definitions = document.createElementNS(svgNamespace, "defs");
  readonly #root = document.createElementNS(svgNamespace, "g");
  readonly #nodes = group("children");
  readonly #edges = group("edge");
  readonly #overview = new Overview();
  readonly #meter = new TextMeter(fontFamily);
  readonly #views = new Map<Shape, ShapeView>();
  #zoom = 1;
  #size: Bounds | undefined;
  #visible = new Bounds(0, 0, 0, 0);
  #frame = 0;

  /** @param scroller shows a part of the canvas, and all of it by scrolling */
  constructor(diagram: Diagram, scroller: HTMLElement, signal: AbortSignal) {
    this.#diagram = diagram;
    this.#scroller = scroller;
    this.element = document.createElement("div");
    this.element.className = "DIAGRAM_Editor";
    this.element.style.position = "relative";

    this.#svg = document.createElementNS(svgNamespace, "svg");
    this.#svg.id = diagram.canvas.resourceId;
    this.#svg.style.cssText = "display: block; user-select: none";
    const stencils = group("stencils");
    stencils.append(group("me"), this.#nodes, this.#edges, this.#overview.element);
    this.#root.append(stencils, this.marks);
    this.#root.setAttribute("font-family", fontFamily);
    this.#root.setAttribute("font-size", `${defaultFontSize}`);
    this.#root.setAttribute("stroke", "none");
    // Text then keeps its layout at every zoom, which saves most of the work of zooming.
    this.#root.setAttribute("text-rendering", "geometricPrecision");
    this.#svg.append(this.#definitions, this.#root);

    this.overlay = document.createElement("div");
    this.overlay.id = "diagram_canvas_htmlContainer";
    this.overlay.style.cssText = "position: absolute; top: 0; left: 0";
    this.element.append(this.#svg, this.overlay);
    scroller.append(this.element);

    const watch = new ResizeObserver(() => this.#scheduleDraw());
    watch.observe(scroller);
    scroller.addEventListener("scroll", () => this.#scheduleDraw(), { passive: true, signal });
    // Lines were broken for the widths of another font.
    const measureAnew = () => {
      this.#meter.forget();
      this.reset();
    };
    document.fonts.addEventListener("loadingdone", measureAnew, { signal });
    signal.addEventListener("abort", () => {
      watch.disconnect();
      cancelAnimationFrame(this.#frame);
      this.element.remove();
    });
    this.zoom = 1;
  }

  get zoom(): number {
    return this.#zoom;
  }

  set zoom(zoom: number) {
    this.#zoom = zoom;
    this.#root.setAttribute("transform", `scale(${zoom})`);
    this.overlay.style.setProperty("--zoom", `${zoom}`);
    this.#size = undefined;
    this.#resize();
    this.#look();
    this.#draw();
  }

  /** Rules for what plugins draw. They reach nothing outside the drawing's own part of the page. */
  addStyles(css: string): void {
    const style = document.createElement("style");
    style.textContent = css;
    this.element.append(style);
  }

  /** The part of the canvas that shows, in canvas units. */
  get visible(): Bounds {
    return this.#visible;
  }

  /** Turns a place in the window into one on the canvas. */
  toCanvas({ x, y }: Point): Point {
    const { left, top } = this.#svg.getBoundingClientRect();
    return { x: (x - left) / this.#zoom, y: (y - top) / this.#zoom };
  }

  /** The shape that an event of the pointer hits. */
  shapeAt({ target, clientX, clientY }: MouseEvent): Shape | undefined {
    const { shapes } = this.#diagram;
    if (this.#overview.isShown) return shapes.at(this.toCanvas({ x: clientX, y: clientY })).at(-1);
    const root = target instanceof Element ? target.closest('g[id^="svg-"]') : null;
    return root ? shapes.find(root.id.slice("svg-".length)) : undefined;
  }

  /** Draws the model anew, in place of an earlier one. */
  reset(): void {
    for (const view of this.#views.values()) view.remove();
    this.#views.clear();
    this.#overview.forget();
    this.#svg.id = this.#diagram.canvas.resourceId;
    this.#resize();
    this.#look();
    this.#draw();
  }

  update(changed: ReadonlySet<AbstractShape>): void {
    this.#resize();
    this.#overview.forget();
    for (const shape of changed) if (shape instanceof Shape) this.#views.get(shape)?.draw();
    this.#draw(changed);
  }

  /** Puts a shape that isn't wholly in view into the middle of what shows, and draws it at once. */
  scrollTo(shape: Shape): void {
    const box = shape instanceof Edge ? Bounds.around(shape.points) : shape.absoluteBounds;
    if (this.#visible.contains(box.upperLeft) && this.#visible.contains(box.lowerRight)) return;
    const { width, height } = this.#scroller.getBoundingClientRect();
    this.#scroller.scrollTo({
      left: box.center.x * this.#zoom - width / 2,
      top: box.center.y * this.#zoom - height / 2,
      behavior: "instant",
    });
    this.#look();
    this.#draw();
  }

  /** Where a label of the shape stands, in canvas units; nothing if the shape isn't drawn. */
  labelPlace(shape: Shape, id: string): LabelPlace | undefined {
    const place = this.#views.get(shape)?.labelPlace(id);
    return place && shape instanceof Node
      ? { ...place, at: add(place.at, shape.origin), around: add(place.around, shape.origin) }
      : place;
  }

  /** What the drawing of a shape covers with its labels, but without what is inside; nothing if it isn't drawn. */
  drawnBounds(shape: Shape): Bounds | undefined {
    const box = this.#views.get(shape)?.box;
    if (!box) return undefined;
    const { x, y } = this.toCanvas(box);
    return Bounds.at({ x, y }, { width: box.width / this.#zoom, height: box.height / this.#zoom });
  }

  /** A picture of the shape as it is now, in canvas units; nothing for one of the diagram's that isn't drawn. */
  portrait(shape: Node | Edge): SVGGElement | undefined {
    const isNew = shape instanceof Node && !shape.parent;
    const picture = (isNew ? this.#createView(shape) : this.#views.get(shape))?.portrait();
    if (shape instanceof Node && shape.parent) {
      const { x, y } = shape.parent.origin;
      picture?.setAttribute("transform", `translate(${x}, ${y})`);
    }
    return picture;
  }

  #resize(): void {
    const { bounds } = this.#diagram.canvas;
    if (bounds === this.#size) return;
    this.#size = bounds;
    const [width, height] = [bounds.width * this.#zoom, bounds.height * this.#zoom];
    this.#svg.setAttribute("width", `${width}`);
    this.#svg.setAttribute("height", `${height}`);
    this.element.style.width = `${width}px`;
    this.element.style.height = `${height}px`;
  }

  #scheduleDraw(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      this.#look();
      this.#draw();
    });
  }

  /** Asks the page for its layout, which is dear after changes; so this runs once a frame, before any drawing. */
  #look(): void {
    const frame = this.#scroller.getBoundingClientRect();
    const size = { width: frame.width / this.#zoom, height: frame.height / this.#zoom };
    this.#visible = Bounds.at(this.toCanvas({ x: frame.left, y: frame.top }), size);
  }

  /** Draws the shapes that should show and don't yet, and takes away those that needn't. */
  #draw(changed?: ReadonlySet<AbstractShape>): void {
    const { shapes, canvas } = this.#diagram;
    const found = this.#wanted();
    const isTooMuch = found.size > mostDrawn;
    const wanted = isTooMuch ? new Set<Shape>() : found;
    if (isTooMuch) this.#overview.show(canvas);
    else this.#overview.hide();
    const arranged = new Set<AbstractShape>();
    for (const [shape, view] of this.#views) {
      if (wanted.has(shape) && shapes.find(shape.resourceId) === shape) continue;
      view.remove();
      this.#views.delete(shape);
    }
    for (const shape of wanted) {
      if (this.#views.has(shape)) continue;
      const view = this.#createView(shape);
      this.#views.set(shape, view);
      view.draw();
      arranged.add(shape.parent ?? canvas);
    }
    for (const parent of changed ?? [])
      if (parent === canvas || this.#views.has(parent as Shape)) arranged.add(parent);
    for (const parent of arranged) this.#arrange(parent);
  }

  #wanted(): Set<Shape> {
    const { shapes, canvas } = this.#diagram;
    if (shapes.size <= mostDrawnWhole) return new Set(canvas.descendants());
    const wanted = new Set<Shape>();
    for (const shape of shapes.within(this.#visible.widen(margin / this.#zoom))) {
      for (let each: AbstractShape | undefined = shape; each instanceof Shape; each = each.parent)
        wanted.add(each);
    }
    return wanted;
  }

  #createView(shape: Shape): ShapeView {
    const prefix = `d${++drawn}-`;
    return shape instanceof Edge
      ? new EdgeView(shape, prefix, this.#meter, this.#definitions)
      : new NodeView(shape as Node, prefix, this.#meter);
  }

  /** Puts the drawings of a parent's children into the order of the model. */
  #arrange(parent: AbstractShape): void {
    const next = new Map<SVGGElement, SVGGElement | null>();
    for (const child of parent.children.toReversed()) {
      const view = this.#views.get(child);
      if (!view) continue;
      const layer = this.#layerOf(parent, child);
      const before = next.get(layer) ?? null;
      if (view.root.parentNode !== layer || view.root.nextSibling !== before)
        layer.insertBefore(view.root, before);
      next.set(layer, view.root);
    }
  }

  #layerOf(parent: AbstractShape, child: Shape): SVGGElement {
    const view = parent instanceof Shape ? this.#views.get(parent) : undefined;
    return view?.children ?? (child instanceof Edge ? this.#edges : this.#nodes);
  }
}
