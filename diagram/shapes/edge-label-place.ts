import {
  type Alignment,
  angle,
  type EdgePosition,
  type HorizontalAlign,
  middle,
  type Point,
} from "#diagram/core";

/** Where a label of an edge stands: its text is aligned to a point and turned around another. */
export interface LabelPlace extends Alignment {
  readonly at: Point;
  readonly rotation: number;
  readonly around: Point;
}

interface Offsets {
  readonly offsetTop: number;
  readonly offsetBottom: number;
}

/** Labels run along their segment and are never upside down. */
export function placeOnEdge(position: EdgePosition, points: readonly Point[], offsets: Offsets): LabelPlace {
  const { from, to, anchor, isCentered } = findSegment(position, points);
  const degrees = angle(from, to);
  const isForward = degrees <= 90 || degrees > 270;
  const rotation = (isForward ? 360 : 180) - degrees;
  const ahead: HorizontalAlign = isForward ? "left" : "right";
  const behind: HorizontalAlign = isForward ? "right" : "left";
  const horizontal = isCentered ? "center" : position.startsWith("end") ? behind : ahead;
  const direction = { left: 1, center: 0, right: -1 }[horizontal];

  if (position === "startmiddle") {
    const at = { x: anchor.x + (isForward ? 2 : 1), y: anchor.y + 4 };
    return { at, rotation, around: anchor, horizontal, vertical: "bottom" };
  }
  const isAbove = position.endsWith("top");
  const offset = isAbove ? offsets.offsetTop : offsets.offsetBottom;
  return {
    at: { x: anchor.x + direction * offset, y: anchor.y + (isAbove ? -offset : offset) },
    rotation,
    around: anchor,
    horizontal,
    vertical: isAbove ? "bottom" : "top",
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
  const anchor = isCentered ? middle(from, to) : position.startsWith("end") ? to : from;
  return { from, to, anchor, isCentered };
}
