import { type RefObject, useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";

/** In pixels. */
export const rowHeight = 32;

/** Rows are added and dropped in blocks of this size, one block beyond each end of the view. */
const blockSize = 8;

/**
 * The rows to draw, in order: those in and near the view, and wherever Tab may land, which is at both ends of the
 * table and beside each of the `pinned` rows. Paper shows all of them.
 */
export function useDrawnRows(
  area: RefObject<HTMLElement | null>,
  count: number,
  pinned: readonly (number | undefined)[],
): number[] {
  const [firstBlock, setFirstBlock] = useState(0);
  const [blocks, setBlocks] = useState(() => blocksIn(innerHeight));
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    const measure = () => {
      setFirstBlock(Math.floor(element.scrollTop / rowHeight / blockSize));
      setBlocks(blocksIn(element.clientHeight));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    element.addEventListener("scroll", measure);
    return () => {
      observer.disconnect();
      element.removeEventListener("scroll", measure);
    };
  }, [area]);
  const [isPrinted, setPrinted] = useState(false);
  useLayoutEffect(() => {
    const print = ({ type }: Event) => flushSync(() => setPrinted(type === "beforeprint"));
    addEventListener("beforeprint", print);
    addEventListener("afterprint", print);
    return () => {
      removeEventListener("beforeprint", print);
      removeEventListener("afterprint", print);
    };
  }, []);
  if (isPrinted) return Array.from({ length: count }, (_, row) => row);
  const rows = new Set([
    0,
    count - 1,
    ...pinned.flatMap((row) => (row === undefined ? [] : [row - 1, row, row + 1])),
  ]);
  for (let row = (firstBlock - 1) * blockSize; row < (firstBlock + blocks + 1) * blockSize; row++)
    rows.add(row);
  return [...rows].filter((row) => row >= 0 && row < count).sort((a, b) => a - b);
}

const blocksIn = (height: number): number => Math.ceil(height / rowHeight / blockSize);
