import { paint } from "./paint.ts";
import { path } from "./svg.ts";

/** Where the marks of an activity stand: the middle of their lower edge. */
export interface Foot {
  x: number;
  y: number;
}

/** From the middle of one mark to the middle of the next. */
const step = 17;

const pen = {
  fill: "none",
  stroke: paint.flow,
  "stroke-width": 1.5,
  "stroke-linejoin": "round",
  "dg:anchors": "bottom",
};

/** A mark that the figure always carries in the middle. */
export const ownMark = (data: string) => path(data, pen);

/** The parallel and sequential multi-instance markers; in the middle unless the figure has a mark of its own. */
export function instanceMarks({ x, y }: Foot, aside: boolean): string {
  const middle = aside ? x - step : x;
  const upright = [-4, 0, 4].map((offset) => `M${middle + offset} ${y - 9}V${y}`).join("");
  const level = [-8, -4, 0].map((offset) => `M${middle - 5} ${y + offset}H${middle + 5}`).join("");
  const opposite = 2 * x - middle + 5;
  return (
    path(balance(opposite, y) + upright, { id: "parallel", display: "none", ...pen }) +
    path(balance(opposite, y) + level, { id: "sequential", display: "none", ...pen })
  );
}

/** The compensation marker: two triangles that point left. */
export function compensationMark({ x, y }: Foot): string {
  const left = x + step - 7;
  const triangle = (from: number) => `M${from + 7} ${y - 9}V${y}L${from} ${y - 4.5}Z`;
  const opposite = 2 * x - left - 14;
  return path(balance(opposite, y) + triangle(left) + triangle(left + 7), {
    id: "compensation",
    display: "none",
    ...pen,
  });
}

/**
 * A wider figure keeps the middle of each path in proportion. With an empty move to the other side, that is the
 * middle of the figure, and the marks stay together.
 */
const balance = (x: number, y: number) => `M${x} ${y}`;
