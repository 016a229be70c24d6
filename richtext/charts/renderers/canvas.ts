/*
 * Wraps a 2D canvas context in small helpers for text, circles, lines and polygons. Shapes become
 * a Path2D and end in drawPath, which leaves its colours and line width set on the context, while
 * drawText saves and restores the state around its work. Dashes and opacity are whatever the
 * caller has set.
 */
import { type Circle, fullTurn, type Position } from "../geometry.ts";

export type Context = CanvasRenderingContext2D;

const fontOf = (size: string) => `${size} Inter, system-ui, sans-serif`;
export const secondaryTextColor = "#6b7280";
export const guideColor = "#e5e7eb";

export interface TextStyle {
  color: string;
  /** With the weight in front, if any. */
  size?: string;
  align?: CanvasTextAlign;
  baseline?: CanvasTextBaseline;
  /** Radians clockwise about the anchor. */
  rotation?: number;
  /** A text that is no wider isn't turned. */
  room?: number;
  /** The picture's edge doesn't cut it off, as with each number. */
  isWhole?: boolean;
}

export interface Paint {
  fill?: string | CanvasGradient;
  stroke?: string;
  lineWidth?: number;
}

/**
 * Leaves the font set on the context, because measureText reads it from there.
 */
export function widthOf(context: Context, text: string | number, size: string): number {
  context.font = fontOf(size);
  return context.measureText(String(text)).width;
}

/** Returns the text's width. */
export function drawText(context: Context, text: string | number, at: Position, style: TextStyle): number {
  const { color, size = "14px", align = "center", baseline = "alphabetic", rotation = 0, room = 0 } = style;
  context.save();
  Object.assign(context, { fillStyle: color, font: fontOf(size), textAlign: align, textBaseline: baseline });
  const { width } = context.measureText(String(text));
  const isWhole = style.isWhole ?? typeof text === "number";
  context.translate(isWhole ? keepInside(context, at.x, width, align) : at.x, at.y);
  if (width > room) context.rotate(rotation);
  context.fillText(String(text), 0, 0);
  context.restore();
  return width;
}

/** Cut off at the picture's edge, a number would read as another one. */
function keepInside(context: Context, x: number, width: number, align: CanvasTextAlign): number {
  // The text's reach to the left of x: a centred number 40 wide has 20, so an x of 10 becomes 20.
  const before = align === "left" ? 0 : align === "right" ? width : width / 2;
  // The canvas width counts device pixels, so dividing by the horizontal scale gives the units of
  // x: 1600 at scale 2 is 800.
  const end = context.canvas.width / context.getTransform().a;
  // The outer max wins when the text is wider than the picture, so its start stays visible.
  return Math.max(before, Math.min(x, end - width + before));
}

export function drawPath(context: Context, path: Path2D, { fill, stroke, lineWidth = 2 }: Paint): void {
  // The fill goes first, or it would cover the inner half of the outline.
  if (fill) {
    context.fillStyle = fill;
    context.fill(path);
  }
  if (stroke) {
    Object.assign(context, { strokeStyle: stroke, lineWidth });
    context.stroke(path);
  }
}

export function drawCircle(context: Context, { x, y, radius }: Circle, paint: Paint): void {
  const path = new Path2D();
  path.arc(x, y, radius, 0, fullTurn);
  drawPath(context, path, paint);
}

export function drawLine(context: Context, points: Position[], stroke: string, lineWidth = 2): void {
  drawPath(context, pathThrough(points), { stroke, lineWidth });
}

export function drawPolygon(context: Context, corners: Position[], paint: Paint): void {
  const path = pathThrough(corners);
  path.closePath();
  drawPath(context, path, paint);
}

export function withStops(gradient: CanvasGradient, from: string, to: string): CanvasGradient {
  gradient.addColorStop(0, from);
  gradient.addColorStop(1, to);
  return gradient;
}

function pathThrough(points: Position[]): Path2D {
  const path = new Path2D();
  // On an empty path, lineTo acts as moveTo, so the first point needs no special case.
  for (const { x, y } of points) path.lineTo(x, y);
  return path;
}
