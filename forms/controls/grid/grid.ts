import type { ControlDefinition } from "#forms/protocol";
import type { ColumnLayout } from "./column-layout.ts";
import type { ColumnsPanel } from "./columns-panel.ts";
import type { GridControl } from "./grid-control.ts";
import type { RowFilter } from "./row-filter.ts";
import type { RowMove } from "./row-move.ts";
import type { RowSelection } from "./row-selection.ts";
import type { RowStore } from "./row-store.ts";

/** The grid with its parts, as its views and commands see it. */
export interface Grid extends GridControl {
  readonly rows: RowStore;
  readonly selection: RowSelection;
  readonly filter: RowFilter;
  readonly layout: ColumnLayout;
  readonly columnsPanel: ColumnsPanel;
  readonly move: RowMove;
  /** The keys of the rows that are checked in the check column. */
  readonly selectedRows: string[];
  /** The keys of the rows whose nested grids are open. */
  readonly expandedRows: ReadonlySet<string>;
  /** The definition of the check boxes in the header and in the rows. */
  readonly configRowCheckButton: ControlDefinition;
  readonly controlHeaderCheckColumn: ControlDefinition;
  addRow(): Promise<void>;
  toggleNestedGrid(key: string): void;
}
