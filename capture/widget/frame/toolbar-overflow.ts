export interface ToolbarMeasures {
  isVertical: boolean;
  isMobile: boolean;
  /** The primary list's width, or for a vertical toolbar the window's height. */
  available: number;
  /** Along the toolbar, in pixels. */
  itemSizes: number[];
  moreButtonSize: number;
  /** So many items at the start never overflow. */
  minimumItems: number;
}

const margins = { vertical: 210, mobile: 35, desktop: 70 };

/** The positions of the items that move to the overflow menu. A narrow item may stay after a wide one went. */
export function findOverflow(measures: ToolbarMeasures): number[] {
  const { isVertical, isMobile, available, itemSizes, moreButtonSize, minimumItems } = measures;
  const room = available - margins[isVertical ? "vertical" : isMobile ? "mobile" : "desktop"];
  let used = moreButtonSize;
  const hidden = itemSizes.flatMap((size, position) => {
    if (position >= minimumItems && used + size > room) return position;
    used += size;
    return [];
  });
  // The overflow button would take the same room as a single item.
  return !isVertical && hidden.length === 1 ? [] : hidden;
}
