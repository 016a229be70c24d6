import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";

/** A list of up to this many rows is drawn whole. */
const wholeListLimit = 60;
/** Rows that are drawn of a longer list, and how many of them lie above the visible ones. */
const windowSize = 36;
const overscan = 10;

/** Draws only the part of a long list that is in view. All rows have one height. */
export class RowWindow {
  #firstVisible = 0;
  #rowHeight = 34;

  /** The active row is drawn wherever it is, since it holds the focus. */
  render(count: number, activeIndex: number, renderRow: (index: number) => unknown): unknown {
    const size = count > wholeListLimit ? windowSize : count;
    const start = Math.max(0, Math.min(this.#firstVisible - overscan, count - size));
    const indexes = Array.from({ length: size }, (_, offset) => start + offset);
    if (activeIndex >= 0 && activeIndex < start) indexes.unshift(activeIndex);
    if (activeIndex >= start + size && activeIndex < count) indexes.push(activeIndex);

    const gapBefore = (index: number, position: number) =>
      this.#renderGap(index - (indexes[position - 1] ?? -1) - 1);
    const rows = repeat(indexes, String, (index, at) => html`${gapBefore(index, at)}${renderRow(index)}`);
    return html`${rows}${gapBefore(count, indexes.length)}`;
  }

  /** Reads the scroll position and the row height, and says whether the list must be drawn again. */
  measure(list: HTMLElement): boolean {
    const rowHeight = list.querySelector<HTMLElement>("[data-index]")?.offsetHeight || this.#rowHeight;
    const firstVisible = Math.floor(list.scrollTop / rowHeight);
    const hasChanged = rowHeight !== this.#rowHeight || firstVisible !== this.#firstVisible;
    this.#rowHeight = rowHeight;
    this.#firstVisible = firstVisible;
    return hasChanged;
  }

  #renderGap(rows: number): unknown {
    return rows > 0 ? html`<div .style="flex: none; height: ${rows * this.#rowHeight}px"></div>` : nothing;
  }
}
