/*
 * Turns the drawn elements of a node's view into parts with a box, and works out where these stand
 * when the node has another size. `readPart` chooses the geometry by the kind of element and keeps
 * the numbers that it read. `resizePart` then derives a new box from anchors and resize flags,
 * which goes to `place` for the attributes to draw with or to `isPointIncluded` for the hit test.
 * Nothing here writes to an element; that is left to the caller.
 */
import { Bounds } from "./bounds.ts";
import { isPointInEllipse, isPointInLine, isPointInPolygone, type Point, type Size } from "./geometry.ts";
import { parsePath, pathPoints, stretchPath } from "./path-data.ts";
import { diagramAttribute } from "./view-markup.ts";

/** The sides to which an element keeps its distance when its node is resized. */
export interface Anchors {
  readonly left: boolean;
  readonly right: boolean;
  readonly top: boolean;
  readonly bottom: boolean;
}

/** A drawn element of a node's view. */
export interface SVGShape {
  readonly element: Element;
  /** Its place among the elements of the drawing, in document order. */
  readonly index: number;
  readonly id: string;
  /**
   * The box as read from the element. `resizePart` starts from it, so the size passed there as
   * `from` must be the one that this box belongs to, not the last size on the screen.
   */
  readonly box: Bounds;
  /**
   * Anchors on both opposite sides stretch the element even where this is false.
   */
  readonly isHorizontallyResizable: boolean;
  readonly isVerticallyResizable: boolean;
  readonly anchors: Anchors;
  /** Attributes that put the element into another box. */
  place(box: Bounds): Record<string, string | number>;
  /** Whether the element, standing in the box, covers the point. */
  isPointIncluded(point: Point, box: Bounds): boolean;
}

export function readAnchors(element: Element): Anchors {
  // Whole words count, in any case and order. Without the attribute the list holds one empty text,
  // and no side is anchored.
  const names = (diagramAttribute(element, "anchors") ?? "").toLowerCase().split(/[\s,]+/);
  return {
    left: names.includes("left"),
    right: names.includes("right"),
    top: names.includes("top"),
    bottom: names.includes("bottom"),
  };
}

/** Nothing for an element that draws no outline, or whose geometry isn't complete. */
export function readPart(element: Element, index: number): SVGShape | undefined {
  const geometry = readGeometry(element);
  if (!geometry) return undefined;
  const resize = (diagramAttribute(element, "resize") ?? "").toLowerCase();
  return {
    element,
    index,
    id: element.getAttribute("id") ?? "",
    isHorizontallyResizable: resize.includes("horizontal"),
    isVerticallyResizable: resize.includes("vertical"),
    anchors: readAnchors(element),
    ...geometry,
  };
}

type Geometry = Pick<SVGShape, "box" | "place" | "isPointIncluded">;

function readGeometry(element: Element): Geometry | undefined {
  // One missing or unreadable number discards them all, so a `rect` without `x` is no part. Units
  // are ignored: "10px" reads as 10.
  const numbers = (...names: string[]): number[] | undefined => {
    const values = names.map((name) => Number.parseFloat(element.getAttribute(name) ?? ""));
    return values.every(Number.isFinite) ? values : undefined;
  };
  switch (element.localName) {
    case "rect":
    case "image":
      return rectangle(numbers("x", "y", "width", "height"));
    case "circle": {
      // The defaults serve the types only. The numbers come complete or not at all, so a missing
      // `r` stands for missing geometry.
      const [cx = 0, cy = 0, r] = numbers("cx", "cy", "r") ?? [];
      return r === undefined ? undefined : circle(cx, cy, r);
    }
    case "ellipse":
      return ellipse(numbers("cx", "cy", "rx", "ry"));
    case "line":
      return line(numbers("x1", "y1", "x2", "y2"));
    case "polyline":
    case "polygon":
      return polygon(element.getAttribute("points") ?? "");
    case "path":
      return path(element.getAttribute("d") ?? "");
    default:
      return undefined;
  }
}

function rectangle(values: number[] | undefined): Geometry | undefined {
  if (!values) return undefined;
  const [x = 0, y = 0, width = 0, height = 0] = values;
  return {
    box: new Bounds(x, y, x + width, y + height),
    place: (box) => ({ x: box.left, y: box.top, width: box.width, height: box.height }),
    isPointIncluded: (point, box) => box.isIncluded(point),
  };
}

const circle = (cx: number, cy: number, r: number): Geometry => ({
  box: new Bounds(cx - r, cy - r, cx + r, cy + r),
  // A circle stays round: in a box of 40 by 20 it gets the radius 10 and sits in the middle. The
  // hit test must use the same radius, or it would answer for places where nothing is drawn.
  place: (box) => ({ cx: box.center.x, cy: box.center.y, r: Math.min(box.width, box.height) / 2 }),
  isPointIncluded: (point, box) => {
    const radius = Math.min(box.width, box.height) / 2;
    return isPointInEllipse(point, box.center, radius, radius);
  },
});

function ellipse(values: number[] | undefined): Geometry | undefined {
  if (!values) return undefined;
  const [cx = 0, cy = 0, rx = 0, ry = 0] = values;
  return {
    box: new Bounds(cx - rx, cy - ry, cx + rx, cy + ry),
    place: (box) => ({ cx: box.center.x, cy: box.center.y, rx: box.width / 2, ry: box.height / 2 }),
    isPointIncluded: (point, box) => isPointInEllipse(point, box.center, box.width / 2, box.height / 2),
  };
}

function line(values: number[] | undefined): Geometry | undefined {
  if (!values) return undefined;
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = values;
  // A box doesn't know which way its diagonal runs, so the order of the original ends decides. A
  // line from 100, 0 to 0, 50 that is put into a box from 0, 0 to 200, 100 runs from 200, 0 to 0,
  // 100.
  const ends = (box: Bounds) => ({
    x1: x1 <= x2 ? box.left : box.right,
    y1: y1 <= y2 ? box.top : box.bottom,
    x2: x1 <= x2 ? box.right : box.left,
    y2: y1 <= y2 ? box.bottom : box.top,
  });
  return {
    box: Bounds.around([
      { x: x1, y: y1 },
      { x: x2, y: y2 },
    ]),
    place: ends,
    isPointIncluded: (point, box) => {
      const at = ends(box);
      return isPointInLine(point, { x: at.x1, y: at.y1 }, { x: at.x2, y: at.y2 });
    },
  };
}

function polygon(text: string): Geometry | undefined {
  const numbers = (text.match(/[^\s,]+/g) ?? []).map(Number);
  // A last x without its y gets NaN here. The check below must come before the box is made, since
  // `Bounds` throws on NaN.
  const points = numbers.flatMap((x, at) => (at % 2 === 0 ? [{ x, y: numbers[at + 1] ?? Number.NaN }] : []));
  if (points.length === 0 || !numbers.every(Number.isFinite) || numbers.length % 2 !== 0) return undefined;
  const from = Bounds.around(points);
  const stretched = (box: Bounds) => points.map((point) => stretchPoint(point, from, box));
  return {
    box: from,
    place: (box) => ({
      points: stretched(box)
        .map(({ x, y }) => `${x} ${y}`)
        .join(" "),
    }),
    // A polyline is tested like a polygon, so it is hit within the area that its points enclose.
    isPointIncluded: (point, box) => isPointInPolygone(point, stretched(box)),
  };
}

function path(data: string): Geometry | undefined {
  let commands: ReturnType<typeof parsePath>;
  try {
    commands = parsePath(data);
  } catch {
    // Unreadable path data costs the view this one part, where the error would otherwise end the
    // reading of the whole figure.
    return undefined;
  }
  const from = Bounds.around(pathPoints(commands, true));
  // Only the points where commands end. For hits a curve therefore counts as the straight line
  // between its ends.
  const corners = pathPoints(commands);
  return {
    box: from,
    place: (box) => ({ d: stretchPath(commands, from, box) }),
    isPointIncluded: (point, box) =>
      isPointInPolygone(
        point,
        corners.map((corner) => stretchPoint(corner, from, box)),
      ),
  };
}

/**
 * Keeps the relative position: x 5 between 0 and 10 becomes 15 between 5 and 25. A box without
 * width or height, such as that of a level line, would divide by zero, so its points go to the
 * left or upper side of the target.
 */
const stretchPoint = ({ x, y }: Point, from: Bounds, to: Bounds): Point => ({
  x: to.left + (from.width === 0 ? 0 : ((x - from.left) * to.width) / from.width),
  y: to.top + (from.height === 0 ? 0 : ((y - from.top) * to.height) / from.height),
});

/** Where a part stands when its node grows from one size to another. */
export function resizePart(part: SVGShape, from: Size, to: Size): Bounds {
  const { box, anchors } = part;
  const [left, right] = resizeSpan(box.left, box.right, from.width, to.width, {
    stretches: part.isHorizontallyResizable,
    keepsStart: anchors.left,
    keepsEnd: anchors.right,
  });
  const [top, bottom] = resizeSpan(box.top, box.bottom, from.height, to.height, {
    stretches: part.isVerticallyResizable,
    keepsStart: anchors.top,
    keepsEnd: anchors.bottom,
  });
  return new Bounds(left, top, right, bottom);
}

interface SpanRule {
  stretches: boolean;
  keepsStart: boolean;
  keepsEnd: boolean;
}

/**
 * Works on one axis, from left to right or from top to bottom. Where the node had no extent there
 * is no proportion to keep, and the scale is 1.
 */
function resizeSpan(start: number, end: number, from: number, to: number, rule: SpanRule): [number, number] {
  const scale = from === 0 ? 1 : to / from;
  const length = (end - start) * (rule.stretches ? scale : 1);
  if (rule.keepsEnd) {
    // The distance to the far side stays the same. A span from 10 to 90 on a node that grows from
    // 100 to 150 ends at 140. With both sides anchored it begins at 10 still and is 130 long,
    // whatever `stretches` says.
    const newEnd = to - (from - end);
    return [rule.keepsStart ? start : newEnd - length, newEnd];
  }
  if (rule.keepsStart) return [start, start + length];
  // What doesn't stretch keeps its middle in proportion.
  const newStart = rule.stretches ? start * scale : ((start + end) / 2) * scale - length / 2;
  return [newStart, newStart + length];
}

/** The same for a point, such as a magnet or the place of a label. */
export function resizePoint(point: Point, anchors: Anchors, from: Size, to: Size): Point {
  return {
    x: resizeCoordinate(point.x, from.width, to.width, anchors.left, anchors.right),
    y: resizeCoordinate(point.y, from.height, to.height, anchors.top, anchors.bottom),
  };
}

/**
 * A point can't stretch, so with both sides anchored the start wins. For 80 on a node growing from
 * 100 to 150, the start anchor gives 80, the end anchor 130, and none 120.
 */
function resizeCoordinate(value: number, from: number, to: number, keepsStart: boolean, keepsEnd: boolean) {
  if (keepsStart) return value;
  if (keepsEnd) return to - (from - value);
  return from === 0 ? value : (value * to) / from;
}
