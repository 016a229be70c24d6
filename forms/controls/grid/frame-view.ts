/** What stands around a grid's table: the title bar, the faceted filter and the pagination. */

import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { classNames } from "#base/class-names";
import type { RuntimeStrings } from "../core/index.ts";
import type { Grid } from "./grid.ts";
import type { Page } from "./pagination/index.ts";
import type { RowFilter } from "./row-filter.ts";

/**
 * Lays out the title, search field, buttons and pagination in one bar. `pagination` is compared
 * with lit's `nothing` by identity, so a caller without pagination must pass exactly that:
 * `undefined` would keep an otherwise empty bar visible, with an empty pagination box in it.
 */
export function renderTitleBar(grid: Grid, strings: RuntimeStrings["table"], pagination: unknown): unknown {
  const { config, filter } = grid;
  // Only an explicit `false` drops the title; a setting left out shows it.
  const title = config.title.show === false ? "" : grid.getAriaLabel();
  // Adding and searching share one button, and when both are allowed, search decides its label,
  // class and expanded state. A press goes to `grid.addRow()` either way.
  const hasAddButton = config.allowAdd || config.allowSearch;
  const hasButtons = hasAddButton || config.allowFacetedFiltering || config.allowShowHideColumns;
  const addButton = renderButton(grid, {
    name: "add-button",
    label: config.allowSearch ? strings.findRow : strings.addRow,
    extraClass: config.allowSearch && "kzr-search-button",
    isExpanded: config.allowSearch ? filter.searchText !== undefined : undefined,
    press: () => grid.addRow(),
  });
  const filterButton = renderButton(grid, {
    name: "filter-button",
    label: strings.filterRows,
    extraClass: filter.isApplied && "kzr-filter-applied",
    isExpanded: filter.isOpen,
    press: () => filter.toggle(),
  });
  return html`<div class="kzr-control-table-header" ?hidden=${!title && !hasButtons && pagination === nothing}>
    <label class="kzr-control-table-header-label">${title}</label>
    ${filter.searchText === undefined ? nothing : renderSearchField(filter, strings.findRow)}
    <div class="kzr-control-table-header-action-container">
      ${hasAddButton ? addButton : nothing}
      ${config.allowFacetedFiltering ? filterButton : nothing}
      ${grid.columnsPanel.render(strings.showHideColumns)}
    </div>
    ${pagination === nothing ? nothing : html`<div class="kzr-control-table-header-pagination">${pagination}</div>`}
  </div>`;
}

/**
 * Each keystroke goes to `filter.search`, which returns to page 1 and ends any row editing. `live`
 * compares with the text in the field rather than the last rendered value, so a search that is
 * reset in code also clears what was typed.
 */
function renderSearchField(filter: RowFilter, label: string): unknown {
  return html`<input
    type="search"
    class="kzr-input kzr-table-search"
    size="1"
    aria-label=${label}
    .value=${live(filter.searchText ?? "")}
    @input=${({ target }: Event) => filter.search((target as HTMLInputElement).value)}
  />`;
}

/**
 * The filter element is rendered while closed too and merely not displayed. The facets aren't
 * passed here: `RowFilter.updateFacets` looks the element up by its tag and hands them over.
 */
export function renderFacetedFilter(grid: Grid): unknown {
  const element = grid.qz5SingletonControlsRenderHelper.renderControl(grid, {
    tag: "qz5mc-faceted-filter",
    definition: {},
    key: grid.config,
    attributes: { style: `display: ${grid.filter.isOpen ? "block" : "none"};` },
  });
  return html`<div class="kzr-table-filter" @qz5mc-onchange-facets=${grid.filter.facetsChanged}>${element}</div>`;
}

export function renderPagination(grid: Grid, page: Page): unknown {
  return grid.qz5SingletonControlsRenderHelper.renderControl(grid, {
    tag: "qz5mc-pagination",
    definition: { id: `${grid.id}_pagination` },
    key: grid.config,
    properties: { page },
    attributes: {
      "data-number-of-pages": String(page.count),
      "data-variable-height-table": String(grid.config.variableHeightTable),
      // Otherwise the later rows of a read-only grid couldn't be seen.
      "data-read-only": "false",
    },
  });
}

interface TableButton {
  /**
   * Serves as a class, as the stem of the image's class and as the end of the id: in a grid
   * `orders`, `add-button` gives the id `ordersadd-button`.
   */
  name: string;
  label: string;
  extraClass: string | false;
  isExpanded?: boolean;
  press(): unknown;
}

/**
 * A grid that isn't editable marks the button with `aria-disabled` instead of `disabled`, so it
 * can still take the focus, and the click handler has to check `isEditable` itself. An
 * `isExpanded` of `false` is written out; only a missing one omits the attribute.
 */
function renderButton(grid: Grid, { name, label, extraClass, isExpanded, press }: TableButton): unknown {
  return html`<button
    type="button"
    class=${classNames(`kzr-control-table-button kzr-button-subtle kzr-${name}`, extraClass)}
    id="${grid.id}${name}"
    data-is-in-grid="true"
    tabindex=${grid.isDisabled ? -1 : 0}
    aria-label=${label}
    aria-expanded=${isExpanded ?? nothing}
    aria-disabled=${!grid.isEditable}
    @click=${() => grid.isEditable && press()}
  ><div class="kzr-control-table-button-image kzr-${name}-image"></div></button>`;
}
