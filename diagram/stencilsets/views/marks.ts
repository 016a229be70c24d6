import { paint } from "./paint.ts";
import { path } from "./svg.ts";

/** Where the marks of an activity stand: the middle of their lower edge. */
export interface Foot {
  x: number;
  y: number;
}

/** From the middle of one mark to the middle of the next. */
const step = 17;

/** Half the width of the widest mark. */
const reach = 7;

const pen = {
  fill: "none",
  stroke: paint.flow,
  "stroke-width": 1.5,
  "stroke-linejoin": "round",
  "dg:anchors": "bottom",
};

/** A mark that the figure always carries in the middle. */
export const ownMark = (data: string) => path(data, pen);

/**
 * A mark that shows only when a property asks for it.
 *
 * @param offset from the middle of the figure to the middle of the mark
 * @param draw gives the path for the middle of the mark's lower edge, at most `2 * reach` wide
 */
export function optionalMark(
  id: string,
  foot: Foot,
  offset: number,
  draw: (x: number, y: number) => string,
  more = {},
): string {
  const data = balance(foot, Math.abs(offset) + reach) + draw(foot.x + offset, foot.y);
  return path(data, { id, display: "none", ...pen, ...more });
}

/** The parallel and sequential multi-instance markers. */
export function instanceMarksAt(foot: Foot, offset: number): string {
  const upright = (x: number, y: number) => [-4, 0, 4].map((dx) => `M${x + dx} ${y - 9}V${y}`).join("");
  const level = (x: number, y: number) => [-8, -4, 0].map((dy) => `M${x - 5} ${y + dy}H${x + 5}`).join("");
  return optionalMark("parallel", foot, offset, upright) + optionalMark("sequential", foot, offset, level);
}

/** In the middle, unless the figure has a mark of its own there. */
export const instanceMarks = (foot: Foot, aside: boolean) => instanceMarksAt(foot, aside ? -step : 0);

/** The compensation marker: two triangles that point left. */
export function compensationMark(foot: Foot): string {
  const triangle = (left: number, y: number) => `M${left + 7} ${y - 9}V${y}L${left} ${y - 4.5}Z`;
  return optionalMark("compensation", foot, step, (x, y) => triangle(x - 7, y) + triangle(x, y));
}

/**
 * A wider figure keeps the middle of each path in proportion. With empty moves equally far to both sides, that is
 * the middle of the figure, and the marks stay together.
 */
const balance = ({ x, y }: Foot, distance: number) => `M${x - distance} ${y}M${x + distance} ${y}`;
