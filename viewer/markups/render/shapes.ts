/*
 * Draws markups as SVG nodes, with a renderer for each kind of shape. Shapes given by their points
 * are mapped to device pixels directly, while boxes, ellipses and the like start as a unit shape
 * that the markup's own matrix places first. Several renderers reuse another one by handing it a
 * changed copy of the props, as an arc becomes an open line and a missing image a gray box.
 * Nothing is stored between calls.
 */
import {
  applyToPoint,
  compose,
  identity,
  type Point,
  rotation,
  scaling,
  toTransform,
  translation,
} from "#base/matrix";
import { distance, mapPoints, origin, threePointArc, unitBox } from "../model/geometry.ts";
import { heightOf, type Markup, rasterUrl } from "../model/markup.ts";
import { changeMarkOutlines, scribble, segmented, unitEllipse } from "./outlines.ts";
import { deviceMatrix, fillAttributes, placementMatrix, splitColor, strokeAttributes } from "./paint.ts";
import { coordinates, node, pathData, type Renderer, type RenderProps, type SvgNode } from "./svg-node.ts";

/** The length of a cloud's bump, as a share of the page's height. */
const bumpLength = 0.018;
/**
 * A percentage of the page's height, like any markup's strokeWidth.
 */
const takeoffStrokeWidth = 0.1;
/**
 * Six digits without opacity, because inTakeoffColors appends its own two.
 */
const missingTakeoffColor = "#ededed";

/**
 * Expects points already mapped to the device, since the callers use different matrices.
 */
function closedPath(props: RenderProps, devicePoints: Point[]): SvgNode {
  const { markup, attributes } = props;
  const paint = { ...fillAttributes(markup.fill), ...strokeAttributes(props, "round") };
  return node("path", { id: markup.id, d: pathData(devicePoints, true), ...paint, ...attributes });
}

/**
 * A transparent fill, unlike "none", still takes pointer events inside the curve by default.
 */
function openPath(props: RenderProps, d: string): SvgNode {
  const paint = { fill: "transparent", ...strokeAttributes(props, "round") };
  return node("path", { id: props.markup.id, d, ...paint, ...props.attributes });
}

export const closedOutline: Renderer = (props) =>
  closedPath(props, mapPoints(deviceMatrix(props), props.markup.points));

export const openLine: Renderer = (props) =>
  openPath(props, pathData(mapPoints(deviceMatrix(props), props.markup.points), false));

export const arc: Renderer = (props) =>
  openLine({ ...props, markup: { ...props.markup, points: threePointArc(props.markup.points ?? []) } });

export const rectangle: Renderer = (props) => closedPath(props, mapPoints(placementMatrix(props), unitBox));

export const ellipse: Renderer = (props) => closedPath(props, mapPoints(placementMatrix(props), unitEllipse));

/**
 * The bumps are laid out in page units before mapping to the device, so their number doesn't
 * change with the zoom. On a page 11000 high a bump is about 198 long, and an edge of 1000 gets 5.
 */
export const segmentedOutline: Renderer = (props) => {
  const { markup, groupMarkup, world, worldToDeviceMatrix } = props;
  const polygon = mapPoints(groupMarkup?.matrix ?? identity, markup.points);
  // Without ratios, a bump adds just its starting point on the edge, so the outline stays
  // straight.
  const cloud = segmented(polygon, markup.currentSegmentRatios ?? [origin], bumpLength * heightOf(world));
  return closedPath(props, mapPoints(worldToDeviceMatrix, cloud));
};

/**
 * The box's own matrix is applied here and the group's in segmentedOutline, the same order as in
 * placementMatrix.
 */
export const segmentedBox: Renderer = (props) =>
  segmentedOutline({
    ...props,
    markup: { ...props.markup, points: mapPoints(props.markup.matrix ?? identity, unitBox) },
  });

export const scratchout: Renderer = (props) => {
  const points = mapPoints(placementMatrix(props), scribble(props.markup.id));
  // After the start point, a cubic segment takes three points, so "C" stands before points 1, 4, 7
  // and so on.
  const command = (n: number) => (n === 0 ? "M" : n % 3 === 1 ? "C" : "");
  return openPath(props, points.map((point, n) => `${command(n)}${coordinates(point)} `).join(""));
};

export const cross: Renderer = (props) => {
  const corners = mapPoints(placementMatrix(props), unitBox);
  const diagonals = [0, 1].map((n) => {
    // The corners run around the box, so 0 and 2 are the ends of one diagonal, 1 and 3 those of
    // the other.
    const ends = corners.filter((_, corner) => corner % 2 === n);
    const id = `${props.markup.id}-${n + 1}`;
    return node("path", { id, d: pathData(ends, false), ...strokeAttributes(props, "round") });
  });
  return node("g", { id: props.markup.id, ...props.attributes }, ...diagonals);
};

export const highlightBox: Renderer = (props) => {
  const { markup, attributes } = props;
  const d = pathData(mapPoints(placementMatrix(props), unitBox), true);
  return node("path", { id: markup.id, d, ...fillAttributes(markup.highlightFill), ...attributes });
};

export const changeMark: Renderer = (props) => {
  const {
    markup: { id, fill },
    laterRotation = 0,
  } = props;
  // Turned back by the later rotation, so that the shadow falls the same way once the page has
  // turned.
  const shadow = applyToPoint(rotation(-laterRotation), { x: 4, y: 5 });
  const [note = [], fold = []] = changeMarkOutlines.map((unit) => mapPoints(placementMatrix(props), unit));
  const { color, opacity } = splitColor(fill);
  const markup = { ...props.markup, strokeColor: "#eeeeeeff" };
  // The background "white" never equals a "#rrggbb" color, so strokeAttributes keeps the light
  // gray line. The width set last replaces the computed one: a note 100 pixels wide gets a line of
  // 2.
  const paint = {
    fill: `url(#gradient-${id})`,
    ...strokeAttributes({ ...props, markup, backgroundColor: "white" }, "round"),
    "stroke-width": distance(note[0] ?? origin, note[1] ?? origin) / 50,
  };
  const stop = (offset: string, share: number) =>
    node("stop", { offset, "stop-color": color, "stop-opacity": share });
  // The gradient's id contains the markup's id, so that marks with different fills don't take each
  // other's color.
  const definitions = node(
    "defs",
    {},
    node(
      "linearGradient",
      { id: `gradient-${id}`, x2: "0", y2: "1", gradientTransform: `rotate(${-laterRotation} .5 .5)` },
      stop("0", opacity),
      stop("1", 0),
    ),
    node(
      "filter",
      { id: "shadow", width: "160%", height: "160%" },
      node("feDropShadow", { dx: shadow.x, dy: shadow.y, "flood-opacity": 0.25 }),
    ),
  );
  return node(
    "svg",
    { id, overflow: "visible", ...props.attributes },
    definitions,
    node("path", { id: `${id}-1`, d: pathData(note, true), filter: "url(#shadow)", ...paint }),
    node("path", { id: `${id}-2`, d: pathData(fold, true), ...paint }),
  );
};

/** An image that the service doesn't have shows as a gray box. */
export const raster: Renderer = (props) => {
  const { markup, rasters, attributes } = props;
  const image = rasters?.[markup.rasterUri ?? ""];
  if (!image) return highlightBox({ ...props, markup: { ...markup, highlightFill: "#99999955" } });
  // The image fills a unit square whose y axis points down. The flip sends its top from 0 to 1,
  // the upper edge in page units, before the markup's matrix gives it size and place.
  return node("image", {
    id: markup.id,
    href: rasterUrl(image),
    width: 1,
    height: 1,
    preserveAspectRatio: "none",
    transform: toTransform(compose(placementMatrix(props), translation(0, 1), scaling(1, -1))),
    ...attributes,
  });
};

/**
 * Works on a copy. The fill's "55" is 85 of 255, a third opaque.
 */
function inTakeoffColors({ markup, markupsById }: RenderProps): Markup {
  const color = markupsById?.[markup.takeoff ?? ""]?.takeoffColor ?? missingTakeoffColor;
  return { ...markup, strokeColor: `${color}ff`, fill: `${color}55`, strokeWidth: takeoffStrokeWidth };
}

/** Draws a measurement mark like another kind, in the color of its definition. */
export const asTakeoff =
  (render: Renderer): Renderer =>
  (props) =>
    render({ ...props, markup: inTakeoffColors(props), groupMarkup: undefined, stampMarkup: undefined });

/** A check mark that keeps its size on the screen. */
export const countMarker = asTakeoff((props) => {
  // The transforms apply from right to left: the path is mirrored, its point (20, 20) moves to the
  // origin, and the result is scaled, turned upright and placed on the marked point. At a zoom of
  // 2 it is drawn at half size, which the screen doubles again.
  const { markup, worldToDeviceMatrix, scaleFactor: zoom = 1, laterRotation = 0, attributes } = props;
  const { x, y } = applyToPoint(worldToDeviceMatrix, markup.points?.[0] ?? origin);
  const d = "M.405.405L20.44 16.613l7.155-4.406-7.155 11.388z";
  return node(
    "g",
    {
      transform: `translate(${x} ${y}) rotate(${-laterRotation}) scale(${1 / zoom}) translate(20 -20) scale(-1 1)`,
    },
    node("path", {
      id: markup.id,
      d,
      ...fillAttributes(markup.fill),
      ...strokeAttributes(props),
      ...attributes,
    }),
  );
});
