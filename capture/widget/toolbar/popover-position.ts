/*
 * Computes the top left corner of a popover from the boxes of its anchor and the window, without
 * touching the DOM. A fixed side is kept and only shifted, while an orientation selects a list of
 * sides that are tried in turn. Anchor and result are measured from the window's top left corner.
 */
import type { Rectangle } from "../api/input.ts";
import type { Size } from "../page/coordinates.ts";

/** `BottomRight` begins under the anchor and extends to the right; `BottomLeft` extends to the left. */
export type PopoverPosition = PopoverOrientation | "BottomRight" | "BottomLeft";
export type PopoverOrientation = "Bottom" | "Top" | "Left" | "Right";

const gap = 4;

/**
 * Only "Bottom" also tries the places aligned with an edge of the anchor, which help when a
 * centred popover would stick out sideways.
 */
const orders: Record<PopoverOrientation, PopoverPosition[]> = {
  Bottom: ["Bottom", "BottomRight", "BottomLeft", "Top", "Right", "Left"],
  Top: ["Top", "Bottom", "Right", "Left"],
  Left: ["Left", "Right", "Bottom", "Top"],
  Right: ["Right", "Left", "Bottom", "Top"],
};

/**
 * The fixed position, shifted sideways into the window. Without one, the first that lies within the window,
 * else the window's top left corner.
 */
export function placePopover(
  anchor: Rectangle,
  size: Size,
  window: Size,
  { fixedPos, orient = "Bottom" }: { fixedPos?: PopoverPosition; orient?: PopoverOrientation },
): { left: number; top: number; side?: PopoverPosition } {
  const at = (side: PopoverPosition) => ({ ..._getRectPosition(side, anchor, size), side });
  if (fixedPos) {
    const place = at(fixedPos);
    // The lower bound is applied last, so a popover wider than the window starts at 0. The top
    // isn't adjusted.
    return { ...place, left: Math.max(0, Math.min(place.left, window.width - size.width)) };
  }
  // Touching the window's edge still counts as fitting.
  const fits = ({ left, top }: { left: number; top: number }) =>
    left >= 0 && top >= 0 && left + size.width <= window.width && top + size.height <= window.height;
  // The fallback has no `side`, which tells the caller that the popover isn't next to its anchor.
  return orders[orient].map(at).find(fits) ?? { left: 0, top: 0 };
}

function _getRectPosition(side: PopoverPosition, anchor: Rectangle, { width, height }: Size) {
  const right = anchor.left + anchor.width;
  const below = anchor.top + anchor.height + gap;
  // Negative when a wide popover meets an anchor near the edge: 0 + (20 - 100) / 2 = -40.
  const center = anchor.left + (anchor.width - width) / 2;
  const middle = anchor.top + (anchor.height - height) / 2;
  return {
    Bottom: { left: center, top: below },
    BottomRight: { left: anchor.left, top: below },
    BottomLeft: { left: right - width, top: below },
    Top: { left: center, top: anchor.top - gap - height },
    Left: { left: anchor.left - gap - width, top: middle },
    Right: { left: right + gap, top: middle },
  }[side];
}
