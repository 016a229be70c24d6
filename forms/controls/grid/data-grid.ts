import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import {
  type CommandData,
  type ControlDefinition,
  isWithin,
  lastSegment,
  type RuntimeCommand,
} from "#forms/protocol";
import { ControlElement, ERRORS_CHANGED_EVENT, getHostControl } from "../core/index.ts";
import { processCellCommand } from "./cell-commands.ts";
import { CellErrors } from "./cell-errors.ts";
import cellLabels from "./cell-label.css?inline";
import { ColumnLayout } from "./column-layout.ts";
import { type Column, type GridConfig, gridDefaults, idOf, readColumns } from "./columns.ts";
import { ColumnsPanel } from "./columns-panel.ts";
import classic from "./data-grid.classic.css?inline";
import base from "./data-grid.css?inline";
import yelq from "./data-grid.yelq.css?inline";
import { renderFacetedFilter, renderPagination, renderTitleBar } from "./frame-view.ts";
import type { Grid } from "./grid.ts";
import type { PagedControl } from "./pagination/index.ts";
import { RowFilter } from "./row-filter.ts";
import { RowMove } from "./row-move.ts";
import { RowSelection, toggleCheck } from "./row-selection.ts";
import { RowStore } from "./row-store.ts";
import { renderTable } from "./table-view.ts";

/** Shows a list of rows as a table. Cells are labels, except in the selected row, where they are controls. */
export class DataGrid extends ControlElement<GridConfig> implements Grid, PagedControl {
  static override styles = [{ base, yelq, classic }, { base: cellLabels }];
  static override defaults = gridDefaults;

  readonly rows = new RowStore(this);
  readonly selection = new RowSelection(this, this.rows);
  readonly filter = new RowFilter(this, this.rows, this.selection);
  readonly layout = new ColumnLayout(this);
  readonly columnsPanel = new ColumnsPanel(this, this.layout);
  readonly move = new RowMove(this, this.rows);
  readonly errors = new CellErrors(this, this.rows, this.selection);

  selectedRows: string[] = [];
  readonly expandedRows = new Set<string>();

  constructor() {
    super();
    // A control announces an error before it shows it.
    this.shadowRoot.addEventListener(ERRORS_CHANGED_EVENT, () =>
      queueMicrotask(() => this.selection.updateRowActions()),
    );
  }

  get rowContainer(): HTMLElement | undefined {
    return this.find(".kzr-table-rows");
  }

  get rowElements(): HTMLElement[] {
    return [...this.shadowRoot.querySelectorAll<HTMLElement>(".kzr-table-rows > .kzr-table-row")];
  }

  get configRowCheckButton(): ControlDefinition {
    return { type: "check-box", id: this.config.id };
  }

  get controlHeaderCheckColumn(): ControlDefinition {
    return { type: "check-box", id: `${this.id}_selectAll` };
  }

  getRowElement(key: string): HTMLElement | undefined {
    return this.find(`.kzr-table-row${this.#rowSelector(key)}`);
  }

  getCellControl(key: string, column: Column): ControlElement | undefined {
    const index = this.config.columns.findIndex((other) => idOf(other) === idOf(column));
    return this.find<ControlElement>(`[data-col-index="${index}"]${this.#rowSelector(key)}`);
  }

  override mergeConfigs(definition: ControlDefinition | GridConfig): GridConfig {
    const config = super.mergeConfigs(definition);
    config.columns = readColumns(config.columns);
    this.layout.reset(config.columns);
    return config;
  }

  override async getInitialData(isRebind = true): Promise<void> {
    const isReload = this.rows.isLoaded;
    if (!(await this.rows.load())) return;
    const shownControls = isReload
      ? [...this.shadowRoot.querySelectorAll<ControlElement>(".kzr-table-control")]
      : [];
    this.layout.observe(this.signal);
    for (const type of ["beforeprint", "afterprint"])
      window.addEventListener(type, this.#printingChanged, { signal: this.signal });
    this.#rowsChanged();
    // The item manager's command reaches no control inside a row.
    const propertyPath = isRebind ? undefined : "*";
    for (const control of shownControls) {
      if (control.isConnected) await control.processMessage({ type: "rebind", propertyPath });
    }
  }

  override async processMultiplePropertyPaths({ data }: RuntimeCommand): Promise<void> {
    if (data && (await processCellCommand(this, data))) this.update();
  }

  /**
   * Paper shows the rows of all pages. Labels wrap there, while controls cut their values off. One that has the focus
   * may hold a value still typed.
   */
  readonly #printingChanged = ({ type }: Event): void => {
    this.filter.isPrinting = type === "beforeprint";
    if (this.filter.isPrinting && !this.matches(":focus-within")) void this.selection.deselectRows();
    this.update();
  };

  /** The rows of a relation are items of their own. */
  override async otherItemChanged(itemId: string): Promise<void> {
    if (!this.rows.isRelationship || !this.rows.find(itemId) || this.selection.keys.has(itemId)) return;
    await this.rows.refresh(itemId);
    this.update();
  }

  override async processMessage(command: CommandData): Promise<void> {
    const hadError = this.errorMessage !== "";
    await super.processMessage(command);
    // A rebind hides the error, and the rows come without it.
    if (hadError && command.type === "rebind" && !this.errorMessage) await this.#reloadError();
  }

  /** Facets select by display text, which is another one now. */
  override changeLocale(): void {
    this.filter.reset();
    super.changeLocale();
  }

  // Rules change the grid's cells, never the grid as a whole.
  override hide(): void {}
  override show(): void {}
  override enable(): void {}
  override disable(): void {}

  /** Replaces the control of one cell, at its own request. */
  override async changePresentation(command: CommandData, element: ControlElement): Promise<void> {
    const innerPropertyPath = this.config.columns[Number(element.dataset.colIndex)]?.controlData.propertyPath;
    if (element === this || !element.isConnected || !innerPropertyPath) return;
    await processCellCommand(this, { ...command, innerPropertyPath, rowIndex: element.rowIndex });
    this.update();
  }

  async addRow(): Promise<void> {
    if (!this.isEditable) return;
    if (this.config.allowSearch) return this.#findRow();
    const key = await this.rows.add();
    if (key === undefined) return;
    this.#reloadCopies();
    this.filter.showLastPage();
    await this.selection.selectRow(key);
    if (this.errorMessage) await this.#reloadError();
  }

  override findErrorInParts(): (() => unknown) | undefined {
    const cell = this.errors.findFirst();
    return cell && (() => this.#editCell(...cell));
  }

  /** The focus moves from a deleted row to the one that takes its place. */
  override deleteRow(rowPath: string): void {
    const key = lastSegment(rowPath);
    const element = this.getRowElement(key);
    const focusedIndex = element?.matches(":focus-within") ? this.rowElements.indexOf(element) : -1;
    for (const control of this.qz5SingletonSendMessageHelper?.busyControls ?? []) {
      const isInRow = control.itemId === this.itemId && isWithin(control.rowIndex, this.rows.pathOf(key));
      if (isInRow && isWithin(control.config.propertyPath, this.config.propertyPath)) control.valueRemoved();
    }
    this.rows.remove(key);
    this.#reloadCopies();
    this.#rowsChanged();
    if (focusedIndex < 0) return;
    const rows = this.rowElements;
    (rows[focusedIndex] ?? rows.at(-1) ?? this.find(".kzr-add-button"))?.focus();
  }

  /** Handles clicks and keys on the check boxes of the header and the rows. */
  rowSelected(event: Event): void {
    if (event instanceof KeyboardEvent && event.key !== "Enter" && event.key !== " ") return;
    const rowPath = getHostControl(event.composedPath()[0] as Node)?.rowIndex;
    this.selectedRows = toggleCheck(this.config, this.selectedRows, lastSegment(rowPath));
    this.update();
  }

  toggleNestedGrid(key: string): void {
    if (!this.expandedRows.delete(key)) this.expandedRows.add(key);
    this.update();
  }

  changePage(pageNumber: number): void {
    this.filter.showPage(pageNumber);
  }

  pageNumberChanged(text: string): void {
    this.filter.showPage(/^\s*\d+\s*$/.test(text) ? Number(text) : this.filter.pageNumber);
  }

  pageSizeChanged(size: number): void {
    this.filter.pageSize = size;
    this.filter.showPage(1);
  }

  override getAriaLabel(): string {
    return stripAllTags(this.config.title.text);
  }

  /** A heading or cell without a tooltip of its own shows in it the text that it cuts off. */
  override getTooltipText(element: Element): string {
    if (element.matches(".kzr-columns-visibility-menu-button")) return this.strings("table").showHideColumns;
    const column = this.config.columns.find(
      (column) => idOf(column) === element.getAttribute("data-element-id"),
    );
    const isCut = element.scrollWidth > element.clientWidth && !element.hasAttribute("title");
    return readText(column?.controlData.tooltip) || (isCut ? (element.textContent ?? "").trim() : "");
  }

  protected override render(): unknown {
    const { config } = this;
    const strings = this.strings("table");
    const { rows, page } = this.filter.getPage();
    const pagination = config.showPagination ? renderPagination(this, page) : nothing;
    const classes = classNames(
      "kzr-control-table",
      config.variableHeightTable && "kzr-variable-height",
      this.isDisabled && "kzr-disabled",
      this.shownError && "kzr-feedback-error",
    );
    return html`<div class=${classes}>
      <div class="kzr-control-table-frame">
        ${renderTitleBar(this, strings, config.variableHeightTable ? pagination : nothing)}
        ${config.allowFacetedFiltering ? renderFacetedFilter(this) : nothing}
        <div class="kzr-table-container">${this.layout.isMeasured ? renderTable(this, rows, strings) : nothing}</div>
        ${config.variableHeightTable ? nothing : pagination}
      </div>
      <div class="kzr-error" role="alert" id="${this.id}_Error">${this.shownError}</div>
    </div>`;
  }

  protected override updated(): void {
    this.errors.report();
    this.selection.updateRowActions();
    this.filter.updateFacets();
  }

  protected override itemChanged(): void {
    this.rows.clear();
    this.filter.reset();
    this.#rowsChanged();
  }

  protected override detached(): void {
    this.columnsPanel.close();
    this.move.cancel();
    this.errors.report();
  }

  async #editCell(key: string, column: Column): Promise<void> {
    this.filter.showPageOf(key);
    await this.selection.selectRow(key);
    this.getCellControl(key, column)?.focus();
  }

  /** The host hears of it, since the rows of a relation are found among its models. All others are searched here. */
  async #findRow(): Promise<void> {
    if (!this.rows.isRelationship) this.filter.toggleSearch();
    await this.sendMessage({ event: "click", openPopup: true });
  }

  /** Keeps an error of the list itself, such as too few rows, and drops that of a failed request. */
  async #reloadError(): Promise<void> {
    const answer = await this.getProp(false, true, true);
    if (answer && !answer.errors) this.hideError();
  }

  /** The item manager answers only this grid, while a summary may show the same rows. */
  #reloadCopies(): void {
    const { itemId, dataSource, rowIndex, config } = this;
    for (const { target } of this.qz5SingletonSendMessageHelper?.requestQueue ?? []) {
      const isCopy =
        target !== this &&
        target.config.propertyPath === config.propertyPath &&
        target.itemId === itemId &&
        target.dataSource === dataSource &&
        target.rowIndex === rowIndex;
      if (isCopy) void target.processMessage({ type: "rebind" });
    }
  }

  /** Forgets the state of rows that are gone, and renders. */
  #rowsChanged(): void {
    const keys = this.rows.keys;
    this.selectedRows = this.selectedRows.filter((key) => keys.has(key));
    for (const key of this.expandedRows) if (!keys.has(key)) this.expandedRows.delete(key);
    this.selection.rowsChanged(keys);
    this.update();
  }

  #rowSelector(key: string): string {
    return `[data-row-index="${CSS.escape(this.rows.pathOf(key))}"]`;
  }
}
