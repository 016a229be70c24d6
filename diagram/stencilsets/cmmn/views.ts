/*
 * Draws the figures of the case language as strings of SVG markup. Each node view picks a starting
 * size, works out its coordinates from it, and gives `nodeView` the magnets followed by the pieces
 * from back to front. The `dg:` attributes say how a piece follows when the figure is resized, and
 * the ids `bg_frame` and `text_frame` mark the background and the area for the label. Markers are
 * path functions that take a point at the foot of the figure and draw upwards from it.
 */
import type { IconName } from "../icons.ts";
import { catchingSymbol } from "../views/event.ts";
import { icon } from "../views/icon.ts";
import { label, outerLabel } from "../views/label.ts";
import { type Foot, instanceMarksAt, optionalMark, ownMark } from "../views/marks.ts";
import { clear, lineWidth, outlinePen, paint } from "../views/paint.ts";
import { circle, edgeLine, edgeView, nodeView, path, rect, sideMagnets } from "../views/svg.ts";

/** From the middle of one marker to the middle of the next. */
const step = 14;
/**
 * For backgrounds, which have to grow in both directions with the figure.
 */
const stretch = { "dg:resize": "horizontal vertical" };

/**
 * Here and in the next three, x is the middle of the sign and y its foot. The stroke runs from 10
 * to 3.5 above the foot and the dot covers the last 1.5.
 */
const exclamationMark = (x: number, y: number) => `M${x} ${y - 10}V${y - 3.5}M${x} ${y - 1.5}V${y}`;
/**
 * Two slanted strokes and two bars. The lower bar is shifted half a unit to the left of the upper
 * one to follow the slant.
 */
const numberSign = (x: number, y: number) =>
  `M${x - 1} ${y - 10}L${x - 3} ${y}M${x + 3} ${y - 10}L${x + 1} ${y}M${x - 4.5} ${y - 7}H${x + 5}M${x - 5} ${y - 3}H${x + 4.5}`;
const triangle = (x: number, y: number) => `M${x - 4} ${y - 9.5}L${x + 4.5} ${y - 5}L${x - 4} ${y - 0.5}Z`;
/**
 * Eight units wide and high, with its middle 5 above the foot, level with that of the triangle.
 */
const square = (x: number, y: number) => `M${x - 4} ${y - 9}H${x + 4}V${y - 1}H${x - 4}Z`;

// Each marker has a fixed place, counted in steps from the middle.
const required = (foot: Foot, place: number) =>
  optionalMark("required", foot, place * step, exclamationMark, { "stroke-width": 2 });
/**
 * The lines of the number sign lie 4 units apart. This thinner pen leaves gaps of about 2.75
 * between them, where the pen of 2 used above would leave less.
 */
const repetition = (foot: Foot, place: number) =>
  optionalMark("repetition", foot, place * step, numberSign, { "stroke-width": 1.25 });
const manualActivation = (foot: Foot, place: number) =>
  optionalMark("manualactivation", foot, place * step, triangle);
const autoComplete = (foot: Foot, place: number) =>
  optionalMark("autocomplete", foot, place * step, square, { fill: paint.flow });

/**
 * The places give offsets of -14, 0, 14 and 28 from the middle. A mark that is off leaves its
 * place empty instead of moving the others. `instanceMarksAt` expects a distance, not a place,
 * hence the multiplication here.
 */
export const taskMarkers = (foot: Foot): string =>
  manualActivation(foot, -1) + required(foot, 0) + repetition(foot, 1) + instanceMarksAt(foot, 2 * step);

/** A folder. Its tab is drawn above the bounds, so that all of the inside is free for plan items. */
export function planModelView(): string {
  const [width, height] = [720, 480];
  // The path is drawn from 0 to 24 and then moved up by its height. The slant takes 10 from each
  // end, so the top edge runs from 26 to 286. The tab reaches to 296, beyond the minimum width of
  // 240, so it has to shrink with the figure.
  const tab = { left: 16, right: 296, height: 24, slant: 10 };
  // The label's y of -13 puts it about halfway up the tab, outside the bounds. Its frame starts at
  // the same x of 40 and is there for fitting the text, so it has neither fill nor stroke.
  return nodeView(
    { magnets: sideMagnets(width, height), minimumSize: { width: 240, height: 120 } },
    path(
      `M${tab.left} ${tab.height}L${tab.left + tab.slant} 0H${tab.right - tab.slant}L${tab.right} ${tab.height}Z`,
      {
        fill: paint.laneHead,
        transform: `translate(0 ${-tab.height})`,
        "dg:resize": "horizontal",
        "dg:anchors": "left top",
        ...outlinePen,
      },
    ),
    rect(0, 0, width, height, { id: "bg_frame", fill: paint.lane, ...outlinePen, ...stretch }),
    rect(40, 0, 220, tab.height, {
      id: "text_frame",
      fill: "none",
      stroke: "none",
      "dg:resize": "horizontal",
      "dg:anchors": "left top",
    }),
    autoComplete({ x: width / 2, y: height - 6 }, 0),
    label({
      x: 40,
      y: -1 - tab.height / 2,
      align: "middle left",
      fit: "text_frame",
      shrinks: true,
      anchors: "left top",
    }),
  );
}

/** Sides and corners are drawn one by one: a single path would stretch the cut corners with the figure. */
export function stageView(): string {
  // The cut is how much each corner loses on both axes. It also sets the inset of the label, which
  // starts at 18, clear of the slanted corner.
  const [width, height, cut] = [300, 200, 14];
  const [right, bottom] = [width - cut, height - cut];
  const foot = { x: width / 2, y: height - 6 };
  // Each key doubles as the `dg:anchors` value of its piece. The top side is tied to left, right
  // and top, so it gets longer with the width; the top right corner is tied to right and top, so
  // it moves without changing its shape.
  const outline = {
    "left right top": `M${cut} 0H${right}`,
    "right top": `M${right} 0L${width} ${cut}`,
    "right top bottom": `M${width} ${cut}V${bottom}`,
    "right bottom": `M${width} ${bottom}L${right} ${height}`,
    "left right bottom": `M${right} ${height}H${cut}`,
    "left bottom": `M${cut} ${height}L0 ${bottom}`,
    "left top bottom": `M0 ${bottom}V${cut}`,
    "left top": `M0 ${cut}L${cut} 0`,
  };
  // The clear rectangle gives the figure a background that covers its whole box, as the eight
  // pieces have no fill. Round line caps close the joints between them. The minus takes the
  // middle, so the optional marks go around it, at -30.8 and -16.8 on the left and 14 and 28 on
  // the right.
  return nodeView(
    { magnets: sideMagnets(width, height), minimumSize: { width: 120, height: 80 } },
    rect(0, 0, width, height, { id: "bg_frame", fill: clear, stroke: clear, ...stretch }),
    ...Object.entries(outline).map(([anchors, data]) =>
      path(data, { fill: "none", "stroke-linecap": "round", "dg:anchors": anchors, ...outlinePen }),
    ),
    rect(cut + 4, 6, width - 2 * (cut + 4), 20, {
      id: "text_frame",
      fill: "none",
      stroke: "none",
      "dg:anchors": "left right top",
    }),
    // The minus in a box says that the stage is expanded.
    ownMark(`M${foot.x - 5} ${foot.y - 10}h10v10h-10ZM${foot.x - 2.5} ${foot.y - 5}h5`),
    autoComplete(foot, -2.2) + manualActivation(foot, -1.2) + required(foot, 1) + repetition(foot, 2),
    label({ x: cut + 4, y: 6, align: "top left", fit: "text_frame", anchors: "left top" }),
  );
}

/**
 * Two marks are all a milestone can show, so they sit half a step to either side, at -7 and 7, and
 * are centred as a pair. The label may make the figure grow, unlike that of the plan model, which
 * shrinks to fit.
 */
export function milestoneView(): string {
  const [width, height] = [140, 50];
  const foot = { x: width / 2, y: height - 3 };
  return nodeView(
    { magnets: sideMagnets(width, height), minimumSize: { width: 80, height: 40 } },
    // SVG limits `ry` to half the height, so the ends stay round at any size.
    rect(0, 0, width, height, {
      id: "bg_frame",
      rx: height / 2,
      ry: 1000,
      fill: paint.start,
      stroke: paint.startLine,
      "stroke-width": lineWidth,
      ...stretch,
    }),
    rect(12, 10, width - 24, height - 20, {
      id: "text_frame",
      fill: "none",
      stroke: "none",
      "dg:anchors": "left right top bottom",
    }),
    required(foot, -0.5) + repetition(foot, 0.5),
    label({ x: width / 2, y: height / 2, align: "middle center", fit: "text_frame", grows: true }),
  );
}

/**
 * Shared by the rings and the timer symbol, so that they stay the same size. It has to be declared
 * before `timerSymbol`, which is computed at load.
 */
const listenerSize = 36;

export const timerSymbol = catchingSymbol("timer", listenerSize);

/**
 * An icon of 18 placed at 9 leaves 9 on either side of the 36 wide figure. It sits half a unit
 * above the vertical middle.
 */
export const iconSymbol = (name: IconName) => icon(name, paint.eventLine, { x: 9, y: 8.5, size: 18 });

/**
 * Two rings, with radii of 18 and 15, around an optional symbol. Edges have a single magnet to aim
 * at, the center. No piece has a resize attribute, and the label goes below the figure instead of
 * inside.
 */
export function listenerView(symbol = ""): string {
  const center = listenerSize / 2;
  const pen = { stroke: paint.eventLine, "stroke-width": lineWidth };
  return nodeView(
    { magnets: [{ x: center, y: center }] },
    circle(center, center, center, { id: "bg_frame", fill: paint.event, ...pen }),
    circle(center, center, center - 3, { fill: "none", ...pen }),
    symbol,
    outerLabel("below", listenerSize, listenerSize),
  );
}

/** A diamond that sits on a border by its center. */
export function criterionView(fill: string): string {
  const [width, height] = [16, 22];
  const center = { x: width / 2, y: height / 2 };
  // Magnet and docker are the same point, (8, 11), so edges aim at the spot that lies on the
  // host's border. The stroke must come after the outline pen is spread, or the pen's own colour
  // would replace it.
  return nodeView(
    { magnets: [center], docker: center },
    path(`M${center.x} 0L${width} ${center.y}L${center.x} ${height}L0 ${center.y}Z`, {
      id: "bg_frame",
      fill,
      ...outlinePen,
      stroke: paint.flow,
    }),
    outerLabel("beside flow", width, height),
  );
}

/**
 * One long dash and two short ones, repeating every 22 units. Nothing about it varies, so it is a
 * ready string and not a function like the node views.
 */
export const connectorView = edgeView([], edgeLine({ "stroke-dasharray": "9 3 2 3 2 3" }));
