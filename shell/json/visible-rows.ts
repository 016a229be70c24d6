import { type RefObject, useEffect, useLayoutEffect, useState } from "react";

/** Rows are drawn in steps, so that most scroll events change nothing. */
const step = 16;

/**
 * Which rows of a tall block lie in the window, whatever scrolls it. Only these need to be drawn; the rest is
 * blank space of the same height.
 */
export function useVisibleRows(
  block: RefObject<HTMLElement | null>,
  rowHeight: number,
  count: number,
): { first: number; last: number } {
  const [range, setRange] = useState({ first: 0, last: 4 * step });

  const measure = () => {
    if (!block.current) return;
    const top = -block.current.getBoundingClientRect().top / rowHeight;
    const first = Math.max(0, Math.floor(top / step) * step);
    const last = Math.max(first, Math.ceil((top + window.innerHeight / rowHeight) / step) * step);
    setRange((present) => (present.first === first && present.last === last ? present : { first, last }));
  };

  // The content above the block can change with any render.
  useLayoutEffect(measure);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `measure` reads only the two values that are listed
  useEffect(() => {
    const end = new AbortController();
    document.addEventListener("scroll", measure, { capture: true, passive: true, signal: end.signal });
    window.addEventListener("resize", measure, end);
    return () => end.abort();
  }, [block, rowHeight]);

  return { first: Math.min(range.first, count), last: Math.min(range.last, count) };
}
