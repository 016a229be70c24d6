import { type Cell, type GridReference, lastRow } from "../../layout/index.ts";
import { rowHeight } from "../edits/placements.ts";

/** The rows and columns of a CSS grid in pixels, as they were when measured. Further rows have the default height. */
export class GridTracks {
  readonly rowHeights: number[];
  /** -1 in a right-to-left layout, where column 1 is at the right. */
  readonly direction: 1 | -1;

  readonly #grid: HTMLElement;
  readonly #gap: number;
  readonly #columns: number;
  /** A column with its gap. */
  readonly #columnStep: number;
  readonly #rowTops = [0];

  constructor(grid: HTMLElement, columns: number, gap: number) {
    const style = getComputedStyle(grid);
    this.rowHeights = (style.gridTemplateRows.match(/[\d.]+(?=px)/g) ?? []).map(Number);
    this.direction = style.direction === "rtl" ? -1 : 1;
    this.#grid = grid;
    this.#gap = gap;
    this.#columns = columns;
    this.#columnStep = (grid.clientWidth + gap) / columns;
  }

  /** Each cell reaches to the middle of its gaps, and the outer ones to the edge. */
  getCellAt(clientX: number, clientY: number): Cell {
    const box = this.#grid.getBoundingClientRect();
    const x = (this.direction === 1 ? clientX - box.left : box.right - clientX) + this.#gap / 2;
    const column = Math.floor(x / this.#columnStep) + 1;
    return {
      gridRowStart: this.countRowsIn(clientY - box.top - this.#gap / 2) + 1,
      gridColumnStart: Math.max(1, Math.min(column, this.#columns)),
    };
  }

  /** The number of whole rows that fit into a height. */
  countRowsIn(height: number): number {
    let count = 0;
    while (this.#top(count + 2) - this.#gap <= height) count++;
    return count;
  }

  /** `start` is the distance from the edge at column 1. */
  getBox(area: GridReference) {
    const top = this.#top(area.gridRowStart);
    return {
      top,
      start: (area.gridColumnStart - 1) * this.#columnStep,
      width: area.gridColumnEnd * this.#columnStep - this.#gap,
      height: this.#top(lastRow(area) + 1) - this.#gap - top,
    };
  }

  #top(row: number): number {
    const tops = this.#rowTops;
    while (tops.length < row) {
      tops.push((tops.at(-1) ?? 0) + (this.rowHeights[tops.length - 1] ?? rowHeight) + this.#gap);
    }
    return tops[row - 1] ?? 0;
  }
}
