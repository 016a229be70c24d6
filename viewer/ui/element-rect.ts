import { type RefObject, useLayoutEffect, useState } from "react";
import type { Rect } from "#viewer/services";

const emptyRect: Rect = { width: 0, height: 0, top: 0, left: 0 };

/** The element's bounding rectangle as of its latest change of size. */
export function useElementRect(element: RefObject<Element | null>, initial = emptyRect): Rect {
  const [rect, setRect] = useState(initial);
  useLayoutEffect(() => {
    if (!element.current) return;
    const observer = new ResizeObserver(([entry]) => {
      const { left, top, width, height } =
        element.current?.getBoundingClientRect() ?? entry?.contentRect ?? emptyRect;
      setRect({ left, top, width, height });
    });
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element]);
  return rect;
}
