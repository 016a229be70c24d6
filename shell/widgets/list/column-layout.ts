import { formatDateTimes } from "#base/date";
import { memoize } from "#base/intl";
import type { HeadCell } from "./head-cell.ts";

type Shape = Pick<HeadCell, "numeric" | "date" | "boolean" | "maxWidth" | "secondary" | "isName">;

export interface Column<Cell> {
  cell: Cell;
  /** Pixels. */
  width: number;
}

/** Dates are longer in some languages, such as Korean and Portuguese. An East Asian letter is as wide as two digits. */
const dateWidth = memoize(() => {
  const text = formatDateTimes(new Date(2026, 9, 28, 22, 58), false);
  return Math.max(184, 16 + 6.4 * text.replace(/[\u3000-\ud7ff]/g, "00").length);
});

const fixedWidth = ({ numeric, date, boolean, maxWidth = Infinity }: Shape): number => {
  const usual = date ? dateWidth() : numeric ? 112 : boolean ? 104 : 0;
  return Math.min(usual, maxWidth);
};

const minNameWidth = 200;
const minTextWidth = 112;

/** The first column holds the name, and is never hidden. */
const minWidth = (cell: Shape, position: number): number =>
  Math.min(position === 0 ? minNameWidth : fixedWidth(cell) || minTextWidth, cell.maxWidth ?? Infinity);

const needed = (cells: readonly Shape[]): number =>
  cells.reduce((sum, cell, position) => sum + minWidth(cell, position), 0);

function fitting<Cell extends Shape>(cells: readonly Cell[], width: number): readonly Cell[] {
  let left = cells;
  while (left.length > 1 && needed(left) > width) {
    // Without a secondary one this is -1: the last column.
    const least = left.findLastIndex((cell, position) => position > 0 && cell.secondary);
    left = left.toSpliced(least, 1);
  }
  return left;
}

/**
 * Distributes the list's width. In a narrow list, secondary columns are hidden first, then the last ones. Where all are to
 * stay, they take more than the width.
 */
export function layoutColumns<Cell extends Shape>(
  cells: readonly Cell[],
  listWidth: number,
  keepsAll = false,
): Column<Cell>[] {
  const width = keepsAll ? Math.max(listWidth, needed(cells)) : listWidth;
  const shown = fitting(cells, width);
  const widths = shown.map((cell, position) => (position === 0 ? 0 : fixedWidth(cell)));
  let room = width - widths.reduce((sum, one) => sum + one, 0);
  // Names get twice the width of other texts.
  const shareOf = (position: number) => (position === 0 || shown[position]?.isName ? 2 : 1);
  let shares = widths.reduce((sum, one, position) => sum + (one > 0 ? 0 : shareOf(position)), 0);
  // Columns with a bound take no more than that, and leave the rest to the others.
  const order = shown.map((_, position) => position).filter((position) => widths[position] === 0);
  order.sort((a, b) => (shown[a]?.maxWidth ?? Infinity) - (shown[b]?.maxWidth ?? Infinity));
  for (const position of order) {
    const share = shareOf(position);
    const own = Math.min((room * share) / shares, shown[position]?.maxWidth ?? Infinity);
    widths[position] = own;
    room -= own;
    shares -= share;
  }
  return shown.map((cell, position) => ({ cell, width: widths[position] ?? 0 }));
}
