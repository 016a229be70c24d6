export {
  ComponentType,
  type ConstraintComponent,
  type FeelConstraint,
  QV_EXPRESSION_KEYS,
} from "./feel/components.ts";
export * as QvFeelConverter from "./feel/converter.ts";
export { buildPropertyRef } from "./feel/literals.ts";
export * as FormsUtils from "./forms-utils.ts";
export * from "./merge.ts";
export * as ControlConfigBuilder from "./palette/control-config-builder.ts";
export * as ControlTypeMapper from "./palette/control-type-mapper.ts";
export type { LocalizationService } from "./palette/palette.ts";
export type { DesignLocalizations } from "./palette/table-columns.ts";
export type { PaletteTexts } from "./palette/type-defaults.ts";
export type { DesignControl } from "./record/design-control.ts";
export type {
  ControlModel,
  Design,
  FormContent,
  FormDefinition,
  LocaleOverlay,
  LocalizationObject,
} from "./record/form-definition.ts";
export * as FormsCommon from "./record/forms-common.ts";
export * as FormsConfig from "./record/forms-config.ts";
export type { LocalizedSchemaDefinition } from "./record/localized-schemas.ts";
export {
  defaultUploadPresets,
  type ExportConfiguration,
  type UploadPreset,
} from "./runtime-export/control-record.ts";
export * as ExportJsonToRuntime from "./runtime-export/export-json-to-runtime.ts";
export * from "./schema.ts";
export { splitPointer, toPropertyPath, type ValidationContext } from "./validation/data-context.ts";
export * from "./validation/validator.ts";
export * from "./values.ts";
