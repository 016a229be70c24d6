import { compose, identity, type Matrix } from "#base/matrix";
import { scaleOf } from "../model/geometry.ts";
import { heightOf } from "../model/markup.ts";
import type { RenderProps, SvgAttributes } from "./svg-node.ts";

/** Device pixels. */
const minimumStrokeWidth = 0.25;
/** Dashes and gaps, in stroke widths. */
const dashPatterns = new Map([
  ["dash", [4, 3]],
  ["dot", [0.1, 2]],
]);

/** Maps a markup's `points` to the device. */
export const deviceMatrix = ({ worldToDeviceMatrix, groupMarkup }: RenderProps): Matrix =>
  compose(worldToDeviceMatrix, groupMarkup?.matrix ?? identity);

/** Maps the unit shape of a markup that is placed by its own matrix to the device. */
export const placementMatrix = (props: RenderProps): Matrix =>
  compose(deviceMatrix(props), props.markup.matrix ?? identity);

/** Anything but "#rrggbb" and "#rrggbbaa" is invisible, so a color can't refer to another resource. */
export function splitColor(text = ""): { color: string; opacity: number } {
  const [, color, alpha = "ff"] = /^(#[\da-f]{6})([\da-f]{2})?$/i.exec(text) ?? [];
  return color
    ? { color, opacity: +(Number.parseInt(alpha, 16) / 255).toFixed(3) }
    : { color: "#ffffff", opacity: 0 };
}

/** Black or white, whichever reads better on a color. */
export function contrastColor(text: string): string {
  const { color } = splitColor(text);
  const channel = (position: number) => Number.parseInt(color.slice(position, position + 2), 16);
  return 0.3 * channel(1) + 0.59 * channel(3) + 0.11 * channel(5) > 140 ? "#000000" : "#ffffff";
}

export function fillAttributes(fill: string | undefined): SvgAttributes {
  const { color, opacity } = splitColor(fill);
  return { fill: color, "fill-opacity": opacity };
}

export function strokeAttributes(props: RenderProps, shape?: "round"): SvgAttributes {
  const { markup, world, worldToDeviceMatrix, backgroundColor, groupMarkup, stampMarkup } = props;
  const percent = (markup.strokeWidth ?? 0) * (groupMarkup?.lineStyleScale ?? 1);
  const exact = (percent / 100) * heightOf(world) * scaleOf(worldToDeviceMatrix);
  // A stamp keeps its proportions however small it is.
  const width = stampMarkup ? exact : Math.max(exact, minimumStrokeWidth);
  const { color, opacity } = splitColor(markup.strokeColor);
  // A background that the user chose must not hide a line.
  const isHidden = color === backgroundColor && color !== "#ffffff";
  return {
    stroke: isHidden ? contrastColor(color) : color,
    "stroke-opacity": opacity,
    "stroke-width": width,
    "stroke-dasharray": dashPatterns
      .get(markup.strokeStyle ?? "")
      ?.map((length) => length * width)
      .join(" "),
    "stroke-linecap": shape,
    "stroke-linejoin": shape,
  };
}
