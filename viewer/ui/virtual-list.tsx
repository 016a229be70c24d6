import {
  type KeyboardEvent,
  type ReactNode,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { useElementRect } from "./element-rect.ts";
import { nextIndex } from "./keyboard-navigation.tsx";

interface VirtualListProps {
  label: string;
  testId?: string;
  /** The height of each row in pixels. Keep the list while the heights stay. */
  heights: number[];
  renderRow(index: number): ReactNode;
  /** Is kept in view. -1 for none. */
  selectedIndex: number;
  onSelect(index: number): void;
  onScroll?(scrollTop: number): void;
}

/** Pixels above and below the viewport whose rows exist too. */
const overscan = 200;

/** The index of the last of the ascending offsets that is at most `y`, or 0. */
export function indexAtOffset(offsets: number[], y: number): number {
  let [low, high] = [0, offsets.length - 1];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((offsets[middle] ?? 0) <= y) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** A list box of which only the visible rows exist. */
export function VirtualList({
  label,
  testId,
  heights,
  renderRow,
  selectedIndex,
  onSelect,
  onScroll,
}: VirtualListProps) {
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  const { height } = useElementRect(list);
  const [scrollTop, setScrollTop] = useState(0);
  const { tops, total } = useMemo(() => {
    let total = 0;
    const tops = heights.map((rowHeight) => {
      total += rowHeight;
      return total - rowHeight;
    });
    return { tops, total };
  }, [heights]);

  const reveal = useEffectEvent((index: number) => {
    const [element, top] = [list.current, tops[index]];
    if (!element || top === undefined) return;
    const lowest = top + (heights[index] ?? 0) - element.clientHeight;
    element.scrollTop = Math.min(Math.max(element.scrollTop, lowest), top);
    setScrollTop(element.scrollTop);
  });
  const isMeasured = height > 0 && total > 0;
  useLayoutEffect(() => {
    if (isMeasured) reveal(selectedIndex);
  }, [selectedIndex, isMeasured]);

  function onKeyDown(event: KeyboardEvent) {
    const next = nextIndex(event.key, "vertical", selectedIndex, heights.length);
    if (next === undefined || heights.length === 0) return;
    event.preventDefault();
    onSelect(next);
  }

  const first = indexAtOffset(tops, scrollTop - overscan);
  const last = indexAtOffset(tops, scrollTop + height + overscan);
  return (
    <div
      ref={list}
      className="qv-ny-list"
      role="listbox"
      aria-label={label}
      aria-activedescendant={
        selectedIndex >= first && selectedIndex <= last ? `${id}-${selectedIndex}` : undefined
      }
      data-testid={testId}
      tabIndex={0}
      onKeyDown={onKeyDown}
      onScroll={({ currentTarget }) => {
        setScrollTop(currentTarget.scrollTop);
        onScroll?.(currentTarget.scrollTop);
      }}
      onAnimationStart={({ target, currentTarget }) => {
        if (target === currentTarget) currentTarget.scrollTop = scrollTop;
      }}
    >
      <div style={{ height: total }}>
        {tops.slice(first, last + 1).map((top, offset) => {
          const index = first + offset;
          return (
            // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/useFocusableInteractive: the list has the focus and the keys
            <div
              key={index}
              id={`${id}-${index}`}
              role="option"
              aria-selected={index === selectedIndex}
              style={{ top, height: heights[index] }}
              onClick={() => onSelect(index)}
            >
              {renderRow(index)}
            </div>
          );
        })}
      </div>
    </div>
  );
}
