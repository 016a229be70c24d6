import type { NodeFigure } from "./figure.ts";
import { resizePart, type SVGShape } from "./figure-part.ts";
import type { Point, Size } from "./geometry.ts";
import type { NodeStencil } from "./stencil.ts";
import { allViewEffects } from "./view-effects.ts";
import { ancestorsIn } from "./view-markup.ts";

/** The painted elements of a node's view that show with its values: they take clicks, and edges end at them. */
export class Outline {
  readonly #figure: NodeFigure;
  readonly #parts: readonly SVGShape[];

  private constructor(stencil: NodeStencil, displays: ReadonlyMap<string, boolean>) {
    const { drawing, parts } = stencil.figure;
    this.#figure = stencil.figure;
    this.#parts = parts.filter(
      ({ element }) => isPainted(element, drawing) && isDisplayed(element, drawing, displays),
    );
  }

  /** Nodes of a stencil that show the same elements share one outline. */
  static of(stencil: NodeStencil, values: ReadonlyMap<string, unknown>): Outline {
    const displays = new Map<string, boolean>();
    for (const { id, kind, value } of allViewEffects(stencil, values)) {
      if (kind === "display") displays.set(id, value);
    }
    const key = [...displays].join();
    const known = outlines.get(stencil) ?? new Map<string, Outline>();
    const outline = known.get(key) ?? new Outline(stencil, displays);
    outlines.set(stencil, known.set(key, outline));
    return outline;
  }

  /** @param point relative to the upper left corner of a node of the size */
  covers(point: Point, size: Size): boolean {
    const drawn = this.#figure.size;
    const isResized = size.width !== drawn.width || size.height !== drawn.height;
    return this.#parts.some((part) =>
      part.isPointIncluded(point, isResized ? resizePart(part, drawn, size) : part.box),
    );
  }
}

const outlines = new WeakMap<NodeStencil, Map<string, Outline>>();

/** An element without a fill or a stroke of its own has that of the group around it. */
const isPainted = (element: Element, drawing: Element): boolean =>
  ["fill", "stroke"].some((name) => {
    const paints = ancestorsIn(element, drawing).map((each) => each.getAttribute(name));
    return paints.find(Boolean) !== "none";
  });

/** @param displays what values say of elements, by id; it overrides the view */
const isDisplayed = (element: Element, drawing: Element, displays: ReadonlyMap<string, boolean>): boolean =>
  ancestorsIn(element, drawing).every(
    (each) => displays.get(each.getAttribute("id") ?? "") ?? each.getAttribute("display") !== "none",
  );
