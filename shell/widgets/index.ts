export { BusyButton } from "./busy-button.tsx";
export { type BusyKeys, useBusyKeys } from "./busy-keys.ts";
export { CopyButton, useCopy } from "./copy-button.tsx";
export { CopyableLabel } from "./copyable-label.tsx";
export { BorderedPanel, type FooterButton } from "./details/bordered-panel.tsx";
export { DetailsPanel } from "./details/details-panel.tsx";
export { divider, NameValueRow, NameValueRows, nameWidth, PropertyRows } from "./details/name-value-row.tsx";
export { PanelList } from "./details/panel-list.tsx";
export { TabPanel, tabIds } from "./details/tab-panel.tsx";
export { askToConfirm } from "./dialog/ask-to-confirm.tsx";
export { ConfirmationDialog } from "./dialog/confirmation-dialog.tsx";
export { DeletionDialog } from "./dialog/deletion-dialog.tsx";
export { DialogFrame, type DialogWidth } from "./dialog/dialog-frame.tsx";
export { DialogList } from "./dialog/dialog-list.ts";
export { useFrontDialog } from "./dialog/front-dialog.ts";
export { ImportJsonDialog } from "./dialog/import-json-dialog.tsx";
export { OpenDialog, openDialog } from "./dialog/open-dialog.tsx";
export { FilePicture, PictureFrame } from "./file-picture.tsx";
export { focusIfLost } from "./focus.ts";
export { CheckInput } from "./form/check-input.tsx";
export { Choice, mostMenuItems } from "./form/choice.tsx";
export { DateField } from "./form/date-field.tsx";
export type { FieldProps } from "./form/field-props.ts";
export { FigureInput } from "./form/figure-input.tsx";
export { firstMatches } from "./form/first-matches.ts";
export { FieldGrid, FormDialog } from "./form/form-dialog.tsx";
export { FormRow } from "./form/form-row.tsx";
export { FormScreen } from "./form/form-screen.tsx";
export type { FormFields } from "./form/form-state.ts";
export { changedNames, requiredText, webAddress } from "./form/form-state.ts";
export { LinesInput } from "./form/lines-input.tsx";
export { NumberInput } from "./form/number-input.tsx";
export { SaveBar } from "./form/save-bar.tsx";
export { StackedField } from "./form/stacked-field.tsx";
export { StackedRow } from "./form/stacked-row.tsx";
export { SwitchInput } from "./form/switch-input.tsx";
export { TextInput } from "./form/text-input.tsx";
export { type Form, useForm } from "./form/use-form.ts";
export { useSaveKey } from "./form/use-save-key.ts";
export { useTyped } from "./form/use-typed.ts";
export { endSessionWork, guardSession, listSessionWork } from "./guard/session-work.ts";
/** @public For editors without a `SaveBar`. */
export { AsyncUnsavedGuard, UnsavedGuard } from "./guard/unsaved-guard.tsx";
export { confirmLeave, EditorGroupContext, whileSaving } from "./guard/unsaved-work.ts";
export { type Conversion, readJsonFile } from "./import/file-import.ts";
export { importToolbar } from "./import/import-toolbar.tsx";
export { LabelledSwitch } from "./labelled-switch.tsx";
export { cellValue } from "./list/cell-text.ts";
export { addAction, deleteAction, editAction } from "./list/common-actions.ts";
export { operatorLabel, rowValues } from "./list/filter-condition.ts";
export type { FilterChoice, FilterRow, HeadCell } from "./list/head-cell.ts";
export type { ListAction, RowAction, ToolbarAction } from "./list/list-action.ts";
export {
  createList,
  type List,
  type ListOptions,
  type ListPage,
  type ListQuery,
  useList,
} from "./list/list-store.ts";
export { ListTable } from "./list/list-table.tsx";
export { buildListFilterQuery, dayFilter, type FilterRules, nameFilter } from "./list/query-filter.ts";
export { ListScreen } from "./list-screen.tsx";
export { LoadStatus } from "./load/load-status.tsx";
export { LoadedChoice } from "./load/loaded-choice.tsx";
export { onDemand, onDemandDialog } from "./load/on-demand.tsx";
export { type Load, useLoad } from "./load/use-load.ts";
export { LoadingBar } from "./loading-bar.tsx";
export { ModeSwitch } from "./mode-switch.tsx";
export { ModelerWarningBanner } from "./modeler-warning-banner.tsx";
export { focusListIfLost, OpenedBar } from "./opened/opened-bar.tsx";
export { TabbedView, type ViewTab } from "./opened/tabbed-view.tsx";
export { getPerspectiveTabId } from "./perspective-tab-id.ts";
export { ProgressWithLabel } from "./progress-with-label.tsx";
export { refuseEntries } from "./refuse-entries.ts";
export { mergeEdits } from "./saving/merge-edits.ts";
export { confirmOverwrite, readStored, saveChanges } from "./saving/save-changes.tsx";
export { ScrollArea } from "./scroll-area.tsx";
export { Tag, type TagTone } from "./tag.tsx";
export { TextView } from "./text-view.tsx";
export { type TreeRow, TreeView } from "./tree/tree-view.tsx";
export { usePicture } from "./use-picture.ts";
export { useRunSignal } from "./use-run-signal.ts";
export { type DataType, dataTypeOf, typesOfService } from "./values/data-types.ts";
export { newTypedValue, type TypedValue, updateTypedValue } from "./values/typed-value.ts";
export { TypedValueListEditor } from "./values/typed-value-list-editor.tsx";
export { isWindowGuarded } from "./window-guard.ts";
