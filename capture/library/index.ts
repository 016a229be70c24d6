export { type LibraryConfig, serviceInjector, ZRConfig } from "./base/config.ts";
export { CultureResolver } from "./base/culture-resolver.ts";
export { DateParser } from "./base/date-parser.ts";
export { DatePartOrderStep, LocaleDateOrderStep, MonthNameStep } from "./base/date-steps.ts";
export { assignFromJson, copyToJson, deepEquals, type JsonCapable, JsonTarget } from "./base/json.ts";
export * from "./base/language-service.ts";
export * from "./base/log-service.ts";
export { MaskParser, maskToRegExp } from "./base/mask.ts";
export * from "./base/notifications.ts";
export * from "./base/number-parser.ts";
export * from "./base/observable-list.ts";
export * from "./base/perf-stat.ts";
export { checkIndexedDBAvailable, type JsonStore } from "./base/storage.ts";
export * from "./base/stream.ts";
export * from "./base/zr-error.ts";
export * from "./batch/annotation.ts";
export * from "./batch/batch-records.ts";
export * from "./batch/capture-batch.ts";
export * from "./batch/capture-profile.ts";
export * from "./batch/image-file.ts";
export * from "./batch/model.ts";
export { BatchNode, DocumentNode, NodeLevel, PageNode } from "./batch/nodes.ts";
export * from "./batch/scanner-options.ts";
export * from "./model/capture-document.ts";
export * from "./model/classify-results.ts";
export * from "./model/doc-type.ts";
export * from "./model/doc-type-field.ts";
export * from "./model/document-context.ts";
export * from "./model/document-field.ts";
export * from "./model/extract-data-info.ts";
export { ControlType, FieldChoice, FieldControlInfo } from "./model/field-control-info.ts";
export {
  BusinessEntityKind,
  ConfirmKind,
  FieldError,
  IndexFieldSubtype,
  IndexFieldType,
} from "./model/field-kinds.ts";
export * from "./model/field-navigator.ts";
export { type FieldSelection, FieldValidation, type SelectionChange } from "./model/field-validation.ts";
export * from "./model/ocr-data.ts";
export * from "./model/ocr-word-index.ts";
export * from "./model/page-rectangle.ts";
export * from "./model/script-engine.ts";
export * from "./model/table-section.ts";
export * from "./model/zur-service.ts";
export * from "./ui/button.tsx";
export * from "./ui/default-dialog.tsx";
export * from "./ui/dialog.ts";
export * from "./ui/icon.tsx";
export * from "./ui/key-map.ts";
export { KeyStop } from "./ui/keyboard-stops.ts";
export * from "./ui/modal-dialog.tsx";
export * from "./ui/page-command.ts";
export * from "./ui/shortcut-service.ts";
export * from "./ui/slider.tsx";
export * from "./wire/capture-file.ts";
export { HalCollection, HalResource } from "./wire/hal.ts";
export * from "./wire/names.ts";
export * from "./wire/rest-response.ts";
export { NameValue, RequestItem, ServiceRequest, type UploadChunk } from "./wire/service-request.ts";
export * from "./wire/service-response.ts";
