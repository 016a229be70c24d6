import type { Point } from "#diagram/core";
import type { Shape } from "#diagram/shapes";
import { isLaneBackground } from "../lanes/lane-selection.ts";

/** How far inside its border a plan model can still be grabbed, in canvas units. */
const borderWidth = 10;

/** A case has exactly one, which holds all its work. */
export const isPlanModel = ({ stencil }: Shape): boolean => stencil.idWithoutNs === "CasePlanModel";

/**
 * Whether a press on the shape acts like one on the empty canvas. A plan model fills most of the canvas, so it is dragged
 * only by its tab and its border.
 */
export const isBackground = (shape: Shape, point: Point): boolean =>
  isPlanModel(shape)
    ? shape.absoluteBounds.widen(-borderWidth).isIncluded(point)
    : isLaneBackground(shape, point);
