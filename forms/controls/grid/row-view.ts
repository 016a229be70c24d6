/*
 * Turns grid rows into lit-html templates, with labels for cells that are only read and real
 * controls, made by `ControlsRenderer`, for rows with editors and for columns that have a
 * permanent control. The constructor works out the columns and their styles once, so that `render`
 * needs only a row and its state. `render` and `renderMovingRow` walk the same list of cells,
 * which keeps the moving copy in line with the rows. The grid, its selection and its row store are
 * only read here; a click on the expander goes back to the grid.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { sanitizeStyleText } from "#base/sanitize";
import { DISABLED_CELL_CLASS, HIDDEN_CELL_CLASS, type ReadOnlyRow, ROW_ID } from "#forms/protocol";
import { ControlsRenderer, type RuntimeStrings } from "../core/index.ts";
import { renderReadOnlyCell } from "./cell-label.ts";
import { getCell, hasMarker, hasPermanentControl } from "./cells.ts";
import {
  type Column,
  cellKeyOf,
  columnClass,
  getHeaderColumns,
  idOf,
  isDeleteColumn,
  isNestedGrid,
  isRowActions,
  isVisible,
} from "./columns.ts";
import type { Grid } from "./grid.ts";

/**
 * Concerns the look of the row and its buttons. Whether cells show controls depends on the
 * selection's editors instead, so a row with `isSelected` false can still hold controls for a
 * moment.
 */
interface RowState {
  isSelected: boolean;
  isChecked: boolean;
  isExpanded: boolean;
  isDropTarget: boolean;
}

/**
 * A change of the check box and a key press on it name the same handler.
 */
export const checkBindings = { changeStateEventHandler: "rowSelected", keyDownEventHandler: "rowSelected" };

/**
 * Outlives the views, which are made anew for each rendering.
 */
const renderer = new ControlsRenderer();

/** Writes a grid's rows. It lives for one rendering, and holds what is the same for all rows. */
export class RowView {
  readonly #cells: { column: Column; style: string }[];
  /**
   * These get a line of their own below the row.
   */
  readonly #nestedGrids: Column[];
  /** Takes the place of the delete button in a selected row. */
  readonly #rowActions: Column | undefined;

  constructor(
    private readonly grid: Grid,
    private readonly strings: RuntimeStrings["table"],
  ) {
    const { config } = grid;
    const columns = config.columns.filter(isVisible);
    this.#nestedGrids = columns.filter(isNestedGrid);
    // Stays undefined without `showRowActions`, and `render` then keeps the delete button in
    // selected rows too.
    this.#rowActions = config.showRowActions ? columns.find(isRowActions) : undefined;
    this.#cells = getHeaderColumns(config).map((column) => {
      const width = `var(${this.getWidthVariable(column)})`;
      // One variable sets all three widths, so content can neither stretch nor squeeze a cell. The
      // column's own style comes last and wins where it sets the same property.
      return {
        column,
        style: `width: ${width}; max-width: ${width}; min-width: ${width}; ${sanitizeStyleText(column.controlData.style)}`,
      };
    });
  }

  get hasNestedGrids(): boolean {
    return this.#nestedGrids.length > 0;
  }

  /**
   * Counts in `config.columns`, hidden columns included: with the second of three columns hidden,
   * the third still has `--column-2`. The column must be an object from the current array, because
   * `indexOf` compares by identity.
   */
  getWidthVariable(column: Column): string {
    return `--column-${this.grid.config.columns.indexOf(column)}`;
  }

  render(row: ReadOnlyRow, state: RowState): unknown {
    const { grid } = this;
    const { config } = grid;
    const cells = this.#cells.map(({ column, style }) => {
      // The style remains that of the delete column, so the cell keeps its width when the buttons
      // change.
      const shown = state.isSelected && isDeleteColumn(column) ? (this.#rowActions ?? column) : column;
      return renderCell(shown, style, this.#renderContent(row, shown, state));
    });
    // Nested grids follow the row as a sibling and carry the same `data-row-index`, a full path
    // whose last segment is the row's key.
    return html`<div
        class=${classNames("kzr-table-row", state.isSelected && "kzr-selected-row", state.isDropTarget && "kzr-drop-target")}
        role="row"
        tabindex=${grid.isDisabled ? -1 : 0}
        data-row-index=${grid.rows.pathOf(row[ROW_ID])}
      >
        ${config.showCheckColumn ? this.#renderCheck(row, state) : nothing}
        ${this.hasNestedGrids ? this.#renderExpander(row, state) : nothing}
        <div
          class=${classNames("kzr-table-columns", config.showCheckColumn && "kzr-table-columns-with-check")}
          .style=${config.width === "auto" ? "align-items: center;" : nothing}
        >${cells}</div>
      </div>${this.hasNestedGrids ? this.#renderNestedGrids(row, state) : nothing}`;
  }

  /** The copy that follows the pointer shows labels only: a second control would load and report on its own. */
  renderMovingRow(row: ReadOnlyRow, top: number): unknown {
    // The word "moving" stands in for the row's key, so the copy's labels don't pass for those of
    // the real row.
    const cells = this.#cells.map(({ column, style }) =>
      renderCell(
        column,
        style,
        hasPermanentControl(column)
          ? nothing
          : renderReadOnlyCell(this.grid, getCell(row, column), column, "moving"),
      ),
    );
    // The empty check and expander cells keep the labels under their columns. `top` counts pixels
    // from the top of the table, as in `Move`.
    return html`<div class="kzr-table-row kzr-moving-row" aria-hidden="true" .style="top: ${top}px;">
      ${this.grid.config.showCheckColumn ? html`<div class="kzr-table-check"></div>` : nothing}
      ${this.hasNestedGrids ? html`<div class="kzr-table-expander-cell"></div>` : nothing}
      <div class="kzr-table-columns">${cells}</div>
    </div>`;
  }

  #renderContent(row: ReadOnlyRow, column: Column, { isSelected }: RowState): unknown {
    if (isRowActions(column) && !isSelected) return nothing;
    // Asks for editors rather than `isSelected`: while a deselected row is read again its editors
    // remain, and so do its controls, until the new labels can replace them. A column without a
    // type stays a label.
    const isEdited = column.controlData.type && this.grid.selection.getEditors(row[ROW_ID]);
    return isEdited || hasPermanentControl(column)
      ? this.#renderControl(row, column)
      : renderReadOnlyCell(this.grid, getCell(row, column), column, row[ROW_ID]);
  }

  #renderControl(row: ReadOnlyRow, column: Column): unknown {
    const { grid } = this;
    const key = row[ROW_ID];
    const cell = getCell(row, column);
    // Rules can give this row another control than the column has. The column's definition serves
    // permanent controls in rows without editors.
    const definition = grid.selection.getEditors(key)?.get(idOf(column)) ?? column.controlData;
    const { type } = definition;
    const isButton = type === "image-button" || type === "button";
    const isLocked = !grid.isEditable || hasMarker(cell, DISABLED_CELL_CLASS);
    // A related item is a model of its own; only deleting it from the list concerns the grid's.
    const isOfRelatedItem = grid.rows.isRelationship && type !== "image-button";
    // `key` is the definition itself, not the copy made here, which is new at each rendering.
    // `adoptDefinition` keeps the old object when the values are equal, so a control survives
    // renderings while someone types in it.
    const control = {
      definition: {
        ...definition,
        ...(isOfRelatedItem && { propertyPath: cellKeyOf(column) }),
        ...(isDeleteColumn(column) && {
          backgroundImage: definition.backgroundImage || "qz5mc-delete-button",
        }),
      },
      key: definition,
      attributes: {
        class: "kzr-table-control",
        style: hasMarker(cell, HIDDEN_CELL_CLASS) ? "display:none;" : undefined,
        ...(isLocked && { [isButton ? "data-disabled" : "data-read-only"]: "true" }),
        ...(isOfRelatedItem && { "data-item-id": key }),
      },
    };
    // The index tells columns apart even where their ids are the same.
    return renderer.renderDataGridControl(
      grid,
      control,
      grid.rows.pathOf(key),
      grid.config.columns.indexOf(column),
    );
  }

  #renderCheck(row: ReadOnlyRow, { isChecked }: RowState): unknown {
    const { grid } = this;
    // All rows share one definition, so the row's state travels as the text "true" or "false" in
    // `value`. The word "check" fills the place of a column index and can't equal one.
    const checkBox = {
      definition: grid.configRowCheckButton,
      key: grid.config,
      bindings: { config: "configRowCheckButton", ...checkBindings },
      attributes: {
        class: "kzr-table-control",
        "data-label": this.strings.selectRow,
        value: String(isChecked),
      },
    };
    return html`<div class="kzr-table-check kzr-table-check-rows" role="cell">
      ${renderer.renderDataGridControl(grid, checkBox, grid.rows.pathOf(row[ROW_ID]), "check")}
    </div>`;
  }

  #renderExpander(row: ReadOnlyRow, { isExpanded }: RowState): unknown {
    const { grid } = this;
    const { collapse, expand } = grid.strings("allControls");
    return html`<div class="kzr-table-expander-cell" role="cell"><button
      type="button"
      class="kzr-table-expander"
      aria-label=${isExpanded ? collapse : expand}
      aria-expanded=${isExpanded}
      ?disabled=${grid.isDisabled}
      @click=${() => grid.toggleNestedGrid(row[ROW_ID])}
    ></button></div>`;
  }

  /**
   * Closed nested grids are rendered as well; opening one changes only a class, so its controls
   * stay as they are.
   */
  #renderNestedGrids(row: ReadOnlyRow, { isExpanded }: RowState): unknown {
    return html`<div
      class=${classNames("kzr-nested-grid", isExpanded && "kzr-nested-grid-open")}
      role="row"
      data-row-index=${this.grid.rows.pathOf(row[ROW_ID])}
    ><div role="cell">${this.#nestedGrids.map((column) => this.#renderControl(row, column))}</div></div>`;
  }
}

function renderCell(column: Column, style: string, content: unknown): unknown {
  return html`<div class=${columnClass(column)} role="cell" data-element-id=${idOf(column)} .style=${style}>${content}</div>`;
}
