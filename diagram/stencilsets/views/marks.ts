import { paint } from "./paint.ts";
import { path } from "./svg.ts";

/**
 * The marks at the foot of an activity, centred on x, with their feet at y. Each path starts with an empty move
 * to its mirror image, so that its middle is the middle of the figure: a wider figure then keeps the marks
 * together.
 */
export interface Foot {
  x: number;
  y: number;
}

/** Beside the middle, where another mark stands. */
const aside = 17;

const pen = { stroke: paint.flow, "stroke-width": 1.5, "dg:anchors": "bottom" };

/** Several at the same time, or one after the other. Hidden until the shape says so. */
export function instanceMarks({ x, y }: Foot, beside: boolean): string {
  const middle = beside ? x - aside : x;
  const mirror = `M${2 * x - middle + 5} ${y}`;
  const upright = [-4, 0, 4].map((offset) => `M${middle + offset} ${y - 9}V${y}`).join("");
  const level = [-8, -4, 0].map((offset) => `M${middle - 5} ${y + offset}H${middle + 5}`).join("");
  return (
    path(mirror + upright, { id: "parallel", fill: "none", display: "none", ...pen }) +
    path(mirror + level, { id: "sequential", fill: "none", display: "none", ...pen })
  );
}

/** Two triangles that point back. Hidden until the shape says so. */
export function compensationMark({ x, y }: Foot): string {
  const left = x + aside - 7;
  const triangle = (from: number) => `M${from + 7} ${y - 9}V${y}L${from} ${y - 4.5}Z`;
  return path(`M${2 * x - left - 14} ${y}${triangle(left)}${triangle(left + 7)}`, {
    id: "compensation",
    fill: "none",
    display: "none",
    "stroke-linejoin": "round",
    ...pen,
  });
}
