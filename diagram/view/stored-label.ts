import { type Alignment, type FigureLabel, isHorizontal, isVertical, type Point } from "#diagram/core";
import type { LabelJson } from "#diagram/shapes";

/** The place of a label that a user put somewhere; nothing if the record gives no point. */
export function placeFreely(
  label: FigureLabel,
  { x, y, valign, align }: LabelJson,
): (Alignment & { at: Point }) | undefined {
  if (x === undefined || y === undefined) return undefined;
  return {
    at: { x, y },
    vertical: isVertical(valign) ? valign : label.vertical,
    horizontal: isHorizontal(align) ? align : label.horizontal,
  };
}
