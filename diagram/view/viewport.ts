import { themedColor, themedFigure } from "#base/palette";
import { add, Bounds, type Point, roundPoint, type Size, samePoint, subtract } from "#diagram/core";

/** How much of the canvas stays in view when it is panned away, in pixels. */
const minVisible = 100;

/** Between the dots of the grid, in canvas units, and how near they may come on the screen. */
const gridStep = 20;
const minGridStep = 14;

/**
 * The window onto the canvas. The scrollable area is the canvas and the visible space beyond it: so a point
 * stays under the pointer while zooming, a diagram can stand in the middle, and there is always room to drag to.
 */
export class Viewport {
  readonly element = document.createElement("div");
  /** Covers the visible area and doesn't scroll with the canvas. */
  readonly fixedLayer = document.createElement("div");
  /** The canvas itself. Shapes can't leave it. */
  readonly #ground = document.createElement("div");
  readonly #scroller: HTMLElement;
  readonly #layers: readonly (HTMLElement | SVGElement)[];
  readonly #moved: () => void;
  #canvas: Size = { width: 0, height: 0 };
  /** Of the visible area, in pixels. */
  #size: Size = { width: 0, height: 0 };
  /** The upper left corner of the visible area, in pixels from that of the canvas. */
  #corner: Point = { x: 0, y: 0 };
  /** Empty space left of and above the canvas, in pixels. */
  #inset: Point = { x: 0, y: 0 };
  /** The last known scroll position. */
  #scrolled: Point = { x: 0, y: 0 };
  #zoom = 1;

  /**
   * @param layers what lies on the canvas
   * @param moved is called when the visible area changes
   */
  constructor(
    scroller: HTMLElement,
    layers: readonly (HTMLElement | SVGElement)[],
    moved: () => void,
    signal: AbortSignal,
  ) {
    this.#scroller = scroller;
    this.#layers = [this.#ground, ...layers];
    this.#moved = moved;
    this.element.className = "DIAGRAM_Editor";
    this.element.style.position = "relative";
    this.#ground.style.cssText = `
      background-image: radial-gradient(${themedFigure.dot} 1px, transparent 1px);
      outline: 1px solid ${themedColor.rim};
      user-select: none;
    `;
    for (const layer of this.#layers) layer.style.position = "absolute";
    this.fixedLayer.style.cssText = "position: sticky; top: 0; left: 0; pointer-events: none";
    this.element.append(...this.#layers, this.fixedLayer);
    scroller.append(this.element);
    this.measure();

    const watch = new ResizeObserver(() => this.measure());
    watch.observe(scroller);
    const follow = () => {
      const place = { x: scroller.scrollLeft, y: scroller.scrollTop };
      // The browser rounds scroll positions, and those errors would add up.
      if (!samePoint(place, this.#scrolled)) this.#corner = subtract(place, this.#inset);
      this.#scrolled = place;
      moved();
    };
    scroller.addEventListener("scroll", follow, { passive: true, signal });
    // Drops the empty space beyond the canvas that is out of view.
    scroller.addEventListener("scrollend", () => this.#show(this.#corner), { signal });
    signal.addEventListener("abort", () => {
      watch.disconnect();
      this.element.remove();
    });
  }

  get zoom(): number {
    return this.#zoom;
  }

  /** The visible area, in canvas units. */
  get visible(): Bounds {
    const { x, y } = this.#corner;
    const { width, height } = this.#size;
    const zoom = this.#zoom;
    return new Bounds(x / zoom, y / zoom, (x + width) / zoom, (y + height) / zoom);
  }

  /** Asks the page for its layout, for when the scroll container may have another size. */
  measure(): void {
    const { clientWidth: width, clientHeight: height } = this.#scroller;
    this.#size = { width, height };
    this.fixedLayer.style.width = `${width}px`;
    this.fixedLayer.style.height = `${height}px`;
    this.#show(this.#corner);
  }

  set canvas(size: Size) {
    if (size === this.#canvas) return;
    this.#canvas = size;
    this.#show(this.#corner);
  }

  /** @param fixed the point of the canvas that keeps its place in view */
  zoomTo(zoom: number, fixed: Point): void {
    const grown = zoom - this.#zoom;
    const { x, y } = this.#corner;
    this.#zoom = zoom;
    this.#show({ x: x + fixed.x * grown, y: y + fixed.y * grown });
  }

  /** Brings a point of the canvas into the middle. */
  center({ x, y }: Point): void {
    const { width, height } = this.#size;
    this.#show({ x: x * this.#zoom - width / 2, y: y * this.#zoom - height / 2 });
  }

  /** Scrolls by pixels, also beyond the canvas. */
  pan(by: Point): void {
    this.scrollTo(add(this.#corner, by));
  }

  /** Brings a place into the upper left corner, in pixels from that of the canvas. */
  scrollTo(corner: Point): void {
    this.#show(corner);
  }

  #show({ x, y }: Point): void {
    const { width, height } = this.#size;
    const canvas = { width: this.#canvas.width * this.#zoom, height: this.#canvas.height * this.#zoom };
    this.#corner = { x: clampScroll(x, width, canvas.width), y: clampScroll(y, height, canvas.height) };
    // Between whole pixels, texts and lines would be blurred.
    const corner = roundPoint(this.#corner);
    const inset = { x: Math.max(0, -corner.x), y: Math.max(0, -corner.y) };
    this.#inset = inset;
    this.#scrolled = add(corner, inset);

    const { style } = this.element;
    style.width = `${inset.x + Math.ceil(Math.max(canvas.width, corner.x + width))}px`;
    style.height = `${inset.y + Math.ceil(Math.max(canvas.height, corner.y + height))}px`;
    let step = gridStep * this.#zoom;
    while (step < minGridStep) step *= 2;
    this.#ground.style.backgroundSize = `${step}px ${step}px`;
    this.#ground.style.width = `${canvas.width}px`;
    this.#ground.style.height = `${canvas.height}px`;
    for (const layer of this.#layers) {
      layer.style.left = `${inset.x}px`;
      layer.style.top = `${inset.y}px`;
    }
    this.#scroller.scrollTo({ left: this.#scrolled.x, top: this.#scrolled.y, behavior: "instant" });
    this.#moved();
  }
}

/** Some of the canvas always stays in view. */
const clampScroll = (start: number, view: number, canvas: number): number =>
  Math.max(Math.min(0, minVisible - view), Math.min(start, Math.max(0, canvas - minVisible)));
