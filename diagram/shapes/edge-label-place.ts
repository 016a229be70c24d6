import {
  type Alignment,
  add,
  type EdgePosition,
  getAngle,
  getDistancePointToPoint,
  type HorizontalAlign,
  isHorizontal,
  isVertical,
  midPoint,
  type Point,
} from "#diagram/core";
import type { LabelJson } from "./model-json.ts";

/** Where a label of an edge stands: its text is aligned to a point and turned around another. */
export interface LabelPlace extends Alignment {
  readonly at: Point;
  readonly rotation: number;
  readonly around: Point;
}

/** The length that the lines of a horizontal label on an edge may take up, in canvas units. */
export const edgeLabelWidth = 120;

/** The same beside a vertical or sloped segment, where the next column of shapes is near. */
const sideLabelWidth = 70;

/** An edge that ends less far to the side than this only makes a jog. */
const minSideLabelWidth = 30;

interface Offsets {
  readonly offsetTop: number;
  readonly offsetBottom: number;
}

/** Turned labels run along their segment and are never upside down. */
export function placeOnEdge(position: EdgePosition, points: readonly Point[], offsets: Offsets): LabelPlace {
  const { from, to, anchor, isCentered } = findSegment(position, points);
  const degrees = getAngle(from, to);
  const isForward = degrees <= 90 || degrees > 270;
  const rotation = (isForward ? 360 : 180) - degrees;
  const ahead: HorizontalAlign = isForward ? "left" : "right";
  const behind: HorizontalAlign = isForward ? "right" : "left";
  const horizontalAlign = isCentered ? "center" : position.startsWith("end") ? behind : ahead;
  const direction = { left: 1, center: 0, right: -1 }[horizontalAlign];

  if (position === "startmiddle") {
    const at = { x: anchor.x + (isForward ? 2 : 1), y: anchor.y + 4 };
    return { at, rotation, around: anchor, horizontalAlign, verticalAlign: "bottom" };
  }
  const isAbove = position.endsWith("top");
  const offset = isAbove ? offsets.offsetTop : offsets.offsetBottom;
  return {
    at: { x: anchor.x + direction * offset, y: anchor.y + (isAbove ? -offset : offset) },
    rotation,
    around: anchor,
    horizontalAlign,
    verticalAlign: isAbove ? "bottom" : "top",
  };
}

/**
 * Where a stored label stands that keeps a distance from a segment; nothing for one without a segment. The text points
 * away from the line. Beside a horizontal or vertical one it keeps to the side that it had at first.
 */
export function placeBesideEdge(
  label: LabelJson,
  points: readonly Point[],
): (Alignment & { at: Point }) | undefined {
  const { x, y, distance, from, to, orientation = "ce", valign, align } = label;
  const [start, end] = [points[from ?? -1], points[to ?? -1]];
  if (x === undefined || y === undefined || distance === undefined || !start || !end) return undefined;
  const length = Math.hypot(end.x - start.x, end.y - start.y) || 1;
  const offset = { x: ((end.y - start.y) / length) * distance, y: ((start.x - end.x) / length) * distance };
  const at = { x: x + offset.x, y: y + offset.y };
  if (orientation === "ce") {
    return {
      at,
      horizontalAlign: isHorizontal(align) ? align : "left",
      verticalAlign: isVertical(valign) ? valign : "bottom",
    };
  }
  return {
    at,
    horizontalAlign: (Math.abs(offset.x) < 0.01 ? orientation.endsWith("r") : offset.x < 0)
      ? "right"
      : "left",
    verticalAlign: (Math.abs(offset.y) < 0.01 ? orientation.startsWith("l") : offset.y < 0)
      ? "bottom"
      : "top",
  };
}

/**
 * A horizontal label has its nearest corner beside the line: above horizontal segments, to the right of all others.
 * Its `width` keeps it from reaching past a horizontal segment, where a shape may stand.
 */
export function placeLevelOnEdge(
  position: EdgePosition,
  points: readonly Point[],
  { offsetTop, offsetBottom }: Offsets,
): LabelPlace & { readonly width: number } {
  const { from, to, anchor, isCentered } = findSegment(position, points);
  const length = getDistancePointToPoint(from, to) || 1;
  const ahead = { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
  const isHorizontalLine = Math.abs(ahead.y) < 0.01;
  const isVerticalLine = Math.abs(ahead.x) < 0.01;
  const isBelow = position.endsWith("bottom");
  const offset = isBelow ? offsetBottom : offsetTop;
  const side = isBelow ? -offset : offset;
  const beside = isHorizontalLine
    ? { x: 0, y: -side }
    : { x: Math.abs(ahead.y) * side, y: -Math.sign(ahead.y) * ahead.x * side };
  const along = isCentered ? 0 : position.startsWith("end") ? -offset : offset;
  const inward = { x: ahead.x * along, y: ahead.y * along };
  const at = add(anchor, add(beside, inward));
  const away = { x: isHorizontalLine ? inward.x : beside.x, y: isVerticalLine ? inward.y : beside.y };
  // The next column of shapes begins where the edge ends.
  const reach = (points.at(-1)?.x ?? at.x) - at.x;
  const sideWidth = reach < minSideLabelWidth ? sideLabelWidth : Math.min(sideLabelWidth, reach);
  return {
    at,
    rotation: 0,
    around: at,
    width: isHorizontalLine ? Math.min(edgeLabelWidth, length - offset) : sideWidth,
    horizontalAlign: away.x === 0 ? "center" : away.x > 0 ? "left" : "right",
    verticalAlign: away.y === 0 ? "middle" : away.y > 0 ? "top" : "bottom",
  };
}

interface Segment {
  readonly from: Point;
  readonly to: Point;
  readonly anchor: Point;
  readonly isCentered: boolean;
}

/** In the middle, an even number of points has a segment and an odd one a corner. */
function findSegment(position: EdgePosition, points: readonly Point[]): Segment {
  const half = Math.floor(points.length / 2);
  const isCentered = position.startsWith("mid") && points.length % 2 === 0;
  const index = position.startsWith("start")
    ? 0
    : position.startsWith("end")
      ? points.length - 2
      : isCentered
        ? half - 1
        : half;
  const from = points[index] ?? { x: 0, y: 0 };
  const to = points[index + 1] ?? from;
  const anchor = isCentered ? midPoint(from, to) : position.startsWith("end") ? to : from;
  return { from, to, anchor, isCentered };
}
