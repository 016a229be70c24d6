import { type RefObject, useLayoutEffect, useState } from "react";

/**
 * The positions of the items that don't fit into a toolbar. The list's children are the items and, last, the button
 * of the overflow menu; hidden ones must keep their size, so that they can be measured.
 */
export function useOverflow(
  toolbar: RefObject<HTMLElement | null>,
  itemCount: number,
  isVertical: boolean,
  minimumItems: number,
): number[] {
  const [overflow, setOverflow] = useState<number[]>([]);
  useLayoutEffect(() => {
    const list = toolbar.current;
    if (!list) return;
    const _adapt = () => {
      const sizes = [...list.children].map(
        (item) => item.getBoundingClientRect()[isVertical ? "height" : "width"],
      );
      const hidden = findOverflow({
        isVertical,
        isMobile: /Mobi|Android/.test(navigator.userAgent),
        available: isVertical ? innerHeight : list.clientWidth,
        itemSizes: sizes.slice(0, itemCount),
        moreButtonSize: sizes.at(-1) ?? 0,
        minimumItems,
      });
      setOverflow((before) => (before.join() === hidden.join() ? before : hidden));
    };
    const observer = new ResizeObserver(_adapt);
    observer.observe(list);
    addEventListener("resize", _adapt);
    return () => {
      observer.disconnect();
      removeEventListener("resize", _adapt);
    };
  }, [toolbar, itemCount, isVertical, minimumItems]);
  return overflow;
}

interface ToolbarMeasures {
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
