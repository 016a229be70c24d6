export { BaseSchemaService, type UploadPreset } from "./base-schema-service.ts";
export { getConfigurationSchemas } from "./configuration-schemas.ts";
export {
  type ComponentModel,
  type ComponentRow,
  ConstraintChain,
  type ConstraintRow,
  createComponentRow,
  isEmptyConstantComponent,
} from "./constraint-chain.ts";
export * from "./control-types.ts";
export { ExpressionDataType, expressionTable, FALLBACK_DATA_TYPE } from "./expression-table.ts";
export { FormSchemaDocument, type PropertyPlace } from "./form-schema-document.ts";
export {
  formatNameFromFileName,
  getInitialValueForProperty,
  hasProperty,
  isPropertyPathSupported,
} from "./initial-schemas.ts";
export { findModelProperty, type ModelProperty } from "./model-schema.ts";
export {
  mergeProperty,
  type PropertyContext,
  type PropertyOption,
  type PropertySettings,
  readSettings,
  writeSettings,
} from "./property-definition.ts";
export {
  createPropertyModel,
  followControlType,
  type PropertyModel,
  type PropertyState,
  readStoredProperty,
  toStoredProperty,
  withOwnRowSchema,
} from "./property-model.ts";
export { type PropertySnapshot, toFormProperty, withConstraintPaths } from "./property-snapshot.ts";
export { schemaIdOf } from "./schema-builders.ts";
export * from "./schema-paths.ts";
export {
  getSchemaForDataType,
  type ValueCheck,
  validateByDataType,
  validateDefaultValue,
  validateMaxLength,
  validatePropertyPath,
} from "./value-checks.ts";
export { createWorkingItem } from "./working-schema.ts";
