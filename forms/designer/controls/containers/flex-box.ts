import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { declaration, getDimensions } from "#forms/controls";
import { type DesignControl, ExportJsonToRuntime } from "#forms/definition";
import { DropContainer } from "../base/drop-container.ts";
import { recordOrder } from "../edits/panes.ts";
import base from "./flex-box.css?inline";

/** Children in a row or a column. A drop position is the index of the child before which the controls land. */
export class FlexBox extends DropContainer<number> {
  static override styles = [...DropContainer.styles, { base }];

  #dropIndex: number | undefined;

  getDropPosition(event: MouseEvent | KeyboardEvent): number {
    const children = [...this.shadowRoot.querySelectorAll(".kzrd-form-control")];
    const isRtl = this.matches(":dir(rtl)");
    const isBehindPointer = (child: Element) => {
      if (!("clientX" in event) || this.#isActionBar) return true;
      const { x, y, width, height } = child.getBoundingClientRect();
      return this.#isColumn ? y + height / 2 < event.clientY : x + width / 2 < event.clientX !== isRtl;
    };
    return this.#showDropIndicator(children.filter(isBehindPointer).length);
  }

  clearAnimation(): void {
    this.#showDropIndicator(undefined);
  }

  /** An action bar keeps its children in the order in which they were dropped. */
  async addControls(controls: readonly DesignControl[], index: number, transactionId: string): Promise<void> {
    const children = this.getChildControls();
    const position = this.#isActionBar ? children.length : index;
    const stays = (child: DesignControl) => !controls.some(({ id }) => id === child.id);
    const order = [
      ...children.slice(0, position).filter(stays),
      ...controls,
      ...children.slice(position).filter(stays),
    ];
    this.clearAnimation();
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
      const splitter = index > 0 && showSplitters ? html`<div class="kzrd-flex-splitter"></div>` : nothing;
      return html`${splitter}${renderIndicator(index)}${this.renderControl(child, { style })}`;
    };
    const kind = this.#isActionBar
      ? "kzrd-action-bar-container"
      : this.#isColumn
        ? "kzrd-flex-column"
        : "kzrd-flex-row";
    return html`<div
      class=${classNames("kzrd-drop-zone", kind)}
      style=${this.frameStyle + declaration("align-items", alignItems) + declaration("justify-content", justifyContent)}
    >${repeat(children, ({ id }) => id, renderChild)}${renderIndicator(children.length)}</div>`;
  }

  get #isColumn(): boolean {
    return this.config.runtime.type === "v-flex";
  }

  get #isActionBar(): boolean {
    return this.config.runtime.type === "action-bar";
  }

  #showDropIndicator<Index extends number | undefined>(index: Index): Index {
    if (index === this.#dropIndex) return index;
    this.#dropIndex = index;
    this.update();
    return index;
  }
}
