import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { isSameJson } from "#base/json";
import { keysOf } from "#base/keys";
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
  /** Whether Ctrl A selects the text of all rows, and not that of the document. */
  selectsAll?: boolean;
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

/**
 * The first and the last row of the text that is selected in a list, or twice the row that was clicked, from which a click with
 * Shift selects. What is copied would lack them and those between if they went.
 */
function useSelectedRows(list: RefObject<HTMLElement | null>, count: number): number[] {
  const [selected, setSelected] = useState<number[]>([]);
  const follow = useEffectEvent(() => {
    const root = list.current?.getRootNode();
    const [range] =
      (root instanceof ShadowRoot && getSelection()?.getComposedRanges?.({ shadowRoots: [root] })) || [];
    const rowAt = (node: Node | undefined, ofList: number) => {
      if (!node || !list.current?.contains(node)) return [];
      const row = (node instanceof Element ? node : node.parentElement)?.closest("[role=option]");
      return row ? Number(row.id.slice(row.id.lastIndexOf("-") + 1)) : ofList;
    };
    const next = [rowAt(range?.startContainer, 0), rowAt(range?.endContainer, count - 1)].flat();
    setSelected((known) => (isSameJson(known, next) ? known : next));
  });
  useEffect(() => {
    const listener = () => follow();
    document.addEventListener("selectionchange", listener);
    return () => document.removeEventListener("selectionchange", listener);
  }, []);
  return selected;
}

const span = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, offset) => first + offset);

/** A list box of which only the visible rows exist, and those with selected text. */
export function VirtualList({
  label,
  testId,
  heights,
  renderRow,
  selectedIndex,
  onSelect,
  onScroll,
  selectsAll,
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

  const lastSelected = useRef({ index: 0, count: 0 });
  useEffect(() => {
    if (selectedIndex >= 0) lastSelected.current = { index: selectedIndex, count: heights.length };
  }, [selectedIndex, heights]);

  function onKeyDown(event: KeyboardEvent) {
    if (selectsAll && list.current && keysOf(event.nativeEvent) === "mod+A") {
      event.preventDefault();
      getSelection()?.selectAllChildren(list.current);
      return;
    }
    const { index, count } = lastSelected.current;
    // Where the selected row was deleted, the keys go on from its place.
    const isDeleted = selectedIndex < 0 && heights.length === count - 1;
    const from = isDeleted ? index - (event.key === "ArrowDown" ? 1 : 0) : selectedIndex;
    const next = nextIndex(event.key, "vertical", from, heights.length);
    if (next === undefined || heights.length === 0) return;
    event.preventDefault();
    onSelect(next);
  }

  const first = indexAtOffset(tops, scrollTop - overscan);
  const last = indexAtOffset(tops, scrollTop + height + overscan);
  const [from = first, to = from] = useSelectedRows(list, heights.length);
  const rows = [...new Set([...span(first, last), ...span(from, to)])].sort((one, other) => one - other);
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
        {rows.map((index) => {
          const top = tops[index];
          if (top === undefined) return null;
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
