export { BaseSchemaService } from "./base-schema-service.ts";
export { getConfigurationSchemas } from "./configuration-schemas.ts";
export type { ComponentRow, ConstraintRow } from "./constraint-chain.ts";
export { ConstraintsManager, getSlotPointer, type PendingChange } from "./constraints-manager.ts";
export { ExpressionDataType } from "./expression-table.ts";
export { FormSchemaManager, formatNameFromFileName } from "./form-schema-manager.ts";
export type { PropertyOption, PropertySettings } from "./property-definition.ts";
export type { PropertySnapshot } from "./property-snapshot.ts";
export { schemaIdOf } from "./schema-builders.ts";
export {
  getSchemaForDataType,
  type ValueCheck,
  validateDefaultValue,
  validateMaxLength,
  validatePropertyPath,
} from "./value-checks.ts";
export { createWorkingItem } from "./working-schema.ts";
