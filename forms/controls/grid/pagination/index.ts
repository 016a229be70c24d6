export { PaginationSelectBox, PaginationTextBox, PaginationToggleControl } from "./page-controls.ts";
export { type Page, type PagedControl, Pagination, pageSizes } from "./pagination.ts";
