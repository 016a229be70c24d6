/*
 * Draws text boxes, marks along runs of text, and redactions with their reasons and peeks. A text
 * box takes its lines and font size from the text layout and stays in page units under one
 * transform, while the other outlines are mapped to the device point by point. Highlights, strikes
 * and underlines share one function that differs only in how a run is painted. Redactions and
 * their outlines get their color from one place, so the two agree.
 */
import { compose, type Point, rotation, scaling, toTransform, translation } from "#base/matrix";
import { directionOf, embedLine } from "#viewer/services";
import {
  between,
  boxAround,
  degreesOf,
  difference,
  distance,
  mapPoints,
  origin,
  scaleOf,
} from "../model/geometry.ts";
import type { Markup, Rectangle } from "../model/markup.ts";
import { fontAttributes, fontFamilyOf, fontSizeOf, linesOf } from "../model/text-layout.ts";
import { contrastColor, deviceMatrix, fillAttributes, placementMatrix, splitColor } from "./paint.ts";
import { closedOutline } from "./shapes.ts";
import {
  node,
  pathData,
  type Renderer,
  type RenderProps,
  type SvgAttributes,
  type SvgNode,
} from "./svg-node.ts";

/** From the top of a text box to its first baseline, in font sizes. */
const firstBaseline = 1.08;

/**
 * The ids end in 0 for the background, 1 for the group of text, and 2 onward for the lines.
 */
export const textBox: Renderer = (props) => {
  const { markup, attributes } = props;
  const { id, points = [], pointsVisualExtent = points } = markup;
  const placement = placementMatrix(props);
  const { ll, ur } = boxAround(points);
  const fontSize = fontSizeOf(markup);
  const underline = { "text-decoration": markup.underline ? "underline" : undefined };
  const direction = directionOf(markup.text ?? "");
  // Right-to-left lines end at the box's right edge, given as the width because the transform
  // below puts the origin at the left edge.
  const side = direction === "rtl" ? { x: ur.x - ll.x, "text-anchor": "end" } : {};
  // At a font size of 10 the baselines lie at 10.8, 20.8 and 30.8 below the top.
  const lines = linesOf(markup).map((line, n) =>
    node(
      "text",
      { id: `${id}-${n + 2}`, y: (firstBaseline + n) * fontSize, ...side, ...underline },
      embedLine(line, direction),
    ),
  );
  // Undefined drops the "white-space" that fontAttributes brings along. The transform moves the
  // origin to the box's upper left corner and flips y, since page units grow upward and lines are
  // counted downward.
  const text = {
    ...fontAttributes(markup, fontSize),
    ...fillAttributes(markup.foregroundColor ?? "#000000"),
    "white-space": undefined,
    transform: toTransform(compose(placement, translation(ll.x, ur.y), scaling(1, -1))),
  };
  // The visual extent is wider than the points by half a font size on either side, if textExtents
  // has set it.
  const d = pathData(mapPoints(placement, pointsVisualExtent), true);
  return node(
    "g",
    { id, ...attributes },
    node("path", { id: `${id}-0`, d, ...fillAttributes(markup.backgroundColor) }),
    node("g", { id: `${id}-1`, ...text }, ...lines),
  );
};

/** One path for each run of text. A markup that covers no text shows the area that was dragged. */
function decoration(
  props: RenderProps,
  colorText: string | undefined,
  draw: (run: Rectangle) => SvgAttributes,
) {
  const { id, rectangles, points } = props.markup;
  // The opacity in the markup's color is ignored, because the drawing sets its own.
  const { color } = splitColor(colorText);
  const matrix = deviceMatrix(props);
  if (!rectangles?.length) {
    const paint = { fill: color, stroke: color, "stroke-width": 1, "fill-opacity": 0.25 };
    return node("path", { id, d: pathData(mapPoints(matrix, points), true), ...paint, ...props.attributes });
  }
  // The runs reach `draw` in device pixels, so the widths it derives from them scale with the
  // zoom.
  const runs = rectangles.map((run, n) =>
    node("path", { id: `${id}-${n}`, ...draw(mapPoints(matrix, run)) }),
  );
  return node("g", { id, ...props.attributes }, ...runs);
}

/**
 * The path may stay open, since filling closes it.
 */
export const textHighlight: Renderer = (props) =>
  decoration(props, props.markup.fill, (run) => ({
    d: pathData(run, false),
    fill: splitColor(props.markup.fill).color,
    "fill-opacity": 0.5,
  }));

/** A line along each run, at a `height` between 0 and 1 of it. Its width is half the run's height over `divisor`. */
const textLine =
  (height: number, divisor: number): Renderer =>
  (props) =>
    decoration(props, props.markup.strokeColor, ([ll = origin, lr = ll, ur = lr, ul = ll]) => ({
      d: pathData([between(ll, ul, height), between(lr, ur, height)], false),
      fill: "transparent",
      stroke: splitColor(props.markup.strokeColor).color,
      "stroke-width": distance(ll, ul) / 2 / divisor,
    }));

export const textStrike = textLine(0.5, 8);
/**
 * The same run gets a line of 2 pixels along its lower edge.
 */
export const textUnderline = textLine(0, 4);

/** All that a markup covers: its runs of text and added areas, else its points. */
export function areasOf({ rectangles = [], adds = [], points = [] }: Markup): Rectangle[] {
  // A redaction of a search hit has each area in both lists.
  const areas = new Map([...adds, ...rectangles].map((area) => [pathData(area, true), area]));
  // The keys are rounded to three decimals, so areas that differ by less can merge. The result has
  // at least one entry, even if that has no points.
  return areas.size > 0 ? [...areas.values()] : [points];
}

/** A redaction with a color that can't be read is black, never invisible. */
export function redactionColorOf({ redactionColor }: Markup): string {
  // Opacity decides only between the color and black: "#ff000080" gives a solid "#ff0000", and
  // "#ff000000" gives black.
  const { color, opacity } = splitColor(redactionColor);
  return opacity > 0 ? color : "#000000";
}

export const redaction: Renderer = (props) => {
  const { markup, attributes } = props;
  const { id, peeks = [], reasons = [] } = markup;
  const matrix = deviceMatrix(props);
  const fill = redactionColorOf(markup);
  const outline = (area: Point[]) => pathData(mapPoints(matrix, area), true);
  const areas = areasOf(markup);
  const parts = areas.map((area, n) => node("path", { id: `${id}-${n}`, d: outline(area), fill }));
  // Only the first area carries the reasons. The label comes after the areas, so it is painted on
  // top of them.
  if (reasons.length > 0) parts.push(reasonLabel(props, areas[0] ?? [], contrastColor(fill)));
  if (peeks.length === 0) return node("g", { id, ...attributes }, ...parts);
  // White keeps the redaction solid, and the dark gray, a fifth of full brightness, leaves it
  // faint over a peek. The peeks must follow the areas to be painted over their white. The mask
  // applies to the label too.
  const mask = node(
    "mask",
    { id: `${id}-mask` },
    ...areas.map((area) => node("path", { d: outline(area), fill: "#ffffff" })),
    ...peeks.map((peek) => node("path", { d: outline(peek), fill: "#333333" })),
  );
  return node("g", { id, mask: `url(#${id}-mask)`, ...attributes }, mask, ...parts);
};

/** The reasons, as large as they fit into an area. */
function reasonLabel(props: RenderProps, area: Rectangle, fill: string): SvgNode {
  const matrix = deviceMatrix(props);
  const [ll = origin, lr = ll, ur = lr] = mapPoints(matrix, area);
  const text = props.markup.reasons?.join(", ") ?? "";
  // The smallest limit wins: 12 page units, 70% of the area's height, or the width at 0.62 font
  // sizes for each character. Ten characters in an area of 124 by 10 pixels allow 20 by width but
  // 7 by height, so at a scale of 1 the size is 7.
  const size = Math.min(
    12 * scaleOf(matrix),
    distance(lr, ur) * 0.7,
    distance(ll, lr) / (text.length * 0.62),
  );
  // The label sits at the middle of the diagonal and turns with the lower edge, so it follows a
  // rotated page.
  const { x, y } = between(ll, ur);
  const transform = toTransform(compose(translation(x, y), rotation(degreesOf(difference(lr, ll)))));
  const font = { "font-family": fontFamilyOf(), "font-size": size, "text-anchor": "middle" };
  // Text hangs on its baseline, so moving it down by about a third of its size centers the letters
  // in the area.
  return node(
    "text",
    { id: `${props.markup.id}-reasons`, y: size * 0.35, fill, transform, ...font },
    embedLine(text),
  );
}

export const redactionArea: Renderer = (props) =>
  node("path", {
    id: props.markup.id,
    d: pathData(mapPoints(props.worldToDeviceMatrix, props.markup.points), true),
    fill: "transparent",
    stroke: redactionColorOf(props.markup),
    ...props.attributes,
  });

/**
 * These fields replace the markup's own in peekOutline. The fill is white at a fifth of full
 * opacity, and the dashed line is 0.1% of the page's height.
 */
const peekStyle = { fill: "#ffffff33", strokeColor: "#999999", strokeWidth: 0.1, strokeStyle: "dash" };

export const peekOutline: Renderer = (props) =>
  closedOutline({ ...props, markup: { ...props.markup, ...peekStyle } });
