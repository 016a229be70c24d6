import { type Cell, type GridReference, lastRow, type Placement } from "../../layout/index.ts";
import { rowHeight } from "../edits/placements.ts";

interface Measures {
  /** Further rows have the default height. */
  rowHeights: number[];
  gap: number;
  /** A column with its gap. */
  columnStep: number;
  /** -1 in a right-to-left layout, where column 1 is at the right. */
  direction: 1 | -1;
}

/** The rows and columns of a CSS grid in pixels, as they were when measured. */
export class GridTracks {
  readonly #rowTops = [0];

  constructor(readonly measures: Measures) {}

  static measure(grid: HTMLElement, columns: number, gap: number): GridTracks {
    const style = getComputedStyle(grid);
    return new GridTracks({
      rowHeights: (style.gridTemplateRows.match(/[\d.]+(?=px)/g) ?? []).map(Number),
      gap,
      columnStep: (grid.clientWidth + gap) / columns,
      direction: style.direction === "rtl" ? -1 : 1,
    });
  }

  getRowHeight(row: number): number {
    return this.measures.rowHeights[row - 1] ?? rowHeight;
  }

  /** Each cell reaches to the middle of its gaps. The column may lie outside the grid, whose box is `box`. */
  getCellAt(box: DOMRect, clientX: number, clientY: number): Cell {
    const { gap, columnStep, direction } = this.measures;
    const x = direction === 1 ? clientX - box.left : box.right - clientX;
    return {
      gridRowStart: this.countRowsIn(clientY - box.top - gap / 2) + 1,
      gridColumnStart: Math.floor((x + gap / 2) / columnStep) + 1,
    };
  }

  /** The number of whole rows that fit into a height. */
  countRowsIn(height: number): number {
    let count = 0;
    while (this.#top(count + 2) - this.measures.gap <= height) count++;
    return count;
  }

  /** The tracks for another layout: a one-row control, such as a section, takes its row's height along. */
  follow(before: readonly Placement[], after: ReadonlyMap<string, Placement>): GridTracks {
    const changedRows = new Set<number>();
    const needed = new Map<number, number>();
    for (const { id, gridRowStart: from, gridRowEnd } of before) {
      const to = after.get(id)?.gridRowStart ?? from;
      if (gridRowEnd > 1) continue;
      needed.set(to, Math.max(needed.get(to) ?? 0, this.getRowHeight(from)));
      if (to !== from) changedRows.add(from).add(to);
    }
    const rowHeights = [...this.measures.rowHeights];
    for (const row of changedRows) rowHeights[row - 1] = needed.get(row) ?? rowHeight;
    return new GridTracks({ ...this.measures, rowHeights });
  }

  /** The style that makes an element in the area `from` cover the area `to` of the tracks `next`. */
  getGlideStyle(from: GridReference, to: GridReference, next: GridTracks): string {
    const { gap, columnStep, direction } = this.measures;
    const x = (to.gridColumnStart - from.gridColumnStart) * columnStep * direction;
    const y = next.#top(to.gridRowStart) - this.#top(from.gridRowStart);
    const height = next.#getHeight(to);
    return [
      x === 0 && y === 0 ? "" : `translate: ${x}px ${y}px;`,
      to.gridColumnEnd === from.gridColumnEnd ? "" : `width: ${to.gridColumnEnd * columnStep - gap}px;`,
      height === this.#getHeight(from) ? "" : `height: ${height}px;`,
    ].join("");
  }

  #getHeight(area: GridReference): number {
    return this.#top(lastRow(area) + 1) - this.measures.gap - this.#top(area.gridRowStart);
  }

  #top(row: number): number {
    const tops = this.#rowTops;
    while (tops.length < row)
      tops.push((tops.at(-1) ?? 0) + this.getRowHeight(tops.length) + this.measures.gap);
    return tops[row - 1] ?? 0;
  }
}
