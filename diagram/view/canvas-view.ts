import { adoptSheet, createSheet } from "#base/styles";
import { add, Bounds, type FigureLabel, type Point, svgNamespace } from "#diagram/core";
import { type AbstractShape, type Diagram, Edge, type LabelPlace, Node, type Shape } from "#diagram/shapes";
import { ColumnHighlights } from "./column-highlights.ts";
import type { Decorator } from "./decorations.ts";
import { Drawings } from "./drawings.ts";
import { fitToLabels, labelOverflow } from "./fit-to-labels.ts";
import { ShapeLooks } from "./shape-looks.ts";
import { group } from "./shape-view.ts";
import { canvasGroup, copyAsSvg } from "./svg-copy.ts";
import { TextMeter } from "./text-meter.ts";
import { Viewport } from "./viewport.ts";

/** Between the window's border and the first shapes, in canvas units. */
const contentMargin = 50;

/** For drawing what comes into view, in milliseconds a frame. */
const frameBudget = 8;

/** After the last of many small steps of zooming, in milliseconds. */
const zoomSettleDelay = 150;

/** Up to which `reveal` zooms in on a dense part of a diagram. */
const maxRevealZoom = 2;

/**
 * Draws a diagram into a scroll container. The drawing follows the model: after a change, `update` looks at
 * the shapes that changed and at nothing else.
 */
export class CanvasView {
  /** For marks that belong to the drawing and are scaled with it. */
  readonly marks = group("svgcontainer");
  /**
   * For HTML over the drawing, placed in pixels from its upper left corner. A length in canvas units becomes one in
   * pixels by `calc(var(--zoom) * 1px * …)`, and so follows the zoom by itself.
   */
  readonly overlay = document.createElement("div");
  readonly columnHighlights = new ColumnHighlights();
  readonly #diagram: Diagram;
  readonly #signal: AbortSignal;
  readonly #svg = document.createElementNS(svgNamespace, "svg");
  readonly #root = canvasGroup();
  readonly #meter = new TextMeter(this.#root);
  readonly #drawings: Drawings;
  readonly #looks: ShapeLooks;
  readonly #viewport: Viewport;
  #holdsPlace = false;
  /** Where the canvas begins in the window, as long as that is held. */
  #heldPlace: DOMRect | undefined;
  /** The zoom for which the drawing was last laid out. */
  #settledZoom = 1;
  #frame = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** @param scroller shows a part of the canvas, and all of it by scrolling */
  constructor(diagram: Diagram, scroller: HTMLElement, signal: AbortSignal) {
    this.#diagram = diagram;
    this.#signal = signal;
    this.#drawings = new Drawings(diagram, this.#meter);
    this.#looks = new ShapeLooks(this.#drawings.decorations);
    this.#svg.id = diagram.canvas.resourceId;
    // What is dragged beyond the canvas still shows.
    this.#svg.style.cssText = "overflow: visible; user-select: none; transform-origin: 0 0";
    this.#root.append(this.#drawings.element, this.marks);
    this.#svg.append(this.#drawings.definitions, this.columnHighlights.element, this.#root);
    this.overlay.id = "diagram_canvas_htmlContainer";

    const follow = () => {
      this.#heldPlace = undefined;
      this.#scheduleDraw();
    };
    this.#viewport = new Viewport(scroller, [this.#svg, this.overlay], follow, signal);
    diagram.layoutRules.set("layout.fitToLabels", (edit, shape) => fitToLabels(edit, shape, this.#meter));
    // Lines were wrapped for the widths of the fallback font.
    const rewrap = () => {
      this.#meter.clear();
      this.#drawings.rewrapLabels();
    };
    document.fonts.addEventListener("loadingdone", rewrap, { signal });
    signal.addEventListener("abort", () => {
      cancelAnimationFrame(this.#frame);
      clearTimeout(this.#timer);
    });
    this.zoomTo(1, { x: 0, y: 0 });
  }

  get element(): HTMLElement {
    return this.#viewport.element;
  }

  /** Gives the drawing the focus, without a scroll to its corner. */
  focus(): void {
    this.element.focus({ preventScroll: true });
  }

  /**
   * For what stands at the borders of the window or in its middle. It covers the viewport and takes no pointer
   * events.
   */
  get fixedLayer(): HTMLElement {
    return this.#viewport.fixedLayer;
  }

  get zoom(): number {
    return this.#viewport.zoom;
  }

  /** Scales the canvas around its upper left corner. */
  set zoom(zoom: number) {
    this.zoomTo(zoom, { x: 0, y: 0 });
  }

  /** The visible area, which may reach beyond the canvas, in canvas units. */
  get visible(): Bounds {
    return this.#viewport.visible;
  }

  /** @param fixed the point of the canvas that keeps its place in the window */
  zoomTo(zoom: number, fixed: Point): void {
    this.previewZoom(zoom, fixed);
    this.#settleZoom();
    this.#draw();
  }

  /**
   * As `zoomTo`, for many small steps: the drawing is only scaled for now, and laid out anew when they are over. That
   * takes far longer than all the rest.
   */
  previewZoom(zoom: number, fixed: Point): void {
    this.#viewport.zoomTo(zoom, fixed);
    this.overlay.style.setProperty("--zoom", `${zoom}`);
    this.#svg.style.transform = `scale(${zoom / this.#settledZoom})`;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.#settleZoom(), zoomSettleDelay);
  }

  /** Brings a point of the canvas into the center of the viewport. */
  center(point: Point): void {
    this.#viewport.center(point);
    this.#draw();
  }

  /** Scrolls by pixels, also beyond the canvas. */
  pan(by: Point): void {
    this.#viewport.pan(by);
  }

  /** Brings a place into the upper left corner of the viewport, in pixels from that of the canvas. */
  scrollToCorner(corner: Point): void {
    this.#viewport.scrollTo(corner);
    this.#draw();
  }

  /**
   * Rules for what plugins draw, until the returned function is called or the editor ends. They apply in the drawing's
   * document or shadow root. Any other rule there wins, unless they are to restyle stencils, which may have their own.
   */
  addStyles(css: string, { restyleStencils = false } = {}): () => void {
    const root = this.element.getRootNode();
    if (!(root instanceof Document || root instanceof ShadowRoot)) return () => {};
    const remove = adoptSheet(root, createSheet(restyleStencils ? css : `@layer diagram { ${css} }`));
    this.#signal.addEventListener("abort", remove);
    return remove;
  }

  /** Converts client coordinates to canvas units. */
  eventCoordinatesXY(x: number, y: number): Point {
    const place = this.#heldPlace ?? this.#svg.getBoundingClientRect();
    if (this.#holdsPlace) this.#heldPlace = place;
    const { left, top } = place;
    return { x: (x - left) / this.zoom, y: (y - top) / this.zoom };
  }

  /**
   * Until the signal, only scrolling and zooming move the canvas in the window. Asking for its place after each change
   * would make the page lay out the drawing once more.
   */
  holdPlace(signal: AbortSignal): void {
    this.#holdsPlace = true;
    const forget = () => {
      this.#heldPlace = undefined;
    };
    window.addEventListener("scroll", forget, { capture: true, passive: true, signal });
    signal.addEventListener("abort", () => {
      this.#holdsPlace = false;
      forget();
    });
  }

  /** Whether the target of an event stands over the drawing. A tool with `data-part-of` counts as the shape it names. */
  isTool(target: EventTarget | null): boolean {
    if (!(target instanceof Element) || target.closest("[data-part-of]")) return false;
    return this.overlay.contains(target) || this.fixedLayer.contains(target);
  }

  /** The shape that an event of the pointer hits. */
  shapeAt({ target: receiver, clientX, clientY }: MouseEvent): Shape | undefined {
    const { shapes } = this.#diagram;
    // During and right after a drag, the view's own element receives what happens anywhere.
    const root = this.element.getRootNode() as Document | ShadowRoot;
    const target =
      receiver === this.element
        ? root.elementsFromPoint(clientX, clientY).find((element) => !this.isTool(element))
        : receiver;
    if (this.#drawings.isOverview)
      return shapes.getAbstractShapesAtPosition(this.eventCoordinatesXY(clientX, clientY)).at(-1);
    const drawing = target instanceof Element ? target.closest('g[id^="svg-"], [data-part-of]') : null;
    const id = drawing?.getAttribute("data-part-of") ?? drawing?.id.slice("svg-".length);
    return id ? shapes.find(id) : undefined;
  }

  /** Draws the model anew, in place of an earlier one. */
  reset(): void {
    this.#drawings.clear();
    this.#svg.id = this.#diagram.canvas.resourceId;
    this.#resize();
    this.#draw();
  }

  update(changed: ReadonlySet<AbstractShape>): void {
    this.#drawings.update(changed);
    this.#resize();
    this.#draw(changed);
  }

  /** Scrolls past the empty space before the shapes; down only if they don't all fit. */
  scrollToContent(): void {
    const { children } = this.#diagram.canvas;
    if (children.length === 0) return;
    const corners = children.flatMap(({ bounds: { upperLeft, lowerRight } }) => [upperLeft, lowerRight]);
    const { left, top, bottom } = Bounds.around(corners);
    const x = Math.max(0, left - contentMargin);
    const y = bottom > this.visible.height ? Math.max(0, top - contentMargin) : 0;
    this.pan({ x: x * this.zoom, y: y * this.zoom });
  }

  /**
   * Puts a shape that isn't wholly in view into the center of the viewport, and draws it at once. Of a node that is
   * too large for that, the upper left corner counts, where its name stands.
   */
  scrollTo(shape: Shape): void {
    const box = shape instanceof Edge ? Bounds.around(shape.points) : shape.absoluteBounds;
    const { visible } = this;
    const exceeds = (side: "width" | "height") => !(shape instanceof Edge) && box[side] > visible[side];
    const showsEnough = exceeds("width") || exceeds("height") || visible.isIncluded(box.lowerRight);
    if (visible.isIncluded(box.upperLeft) && showsEnough) return;
    const toMiddle = (side: "width" | "height") => (exceeds(side) ? visible[side] * 0.4 : box[side] / 2);
    this.center({ x: box.left + toMiddle("width"), y: box.top + toMiddle("height") });
  }

  /**
   * Brings a shape into view and returns its drawing, which in a large diagram exists only while it is near the view.
   * Zooms in where the overview shows in place of drawings.
   */
  reveal(shape: Shape): SVGGElement | undefined {
    this.scrollTo(shape);
    this.#draw();
    while (!this.#drawings.find(shape) && shape.parent && this.zoom < maxRevealZoom) {
      this.zoom = this.zoom < 1 ? 1 : this.zoom * 2;
      this.center(shape.absoluteBounds.center);
    }
    return this.#drawings.find(shape)?.root;
  }

  /**
   * Marks the shape with the resource id, now if it is drawn and again whenever it is drawn anew or changes. The mark
   * lasts through scrolling, zooming and undo. In the overview, the decorator gets an outline of the shape.
   *
   * @returns removes the mark
   */
  decorate(resourceId: string, decorator: Decorator): () => void {
    return this.#drawings.decorations.add(resourceId, decorator);
  }

  /** Makes a shape translucent, with what is inside: 1 is as usual, and 0 invisible. */
  setOpacity(shape: Shape, value: number): void {
    this.#looks.setOpacity(shape, value);
  }

  /** Takes a shape's labels out of its drawing, until `showLabels`. */
  hideLabels(shape: Shape): void {
    this.#looks.showLabels(shape, false);
  }

  showLabels(shape: Shape): void {
    this.#looks.showLabels(shape, true);
  }

  /**
   * The whole diagram as an SVG element of its own: unscaled, without marks and hidden elements.
   *
   * @param escapeText replaces &, < and > in labels by their entities
   */
  getSVGRepresentation(escapeText = false): SVGSVGElement {
    return copyAsSvg(this.#diagram, this.#meter, escapeText);
  }

  /** Where a label of the shape stands, in canvas units; nothing if the shape isn't drawn. */
  labelPlace(shape: Shape, id: string): LabelPlace | undefined {
    const place = this.#drawings.find(shape)?.labelPlace(id);
    return place && shape instanceof Node
      ? { ...place, at: add(place.at, shape.absoluteXY), around: add(place.around, shape.absoluteXY) }
      : place;
  }

  /** By how much the lines of a node's label are too high for it, in canvas units. The node needn't be drawn. */
  labelOverflow(node: Node, label: FigureLabel): number {
    return labelOverflow(node, label, this.#meter);
  }

  /** What the drawing of a shape covers with its labels, but without what is inside; nothing if it isn't drawn. */
  drawnBounds(shape: Shape): Bounds | undefined {
    const box = this.#drawings.find(shape)?.box;
    return box && this.#toBounds(box);
  }

  /** A copy of the shape's drawing, in canvas units; nothing for one of the diagram's that isn't drawn. */
  cloneDrawing(shape: Node | Edge): SVGGElement | undefined {
    const isNew = shape instanceof Node && !shape.parent;
    const copy = (isNew ? this.#drawings.create(shape) : this.#drawings.find(shape))?.cloneDrawing();
    if (shape instanceof Node && shape.parent) {
      const { x, y } = shape.parent.absoluteXY;
      copy?.setAttribute("transform", `translate(${x}, ${y})`);
    }
    return copy;
  }

  #toBounds({ x, y, width, height }: DOMRect): Bounds {
    const size = { width: width / this.zoom, height: height / this.zoom };
    return Bounds.at(this.eventCoordinatesXY(x, y), size);
  }

  #settleZoom(): void {
    clearTimeout(this.#timer);
    this.#settledZoom = this.zoom;
    this.#svg.style.transform = "";
    this.#root.setAttribute("transform", `scale(${this.zoom})`);
    this.#resize();
  }

  #resize(): void {
    const { bounds } = this.#diagram.canvas;
    this.#viewport.canvas = bounds;
    for (const side of ["width", "height"] as const) {
      const length = `${bounds[side] * this.#settledZoom}`;
      // The same value again would make the page lay out the whole drawing.
      if (this.#svg.getAttribute(side) !== length) this.#svg.setAttribute(side, length);
    }
  }

  #scheduleDraw(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => this.#draw([], frameBudget));
  }

  #draw(changed: Iterable<AbstractShape> = [], time = Number.POSITIVE_INFINITY): void {
    const isDone = this.#drawings.show(this.visible, this.zoom, changed, time);
    if (!isDone) this.#scheduleDraw();
  }
}
