export { dispatchChangeEvent, type Raises } from "./change-event.ts";
export { modelerClass } from "./class-names.ts";
export { CheckboxField, RadioGroup } from "./controls/choice-fields.tsx";
export { Combobox } from "./controls/combobox.tsx";
export { Dialog, type DialogStyle } from "./controls/dialog.tsx";
export { addItem, type EditedList, replaceItem } from "./controls/edited-list.ts";
export { ErrorBanner } from "./controls/error-banner.tsx";
export { FieldColumns, FieldError, FormField } from "./controls/form-field.tsx";
export { IconButton } from "./controls/icon-button.tsx";
export { InfoTip } from "./controls/info-tip.tsx";
export { type Column, ListEditor } from "./controls/list-editor.tsx";
export { NumberInput } from "./controls/number-input.tsx";
export { PendingEdits, PendingEditsContext } from "./controls/pending-edits.ts";
export { PercentageInput } from "./controls/percentage-input.tsx";
export { SecretInput } from "./controls/secret-input.tsx";
export { type Option, Select } from "./controls/select.tsx";
export { Switch } from "./controls/switch.tsx";
export { TabStrip } from "./controls/tab-strip.tsx";
export { TextField } from "./controls/text-field.tsx";
export { TextInput } from "./controls/text-input.tsx";
export { Tooltips } from "./controls/tooltips.tsx";
export { attachRoot, keepTypedText } from "./element-root.ts";
export { copyText } from "./exchange/clipboard.ts";
export {
  DmnExportDialog,
  DmnImportDialog,
  DmnValidationDialog,
  ExportDialog,
  ImportDialog,
  IssuesDialog,
  loadExchange,
  ValidationDialog,
} from "./exchange/dialogs.ts";
export type { DmnServiceConfig } from "./exchange/dmn-dialogs.tsx";
export { LoadStatus } from "./exchange/load-status.tsx";
export { type BodyReader, type Endpoint, type ModelEnvelope, postModel } from "./exchange/model-services.ts";
export type { IssueRow } from "./exchange/validation-dialog.tsx";
export { adoptFonts, extendedLatin, type Font } from "./fonts.ts";
export { Icon } from "./icons/icon.tsx";
export { dialogOnDemand, usePreload } from "./on-demand.tsx";
export { ReadModels } from "./read-models.ts";
export { createStyleSheet, layeredStyleSheet } from "./styles.ts";
export { useLoad } from "./use-load.ts";
