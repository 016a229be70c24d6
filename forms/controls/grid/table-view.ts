/** A grid's table: the header, and the list of rows. */

import { html, nothing } from "lit-html";
import { guard } from "lit-html/directives/guard.js";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { sanitizeStyleText, stripAllTags } from "#base/sanitize";
import { type ReadOnlyRow, ROW_ID } from "#forms/protocol";
import { declaration, type RuntimeStrings } from "../core/index.ts";
import { isNumericCell } from "./cell-text.ts";
import { type Column, columnClass, getHeaderColumns, idOf, titleOf } from "./columns.ts";
import { copyRows } from "./copied-rows.ts";
import type { Grid } from "./grid.ts";
import { clickInRows, keyDownInHeader, keyDownInRows, pointerDownInRows } from "./row-events.ts";
import { checkBindings, RowView } from "./row-view.ts";

/** In a table of more rows than this, the browser lays out only those in sight. */
const longTableRows = 100;

/**
 * Renders the header and the given rows, followed by a message that stays in the document and is
 * hidden while there are rows. `rows` decides what is listed, while the header check box counts
 * against `config.rows` and a moving row is looked up in `grid.rows`.
 */
export function renderTable(grid: Grid, rows: readonly ReadOnlyRow[], strings: RuntimeStrings["table"]) {
  const { config, layout, move, selection } = grid;
  // One view serves the whole pass: it names the width variables set on the table and renders the
  // rows and the moving copy.
  const view = new RowView(grid, strings);
  // A set, so that testing each row doesn't search the list of checked rows again.
  const checkedKeys = new Set(grid.selectedRows);
  // `guard` compares its inputs by identity. As text, equal attributes compare as equal even when
  // they come in a new object.
  const inherited = JSON.stringify(grid.getInheritedAttributes());
  const renderRow = (row: ReadOnlyRow) => {
    const key = row[ROW_ID];
    // Selected and checked are separate states: the first comes from `selection.keys`, the second
    // from `grid.selectedRows`. When the drop target moves from one row to another, only those two
    // rows see a changed flag.
    const state = {
      isSelected: selection.keys.has(key),
      isChecked: checkedKeys.has(key),
      isExpanded: grid.expandedRows.has(key),
      isDropTarget: move.current?.targetKey === key,
    };
    // All that a row's rendering depends on: other rows cost nothing when one changes.
    const inputs = [row, selection.getEditors(key), config.columns, inherited, ...Object.values(state)];
    // The row is rendered again only if one of the inputs is no longer identical. A row changed in
    // place, still the same object, would keep its old rendering.
    return guard(inputs, () => view.render(row, state));
  };
  // Without a move, or when the moved key is no longer found, this is falsy and no moving copy is
  // drawn.
  const movingRow = move.current && grid.rows.find(move.current.key);
  // The column count, the width variables and the header cells all come from this one list, so
  // they agree in number and order.
  const headerColumns = getHeaderColumns(config);
  // The cells read their widths from these variables, so that resizing renders no row.
  const widths = headerColumns.map(
    (column) => `${view.getWidthVariable(column)}: ${layout.getWidth(column)};`,
  );
  // Exactly 100 rows still count as a short table; 101 add the long class. `repeat` keys rows by
  // their id, so ids must be unique, and a reordered row takes its elements along. Resizing ends
  // on `lostpointercapture`, which the browser also fires after a release or cancel of a captured
  // pointer, whereas a row move handles those two separately. A configured message that is empty
  // once its tags are stripped gives way to the standard text.
  return html`<div
      class=${classNames("kzr-table", config.allowHorizontalScroll && "kzr-table-scrolls", rows.length > longTableRows && "kzr-table-long", move.current && "kzr-table-moving")}
      role="table"
      aria-label=${grid.getAriaLabel() || nothing}
      .style="--column-count: ${headerColumns.length}; ${widths.join(" ")}"
      @copy=${(event: ClipboardEvent) => copyRows(grid, rows, event)}
    >
      <div
        class="kzr-table-header"
        role="row"
        @keydown=${keyDownInHeader}
        @pointerdown=${layout.mouseDown}
        @pointermove=${layout.mouseMove}
        @lostpointercapture=${layout.release}
      >
        ${config.showCheckColumn ? renderHeaderCheck(grid, strings) : nothing}
        ${view.hasNestedGrids ? html`<div class="kzr-table-expander-cell" role="cell"></div>` : nothing}
        <div class="kzr-table-columns">${headerColumns.map((column, index) => renderHeaderColumn(grid, column, index))}</div>
      </div>
      <div
        class="kzr-table-rows"
        role="rowgroup"
        @click=${(event: MouseEvent) => clickInRows(grid, event)}
        @keydown=${(event: KeyboardEvent) => keyDownInRows(grid, event)}
        @pointerdown=${(event: PointerEvent) => pointerDownInRows(grid, event)}
        @pointermove=${move.moveRow}
        @pointerup=${move.release}
        @pointercancel=${move.cancel}
        @focusout=${move.focusLost}
      >${repeat(rows, (row) => row[ROW_ID], renderRow)}</div>
      ${movingRow ? view.renderMovingRow(movingRow, move.current?.top ?? 0) : nothing}
    </div>
    <div class="kzr-table-no-records" ?hidden=${rows.length > 0}>${stripAllTags(config.noRecordsFoundMessage) || strings.noRecordsFound}</div>`;
}

/**
 * The value compares the checked rows with `config.rows`: of 24 rows, none checked gives "false",
 * 5 give "mixed" and 24 give "true". Zero is tested first, so an empty grid shows "false" rather
 * than "true". With single selection the cell stays, without a check box, and keeps its place in
 * the header.
 */
function renderHeaderCheck(grid: Grid, strings: RuntimeStrings["table"]): unknown {
  const { config, selectedRows } = grid;
  const checkBox = grid.qz5SingletonControlsRenderHelper.renderControl(grid, {
    definition: grid.controlHeaderCheckColumn,
    key: config,
    bindings: { config: "controlHeaderCheckColumn", ...checkBindings },
    attributes: {
      class: "kzr-table-control",
      "data-is-in-grid": "true",
      "data-label": strings.selectAll,
      value:
        selectedRows.length === 0 ? "false" : selectedRows.length < config.rows.length ? "mixed" : "true",
    },
  });
  return html`<div class="kzr-table-check kzr-table-check-header" role="columnheader" aria-label=${strings.selectRow}>
    ${config.singleSelection ? nothing : checkBox}
  </div>`;
}

/**
 * Only the first heading of an enabled grid is a tab stop; the others can take focus by script or
 * pointer.
 */
function renderHeaderColumn(grid: Grid, column: Column, index: number): unknown {
  const { label, labelStyle, required } = column.controlData;
  const width = grid.layout.getWidth(column);
  // Sanitized before it is searched, so the test below sees only what is really applied. It also
  // comes last in the cell's style, where its declarations win over the widths set before it.
  const style = sanitizeStyleText(labelStyle);
  // A heading stands over its numbers, unless its style says otherwise.
  const isRightAligned = isNumericCell(column.controlData) && !style.includes("text-align");
  // An alignment on the label wins over the default for numbers: "center" stays centered in a
  // numeric column. Because of `??`, only a missing alignment falls back to "right"; an empty one
  // doesn't.
  return html`<div
    class=${columnClass(column)}
    role="columnheader"
    tabindex=${index === 0 && !grid.isDisabled ? 0 : -1}
    data-element-id=${idOf(column)}
    .style="width: ${width}; max-width: ${width}; min-width: ${width}; ${style}"
  ><label
    class=${classNames("kzr-table-header-label kzr-has-tooltip", required === true && "kzr-required")}
    data-element-id=${idOf(column)}
    .style=${declaration("text-align", readRecord(label).alignment ?? (isRightAligned ? "right" : ""))}
  >${titleOf(column)}</label></div>`;
}
