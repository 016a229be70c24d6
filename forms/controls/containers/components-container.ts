/*
 * Lays out controls by giving each one a row with a single column, built with the two exported
 * template functions. A narrow form only adds a class, and the arrangement is left to the styles.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { ContainerElement } from "../core/index.ts";
import base from "./components-container.css?inline";

export const GridRow = (columns: unknown) =>
  html`<div class="kzr-table-row"><div class="kzr-table-columns">${columns}</div></div>`;

export const GridColumn = (control: unknown) => html`<div class="kzr-table-column">${control}</div>`;

/** Controls side by side that wrap into further rows. */
export class ComponentsContainer extends ContainerElement {
  static override styles = [{ base }];

  protected override render(): unknown {
    // The definition is ignored here, because `renderContent` goes by the index.
    const cells = this.config.controls.map((_, index) =>
      GridRow(GridColumn(this.renderContent(index, "", { class: "kzr-table-control" }))),
    );
    return html`<div class=${classNames("kzr-components-container", this.isNarrow && "kzr-mobile")}><div class="kzr-table">${cells}</div></div>`;
  }
}
