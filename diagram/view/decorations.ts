import { Log } from "#diagram/core";
import type { Shape } from "#diagram/shapes";

/** What is in the page of one shape. */
export interface ShapeDrawing {
  readonly shape: Shape;
  /** The group with the id "svg-" and the resource id. An outline's has no id. */
  readonly root: SVGGElement;
  /** The overview shows: the shape is only a box or a line, a few pixels in size. */
  readonly isOutline?: boolean;
  /** The arrowheads and other markers of an edge, which stand in the canvas's definitions. */
  readonly markers: readonly SVGElement[];
}

/** Marks the drawing of a shape, by changing it or adding to it, and returns what takes the mark off again. */
export type Decorator = (drawing: ShapeDrawing) => () => void;

interface Decoration {
  readonly decorator: Decorator;
  /** Set while the decoration is on a drawing. */
  cleanUp?: (() => void) | undefined;
}

/**
 * Keeps marks on shapes whose drawings come and go. A decorator runs whenever its shape is drawn or has changed, after
 * the earlier result was taken off. One that throws is logged and stops nothing.
 */
export class Decorations {
  /** By resource id, in the order in which they apply. */
  readonly #byShape = new Map<string, Decoration[]>();
  readonly #drawingOf: (resourceId: string) => ShapeDrawing | undefined;

  constructor(drawingOf: (resourceId: string) => ShapeDrawing | undefined) {
    this.#drawingOf = drawingOf;
  }

  /** @returns removes the decoration */
  add(resourceId: string, decorator: Decorator): () => void {
    const decoration: Decoration = { decorator };
    this.#change(resourceId, (all) => [...all, decoration]);
    return () => this.#change(resourceId, (all) => all.filter((other) => other !== decoration));
  }

  /** The resource ids of the decorated shapes. */
  get ids(): Iterable<string> {
    return this.#byShape.keys();
  }

  has(resourceId: string): boolean {
    return this.#byShape.has(resourceId);
  }

  apply(drawing: ShapeDrawing): void {
    for (const decoration of this.#byShape.get(drawing.shape.resourceId) ?? []) {
      decoration.cleanUp = guarded(() => decoration.decorator(drawing));
    }
  }

  /** Last first, so that each decorator finds the drawing as it left it. */
  takeOff(resourceId: string): void {
    for (const decoration of this.#byShape.get(resourceId)?.toReversed() ?? []) {
      guarded(() => decoration.cleanUp?.());
      decoration.cleanUp = undefined;
    }
  }

  #change(resourceId: string, change: (all: Decoration[]) => Decoration[]): void {
    this.takeOff(resourceId);
    const all = change(this.#byShape.get(resourceId) ?? []);
    if (all.length > 0) this.#byShape.set(resourceId, all);
    else this.#byShape.delete(resourceId);
    const drawing = this.#drawingOf(resourceId);
    if (drawing) this.apply(drawing);
  }
}

function guarded<Result>(run: () => Result): Result | undefined {
  try {
    return run();
  } catch (error) {
    Log.error("A shape's decorator failed: %0", error);
    return undefined;
  }
}
