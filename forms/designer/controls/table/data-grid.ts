/*
 * Renders a table of the design in the look of the runtime grid, with headers that stand for its
 * columns. Pointer and key events on the header row go to a gestures object, whose temporary
 * widths and move state are read back at the next render. Edits of the table or its children lead
 * to a new layout of the columns, and edits of children that arrive together share one layout.
 * Dropped controls become columns through the same helpers that the dialog for choosing columns
 * uses.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { sanitizeStyleText } from "#base/sanitize";
import { DataGrid } from "#forms/controls";
import { ControlConfigBuilder, type DesignControl, ExportJsonToRuntime } from "#forms/definition";
import type { Edit } from "../base/design-time-element.ts";
import { DropContainer } from "../base/drop-container.ts";
import {
  addColumns,
  canBeColumn,
  getTableParts,
  isShown,
  layOutColumns,
  toColumnWidth,
} from "../edits/columns.ts";
import { ColumnGestures } from "./column-gestures.ts";
import base from "./data-grid.css?inline";

/** Adding rows and searching exclude each other. */
const opposites: Record<string, string | undefined> = {
  "runtime.table.allowAdd": "runtime.table.allowSearch",
  "runtime.table.allowSearch": "runtime.table.allowAdd",
};

/** A table. Its children are its columns, which have no elements of their own: their headers stand for them. */
export class DesignTimeDataGrid extends DropContainer<number> {
  static override styles = [...DataGrid.styles, ...DropContainer.styles, { base }];

  /**
   * Shares its state with this element: it asks for an update after each step, and `render` reads
   * its fields.
   */
  readonly #gestures = new ColumnGestures(this);
  /** The columns that have come or gone in one go. */
  #batch: { added: DesignControl[]; removed: DesignControl[]; done: Promise<void> } | undefined;

  get deleteColumnItemId(): string {
    return ControlConfigBuilder.getDeleteColumnId(this.config.id);
  }

  /**
   * Read from the rendered result, so it holds the shown columns in display order, with the delete
   * column last if there is one.
   */
  get columnHeaders(): HTMLElement[] {
    return [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzrd-table-column")];
  }

  /** Gives a column's header the focus, and selects it by a click. */
  focusOnHeader(columnId: string): void {
    const header = this.columnHeaders.find(({ dataset }) => dataset.elementId === columnId);
    header?.focus();
    header?.click();
  }

  override isControlSupported(controls: readonly DesignControl[]): boolean {
    // One control that cannot be a column is enough to refuse the whole group.
    return (
      super.isControlSupported(controls) &&
      controls.every((control) => canBeColumn(this.context, this.config, control))
    );
  }

  /** New columns always come last. */
  getDropPosition(): number {
    return this.columnHeaders.length;
  }

  clearAnimation(): void {}

  addControls(controls: readonly DesignControl[], _position: number, transactionId: string): Promise<void> {
    // Tests each control alone, so that one unsuitable control does not keep the others out.
    const supported = controls.filter((control) => this.isControlSupported([control]));
    return addColumns(this.context, this.config, supported, transactionId);
  }

  override getTooltipText(element: Element): string {
    // The tooltip belongs to the label inside a header, and the header around it carries the
    // column's id.
    return this.helper.getConfig(element.parentElement?.dataset.elementId ?? "")?.runtime.tooltip ?? "";
  }

  protected override addEventListeners(signal: AbortSignal): void {
    this.followProperties(signal);
  }

  protected override async edited({ path, transactionId }: Edit): Promise<void> {
    const opposite = opposites[path];
    if (!opposite) return;
    // Switching on adding rows switches off searching, and the reverse, in the same transaction.
    // The opposite becomes false, so its own edit fails this test and the two do not switch each
    // other back and forth.
    if (this.helper.getValue(path, this.id) === true)
      await this.helper.change(opposite, false, this.id, transactionId);
    // Runs for both options and also when one is switched off, since whether rows can be added
    // decides whether the delete column takes up room.
    await layOutColumns(this.context, this.config, transactionId);
  }

  protected override async childEdited(edit: Edit, child: DesignControl): Promise<void> {
    const { path, transactionId } = edit;
    // Only a change of parent or of visibility can make a column come or go. Other edits are left
    // to the base class.
    if (path !== "runtime.parentId" && path !== "runtime.isHidden") return super.childEdited(edit, child);
    if (ControlConfigBuilder.isDeleteColumn(child)) {
      // The delete column shows while rows can be added, so deleting it switches that off.
      if (child.runtime.parentId) return;
      // Deleting has taken the column's parent away. It is given back first, so that the column is
      // there again when adding rows is next allowed.
      await this.helper.setParentId(child.id, this.id, transactionId);
      return this.helper.change("runtime.table.allowAdd", false, this.id, transactionId);
    }
    // A nested table shows below the headers and takes no width among them.
    if (child.runtime.type === "table") return;
    // The first edit opens a batch, and further edits before its layout starts join it. The whole
    // batch uses the transaction of that first edit.
    this.#batch ??= { added: [], removed: [], done: this.#layOutBatch(transactionId) };
    const isThere = child.runtime.parentId === this.id && isShown(child);
    // Rebuilds the earlier state from the old value, while the current state comes from the
    // configuration. Showing a hidden column of this table has the old value true, so it was not
    // there and now is, and it counts as added. If both states agree, the edit only waits for the
    // batch.
    const wasThere =
      path === "runtime.isHidden" ? edit.oldValue !== true : edit.oldValue === this.id && isShown(child);
    if (isThere !== wasThere) this.#batch[isThere ? "added" : "removed"].push(child);
    await this.#batch.done;
  }

  protected override render(): unknown {
    const { table } = this.config.runtime;
    const { columns, deleteColumn, nestedTable } = getTableParts(this.helper, this.config);
    // The delete column comes after the others, whatever its place among the children.
    const shown = [...columns, ...(deleteColumn ? [deleteColumn] : [])].filter(isShown);
    const gestures = this.#gestures;
    const moved = shown.find(({ id }) => id === gestures.move?.id);
    // With rows of variable height, the title bar shows the pager instead, so it never appears
    // twice.
    const hasPagerBelow = table?.showPagination && !table.variableHeightTable;
    // A message set on the table comes before the general text of the locale.
    const message =
      table?.noRecordsFoundMessage ||
      this.context.strings.getLocalisationsForControl("general").noRecordsMessage;
    return html`<div class="kzr-control-table"><div class="kzr-control-table-frame kzrd-drop-zone" .style=${this.frameStyle}>
      ${this.renderTitleBar()}
      <div class="kzr-table-header" role="table" aria-label=${this.config.runtime.title?.text}>
        ${table?.showCheckColumn ? html`<div class="kzr-table-check kzrd-table-check"></div>` : nothing}
        <div
          class="kzr-table-columns"
          role="row"
          @pointermove=${gestures.showColumnResizer}
          @pointerdown=${gestures.selectColumnHeader}
          @keydown=${gestures.selectKeyDownColumnHeader}
        >
          ${repeat(
            shown,
            ({ id }) => id,
            (column, index) => this.renderTableColumn(column, index === 0),
          )}
          ${moved ? html`<div class="kzrd-ghost-column kzr-table-header-label" .style="left: ${gestures.move?.left}px;">${moved.runtime.label?.text}</div>` : nothing}
        </div>
      </div>
      <div class="kzrd-table-row-container" tabindex="-1">
        ${nestedTable ? this.renderControl(nestedTable) : html`<div class="kzr-table-no-records">${message}</div>`}
      </div>
      ${hasPagerBelow ? this.#renderPagination() : nothing}
    </div></div>`;
  }

  /**
   * The title is left out only when `show` is exactly false, so a title without that setting is
   * shown. A button whose option is off renders nothing.
   */
  protected renderTitleBar(): unknown {
    const { title, table, readOnly } = this.config.runtime;
    const button = (isOn: boolean | undefined, name: string, image: string) =>
      isOn
        ? html`<div class="kzr-control-table-button ${name}" aria-disabled=${readOnly}><div class="kzr-control-table-button-image ${image}"></div></div>`
        : nothing;
    return html`<div class="kzr-control-table-header">
      <label class="kzr-control-table-header-label">${title?.show === false ? "" : title?.text}</label>
      <div class="kzr-control-table-header-action-container">
        ${button(table?.allowAdd, "kzr-add-button", "kzr-add-button-image")}
        ${button(table?.allowSearch, "kzr-search-button", "kzr-add-button-image")}
        ${button(table?.allowFacetedFiltering, "kzr-filter-button", "kzr-filter-button-image")}
        ${table?.allowShowHideColumns ? html`<div class="kzr-columns-visibility-menu-button"></div>` : nothing}
      </div>
      ${table?.showPagination && table.variableHeightTable ? this.#renderPagination() : nothing}
    </div>`;
  }

  /** The class stays unbound, since the selection adds to it. */
  protected renderTableColumn(column: DesignControl, isFirstVisible: boolean): unknown {
    const { id, runtime } = column;
    const { widths, move, editingId } = this.#gestures;
    // During a resize the temporary widths win. A column that is not among them, such as the
    // delete column, keeps its stored width.
    const { width } = widths?.find((resized) => resized.id === id) ?? toColumnWidth(column);
    const labelStyle = sanitizeStyleText(ExportJsonToRuntime.processLabelStyle(column, "", runtime.label));
    const isMasked = runtime.propertyPath !== "" && this.context.formSchemaManager.isMaskedProperty(column);
    // Only the first header can be reached by Tab, and the arrow keys lead from there to the
    // others. The id on the header is how the gestures and the tooltip find the column.
    return html`<div
      class="kzrd-table-column kzr-table-column kzrd-cannot-initiate-move"
      role="columnheader"
      tabindex=${isFirstVisible ? 0 : -1}
      .style="width: ${width}%;"
      data-element-id=${id}
      data-panel-index=${runtime.panelIndex ?? nothing}
      data-is-selectable="true"
      data-is-resizable="false"
    ><kzrd-data-grid-column
      class=${classNames(
        "kzr-table-header-label kzrd-has-tooltip kzrd-cannot-initiate-move",
        runtime.required && "kzr-required",
        isMasked && "kzrd-masked",
        editingId === id && "kzrd-column-editing",
        move?.targetId === id && move.id !== id && "kzrd-column-move-hover",
      )}
      .style=${labelStyle}
    >${runtime.label?.text}</kzrd-data-grid-column></div>`;
  }

  /**
   * Shows fixed figures, page 1 of 1 with 0 results, since a design has no records to count.
   */
  #renderPagination(): unknown {
    const { numberOfResults, of } = this.context.strings.getLocalisationsForControl("pagination");
    const { variableHeightPageIndicatorPlaceHolder: page } =
      this.context.strings.getLocalisationsForControl("table");
    return html`<div class="kzrd-pagination"><span>${page} 1 ${of} 1</span><span>0 ${numberOfResults}</span></div>`;
  }

  async #layOutBatch(transactionId: string): Promise<void> {
    // Waits a microtask, so that the caller can first store the batch that holds this promise, and
    // edits of the same moment can still join it.
    await Promise.resolve();
    const batch = this.#batch;
    // Cleared before the layout begins, so that an edit arriving during the layout opens a new
    // batch and is not lost in this one.
    this.#batch = undefined;
    await layOutColumns(this.context, this.config, transactionId, batch);
  }
}
