import { paint } from "./paint.ts";
import { element } from "./svg.ts";

interface Label {
  x: number;
  y: number;
  /** Which point of the text lies at x, y: "middle center", "top left" … */
  align: string;
  /** The element whose width the lines must fit. */
  fit?: string;
  /** Whether the node grows with the text. */
  grows?: boolean;
  /** Whether a text that is higher than `fit` is drawn smaller. */
  shrinks?: boolean;
  anchors?: string;
  rotate?: number;
  color?: string;
}

/** The text that shows a shape's name. */
export const label = ({ x, y, align, fit, grows, shrinks, anchors, rotate, color = paint.label }: Label) =>
  element("text", {
    id: "text_name",
    x,
    y,
    fill: color,
    "dg:align": align,
    ...(fit && { "dg:fittoelem": fit }),
    ...(grows && { "dg:grow": "yes" }),
    ...(shrinks && { "dg:shrink": "yes" }),
    ...(anchors && { "dg:anchors": anchors }),
    ...(rotate && { "dg:rotate": rotate }),
  });

const outerWidth = 90;

/**
 * The name of a small figure, outside its outline. Its lines break at the width of a rectangle that has no x:
 * the editor counts only complete elements towards the size of a node, so this one doesn't widen the figure.
 */
export function outerLabel(place: "above" | "below" | "beside flow", width: number, height: number): string {
  const y = place === "above" ? -6 : height + 3;
  const align = { above: "bottom center", below: "top center", "beside flow": "top left" }[place];
  const x = width / 2 + (place === "beside flow" ? 5 : 0);
  return (
    element("rect", {
      id: "text_width",
      y,
      width: outerWidth,
      height: 1,
      fill: "none",
      stroke: "none",
      transform: `translate(${(width - outerWidth) / 2} 0)`,
    }) + label({ x, y, align, fit: "text_width" })
  );
}
