import { cleanUpText } from "#base/intl";
import { textMatcher } from "#base/names";
import { type ReadOnlyRow, ROW_ID } from "#forms/protocol";
import {
  buildFacet,
  type Facet,
  type FacetedFilter,
  isFacetApplied,
  matchesFacets,
} from "../facets/index.ts";
import { getEntryTexts, getSortValue, isBooleanCell } from "./cell-text.ts";
import { getCell, getCellDefinition, hasPermanentControl } from "./cells.ts";
import { type Column, cellKeyOf, isRowActions, titleOf } from "./columns.ts";
import type { GridControl } from "./grid-control.ts";
import { type Page, pageSizes } from "./pagination/index.ts";
import type { RowSelection } from "./row-selection.ts";
import type { RowStore } from "./row-store.ts";

/** Which of a grid's rows show: those that match the facets and the search, a page at a time. */
export class RowFilter {
  /** The faceted filter records the user's choice in these. It holds also while the filter is hidden. */
  facets: Facet[] = [];
  isOpen = false;
  /** From 1; beyond the last page it stands for that one. */
  pageNumber = 1;
  pageSize: number = pageSizes[0];
  /** While the page goes to paper, where all rows that match stand on one page. */
  isPrinting = false;
  /** Undefined while the search field is closed. */
  searchText: string | undefined;

  /** The rows that the facets were built from. */
  #countedRows: readonly ReadOnlyRow[] | undefined;

  constructor(
    private readonly grid: GridControl,
    private readonly rows: RowStore,
    private readonly selection: RowSelection,
  ) {}

  get isApplied(): boolean {
    return this.facets.some(isFacetApplied);
  }

  /** Shows or hides the faceted filter. It counts a row as it was before its editing, so it ends that. */
  toggle(): void {
    this.isOpen = !this.isOpen;
    if (this.isOpen) void this.selection.deselectRows();
    this.grid.update();
  }

  /** Opens the search field, or closes it and shows all rows again. */
  toggleSearch(): void {
    this.search(this.searchText === undefined ? "" : undefined);
    this.grid.find(".kzr-table-search")?.focus();
  }

  search(text: string | undefined): void {
    this.searchText = text;
    this.showPage(1);
  }

  readonly facetsChanged = (event: Event): void => {
    // A list around the grid would take it for a change of its own filter.
    event.stopPropagation();
    this.showPage(1);
  };

  /** Ends the editing, since the selected row may leave the page. */
  showPage(pageNumber: number): void {
    this.pageNumber = Math.max(1, Math.min(pageNumber, this.getPage().page.count));
    void this.selection.deselectRows();
    this.grid.update();
  }

  /** Where a new row stands. The caller renders. */
  showLastPage(): void {
    this.pageNumber = Math.ceil(this.rows.all.length / this.pageSize);
  }

  /** Turns to the row's page, and shows all rows again if the row isn't among those that match. The caller renders. */
  showPageOf(key: string): void {
    const find = () => this.#getMatchingRows().findIndex((row) => row[ROW_ID] === key);
    if (find() < 0) this.reset();
    this.pageNumber = Math.floor(find() / this.pageSize) + 1;
  }

  reset(): void {
    this.facets = [];
    this.#countedRows = undefined;
    this.pageNumber = 1;
    this.searchText = undefined;
  }

  /** Gives the open filter one facet for each property, from the present rows. Options that were selected stay so. */
  updateFacets(): void {
    const { rows } = this;
    if (!this.isOpen || this.#countedRows === rows.all) return;
    this.#countedRows = rows.all;
    this.facets = [...this.#getColumns()].map(([propertyName, column]) => {
      const previous = this.facets.find((facet) => facet.propertyName === propertyName);
      const texts = rows.all.map((row) => this.#getTexts(row, column));
      const facet = buildFacet(titleOf(column), propertyName, texts, previous, this.grid.collator);
      const ranks = new Map(
        rows.all.map((row, index) => [
          texts[index]?.[0],
          getSortValue(getCell(row, column), column.controlData),
        ]),
      );
      facet.options.sort((a, b) => (ranks.get(a.text) ?? 0) - (ranks.get(b.text) ?? 0));
      return facet;
    });
    this.grid.find<FacetedFilter>("qz5mc-faceted-filter")?.setFacets(this.facets);
  }

  /** The rows to show now, and where they stand among all that match. */
  getPage(): { rows: readonly ReadOnlyRow[]; page: Page } {
    const matching = this.#getMatchingRows();
    const total = matching.length;
    const isPaged = this.grid.config.showPagination && !this.isPrinting;
    const size = isPaged ? this.pageSize : Math.max(total, 1);
    const count = Math.max(1, Math.ceil(total / size));
    const number = Math.min(this.pageNumber, count);
    return { rows: matching.slice((number - 1) * size, number * size), page: { number, count, size, total } };
  }

  /** A row that is being edited stays, whatever its values. */
  #getMatchingRows(): readonly ReadOnlyRow[] {
    const { rows, selection } = this;
    // Amounts show with blanks that no keyboard has.
    const search = cleanUpText(this.searchText?.trim() ?? "");
    const isFound = textMatcher(search);
    if (!this.isApplied && !search) return rows.all;
    const columns = this.#getColumns();
    const matchesSearch = (row: ReadOnlyRow) =>
      [...columns.values()].some((column) => {
        const cell = getCell(row, column);
        const definition = getCellDefinition(column, cell);
        const texts = isBooleanCell(definition) ? [] : getEntryTexts(this.grid, cell, definition);
        return texts.some((text) => isFound(cleanUpText(text)));
      });
    return rows.all.filter(
      (row) =>
        selection.getEditors(row[ROW_ID]) ||
        ((!search || matchesSearch(row)) &&
          matchesFacets(this.facets, (name) => {
            const column = columns.get(name);
            return column ? this.#getTexts(row, column) : [];
          })),
    );
  }

  /** The columns that show values, by property name. */
  #getColumns(): Map<string, Column> {
    const columns = this.grid.config.columns.filter(
      (column) => cellKeyOf(column) && !hasPermanentControl(column) && !isRowActions(column),
    );
    return new Map(columns.map((column) => [cellKeyOf(column), column]));
  }

  #getTexts(row: ReadOnlyRow, column: Column): string[] {
    const cell = getCell(row, column);
    const definition = getCellDefinition(column, cell);
    const strings = this.grid.strings("table");
    if (isBooleanCell(definition)) return [cell.value === true ? strings.yes : strings.no];
    const texts = getEntryTexts(this.grid, cell, definition);
    return texts.length > 0 ? texts : [strings.emptyValue];
  }
}
