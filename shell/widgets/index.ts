export { BusyButton, busyBorder } from "./busy-button.tsx";
export { type BusyKeys, useBusyKeys } from "./busy-keys.ts";
export { ConfirmationDialog } from "./dialog/confirmation-dialog.tsx";
export { DialogFrame, type DialogWidth, type MainAction } from "./dialog/dialog-frame.tsx";
export { ImportJsonDialog } from "./dialog/import-json-dialog.tsx";
export { cellText, cellValue } from "./list/cell-text.ts";
export { buildFilterRows } from "./list/filter-rows.ts";
export type { FilterChoice, FilterRow, HeadCell } from "./list/head-cell.ts";
export type { ListAction, RowAction, ToolbarAction } from "./list/list-action.ts";
export {
  createList,
  type List,
  type ListFailure,
  type ListOptions,
  type ListPage,
  type ListQuery,
  useList,
} from "./list/list-store.ts";
export { ListTable } from "./list/list-table.tsx";
export { CountPagingFooter, LinkPagingFooter } from "./list/paging-footer.tsx";
