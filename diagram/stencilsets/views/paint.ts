import { themedFigure } from "#base/palette";

export const paint = themedFigure;

/** Takes clicks and can be colored later, unlike "none", which makes an element ignore the pointer. */
export const clear = "transparent";

/** The width of outlines and flows. */
export const lineWidth = 1.5;

export const outlinePen = { stroke: paint.taskLine, "stroke-width": lineWidth, "stroke-linejoin": "round" };
