/*
 * Lays out its children in a row, a column or an action bar, chosen by the control's runtime type.
 * During a drag, `getDropPosition` turns the pointer into a child index, the indicator is drawn
 * there, and `addControls` takes the same index to record the new order. Splitters resize two
 * neighbours directly on their elements and write to the design only once the pointer is released.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { declaration, getDimensions } from "#forms/controls";
import { type DesignControl, ExportJsonToRuntime } from "#forms/definition";
import { DropContainer } from "../base/drop-container.ts";
import { recordOrder } from "../edits/panes.ts";
import base from "./flex-box.css?inline";

/** The least size in pixels of a child beside a splitter. */
const minimumSize = 32;

/** Children in a row or a column. A drop position is the index of the child before which the controls land. */
export class FlexBox extends DropContainer<number> {
  static override styles = [...DropContainer.styles, { base }];

  /**
   * Undefined means that no indicator shows. A value equal to the number of children puts it after
   * the last one.
   */
  #dropIndex: number | undefined;

  getDropPosition(event: MouseEvent | KeyboardEvent): number {
    // The index is the number of children whose centre the pointer has passed. In a left-to-right
    // row with centres at 50, 150 and 250, a pointer at 160 has passed two, so the controls land
    // before the third child.
    const children = [...this.shadowRoot.querySelectorAll(".kzrd-form-control")];
    const isRtl = this.matches(":dir(rtl)");
    const isBehindPointer = (child: Element) => {
      // A key event has no pointer position, and an action bar only appends, so every child counts
      // as passed and the index is the end.
      if (!("clientX" in event) || this.#isActionBar) return true;
      const { x, y, width, height } = child.getBoundingClientRect();
      // The comparison is made first and then flipped for right-to-left rows, where a child is
      // passed once the pointer is to the left of its centre.
      return this.#isColumn ? y + height / 2 < event.clientY : x + width / 2 < event.clientX !== isRtl;
    };
    return this.#showDropIndicator(children.filter(isBehindPointer).length);
  }

  clearAnimation(): void {
    this.#showDropIndicator(undefined);
  }

  /** An action bar keeps its children in the order in which they were dropped. */
  async addControls(controls: readonly DesignControl[], index: number, transactionId: string): Promise<void> {
    // The index still counts children that are themselves being moved, so the list is split before
    // they are filtered out. Moving a to index 2 in a, b, c, d gives b, a, c, d; filtering first
    // would put it after c.
    const children = this.getChildControls();
    const position = this.#isActionBar ? children.length : index;
    const stays = (child: DesignControl) => !controls.some(({ id }) => id === child.id);
    const order = [
      ...children.slice(0, position).filter(stays),
      ...controls,
      ...children.slice(position).filter(stays),
    ];
    this.clearAnimation();
    // Both write in the same transaction. For a control that is already in this box `adopt` does
    // nothing, so a move within it records only the order.
    await Promise.all([
      recordOrder(this.helper, order, 0, transactionId),
      this.adopt(controls, transactionId),
    ]);
  }

  protected override render(): unknown {
    const children = this.getChildControls();
    const { alignItems, justifyContent, showSplitters } = this.config.runtime.flexLayout ?? {};
    const renderIndicator = (index: number) =>
      index === this.#dropIndex ? html`<div class="kzrd-drop-indicator"></div>` : nothing;
    const renderChild = (child: DesignControl, index: number) => {
      const style = this.#isActionBar ? "" : getDimensions(ExportJsonToRuntime.getFlexSize(child));
      // The splitter drawn with child `index` is the border between it and the child before, so
      // the first child has none.
      const splitter = index > 0 && showSplitters ? this.#renderSplitter(index) : nothing;
      return html`${splitter}${renderIndicator(index)}${this.renderControl(child, { style })}`;
    };
    const kind = this.#isActionBar
      ? "kzrd-action-bar-container"
      : this.#isColumn
        ? "kzrd-flex-column"
        : "kzrd-flex-row";
    // The indicator after the list serves a drop behind the last child, and is the only one
    // possible in an empty box.
    return html`<div
      class=${classNames("kzrd-drop-zone", kind)}
      .style=${this.frameStyle + declaration("align-items", alignItems) + declaration("justify-content", justifyContent)}
    >${repeat(children, ({ id }) => id, renderChild)}${renderIndicator(children.length)}</div>`;
  }

  #renderSplitter(index: number): unknown {
    return html`<div
      class="kzrd-flex-splitter kzrd-cannot-initiate-move"
      @pointerdown=${(event: PointerEvent) => this.#moveSplitter(event, index)}
    ></div>`;
  }

  /** Moves the border before the child `index`. Widths are stored as shares of the row, heights in pixels. */
  #moveSplitter(down: PointerEvent, index: number): void {
    const [side, direction] = this.#isColumn
      ? (["height", "clientY"] as const)
      : (["width", "clientX"] as const);
    const pair = this.getChildControls().slice(index - 1, index + 1);
    // Only the primary button starts a drag. In a column both neighbours must allow a new height,
    // since each one's height changes.
    if (
      down.button !== 0 ||
      (this.#isColumn && !pair.every(({ designer }) => designer.allowHeightToBeResized))
    )
      return;
    const splitter = down.currentTarget as HTMLElement;
    // Elements and child records are matched by position, which holds because each child renders
    // exactly one such element, in the same order.
    const elements = [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzrd-form-control")];
    const shown = elements.slice(index - 1, index + 1);
    const [before = 0, after = 0] = shown.map((element) => element.getBoundingClientRect()[side]);
    // In a right-to-left row the child before lies on the right, so a pointer moving left makes it
    // wider.
    const sign = !this.#isColumn && this.matches(":dir(rtl)") ? -1 : 1;
    const drag = new AbortController();
    let sizes = [before, after];
    splitter.setPointerCapture(down.pointerId);
    const move = (event: PointerEvent) => {
      const distance = sign * (event[direction] - down[direction]);
      // What one child gains the other loses, so their sum stays the same and neither goes below
      // the minimum. With sizes 100 and 60, a distance of 50 is cut to 28, giving 128 and 32.
      const shift = Math.max(minimumSize - before, Math.min(distance, after - minimumSize));
      sizes = [before + shift, after - shift];
      for (const [at, element] of shown.entries()) element.style[side] = `${sizes[at]}px`;
    };
    // Losing the capture ends the drag, whether the pointer was released or cancelled. A drag that
    // ends at the starting size opens no transaction.
    const store = () => {
      drag.abort();
      if (sizes[0] === before) return;
      // The share is taken from the children's summed sizes, which leaves out the splitters. A
      // child of 150 pixels among children of 600 in total is stored as 25 percent.
      const total = elements.reduce((sum, element) => sum + element.getBoundingClientRect()[side], 0);
      const transactionId = this.helper.beginTransaction();
      for (const [at, { id }] of pair.entries()) {
        const size = sizes[at] ?? 0;
        const value = this.#isColumn
          ? { unit: "px", value: String(Math.round(size)) }
          : { unit: "%", value: String(Math.round((100 * size) / total)) };
        void this.helper.change(`runtime.${side}`, value, id, transactionId);
      }
    };
    splitter.addEventListener("pointermove", move, { signal: drag.signal });
    splitter.addEventListener("lostpointercapture", store, { signal: drag.signal });
  }

  get #isColumn(): boolean {
    return this.config.runtime.type === "v-flex";
  }

  get #isActionBar(): boolean {
    return this.config.runtime.type === "action-bar";
  }

  #showDropIndicator<Index extends number | undefined>(index: Index): Index {
    // A drag asks for the position at each step, so an unchanged index must not cause another
    // render. The index is handed back for `getDropPosition` to return.
    if (index === this.#dropIndex) return index;
    this.#dropIndex = index;
    this.update();
    return index;
  }
}
