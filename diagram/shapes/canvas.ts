import type { Bounds, Point, Stencil } from "#diagram/core";
import type { Edit } from "./edit.ts";
import { AbstractShape } from "./shape.ts";

/** The root of a diagram. Its bounds begin at 0, 0 and have the size of the drawing area. */
export class Canvas extends AbstractShape {
  readonly stencil: Stencil;

  constructor(
    resourceId: string,
    stencil: Stencil,
    bounds: Bounds,
    /** Changes the diagram. */
    readonly apply: (label: string, change: (edit: Edit) => void) => void,
  ) {
    super(resourceId, stencil, bounds);
    this.stencil = stencil.shapeStencil;
  }

  override getCanvas(): this {
    return this;
  }

  get absoluteXY(): Point {
    return { x: 0, y: 0 };
  }

  /** For hosts that ask for a new drawing after their changes. Changes show by themselves. */
  update(): void {}
}
