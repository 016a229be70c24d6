/*
 * Gathers the grid's custom elements for registration, pairing each class with the tag under which
 * the views render it, and re-exports the classes. Only the row dragger and the data grid also
 * carry a `type`; the pagination and its inputs are listed by tag alone.
 */
import type { ControlRegistration } from "../core/index.ts";
import { DataGrid } from "./data-grid.ts";
import {
  Pagination,
  PaginationSelectBox,
  PaginationTextBox,
  PaginationToggleControl,
} from "./pagination/index.ts";
import { RowDragger } from "./row-dragger.ts";

export { DataGrid, Pagination, PaginationSelectBox, PaginationTextBox, PaginationToggleControl, RowDragger };

export const gridControls: ControlRegistration[] = [
  { tag: "qz5mc-row-dragger", element: RowDragger, type: "row-dragger" },
  { tag: "qz5mc-pagination-select-box", element: PaginationSelectBox },
  { tag: "qz5mc-pagination-text-box", element: PaginationTextBox },
  { tag: "qz5mc-pagination-toggle-control", element: PaginationToggleControl },
  { tag: "qz5mc-pagination", element: Pagination },
  { tag: "qz5mc-data-grid", element: DataGrid, type: "table" },
];
