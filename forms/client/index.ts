export * as ParameterValidator from "./checks/parameter-validator.ts";
export type * from "./config.ts";
export { FormClient } from "./form-client.ts";
export * as FormClientUtils from "./form-client-utils.ts";
export type { LocaleDefinition } from "./locales.ts";
export type { ImportReport } from "./operations/remote-forms.ts";
export type * from "./parameters.ts";
export {
  type AclDefinition,
  type AclMetadata,
  type FormExportFile,
  type FormMetadata,
  type ThemeMetadata,
  UI_COMPONENT_SCHEMA_ID,
} from "./records.ts";
export type { FormDataResult } from "./runtime/runtime-client.ts";
export * as SchemaPreprocessor from "./schema/schema-preprocessor.ts";
export { FormClientError, FormServiceError } from "./service/errors.ts";
export type { FormRecord } from "./store/forms-indexed-db.ts";
