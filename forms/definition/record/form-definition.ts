/** The stored form record, and the check that it passes before use. */

import type { JsonSchema } from "../schema.ts";
import { getMember, isNonEmptyString, isValidArrayOf, isValidObject } from "../values.ts";
import type { DesignControl } from "./design-control.ts";

export interface FormDefinition {
  /** The locale of the base texts in the schemas and the design. The service may leave it out. */
  defaultLocale?: string;
  content: FormContent;
  namespace?: string;
  name?: string;
  displayName?: string;
  description?: string;
  versionLabels?: string[];
  /** The locale in which the form is edited and shown. */
  currentLocale?: string;
  /** "DRAFT" or "PUBLISHED". */
  status?: string;
  localizations?: Record<string, { displayName?: string; description?: string }>;
  /** Empty for no access-control list. */
  aclId?: string;
  id?: string;
  versionId?: string;
  createTime?: string;
  createdBy?: string;
  updateTime?: string;
  updatedBy?: string;
  /** Only on local copies. */
  hasUnsavedChanges?: boolean;
}

/** A form schema overlays the schema of the same `$id` with keywords that only the form needs. */
export interface FormSchemas {
  schema?: JsonSchema;
  formSchema?: JsonSchema;
  additionalSchemas?: JsonSchema[];
  additionalFormSchemas?: JsonSchema[];
}

export interface FormContent extends FormSchemas {
  schema: JsonSchema;
  design?: Design;
  designSchemaId?: string;
  localizations?: Record<string, LocaleOverlay>;
}

/** The texts of one locale: partial schemas, and texts by control id. */
export interface LocaleOverlay extends FormSchemas {
  design?: Record<string, LocalizationObject>;
}

export interface LocalizationObject {
  displayName?: string;
  label?: { text?: string };
  title?: { text?: string };
  placeholder?: string;
  tooltip?: string;
  table?: { noRecordsFoundMessage?: string };
  fileUpload?: { button?: { text?: string }; dragAndDropText?: { text?: string } };
}

/** The first model is the canvas; the others hang below it by `runtime.parentId`. */
export interface Design {
  controls: ControlModel[];
}

export interface ControlModel {
  id: string;
  data: DesignControl;
  schemaId: string;
}

/** Returns the default locale, or throws for the first fault. The design and the overlays aren't tested. */
export function checkFormDefinitionIsValid(definition: unknown): string {
  const {
    schema,
    formSchema,
    additionalSchemas = [],
    additionalFormSchemas = [],
  } = requireContent(definition);
  if (!isValidObject(schema)) throw new Error("Schema is invalid");
  if (formSchema !== undefined && !isValidObject(formSchema)) throw new Error("Form schema is invalid");
  if (!isValidArrayOf(additionalSchemas, "object")) throw new Error("Additional schemas are invalid");
  if (!isValidArrayOf(additionalFormSchemas, "object"))
    throw new Error("Additional form schemas are invalid");
  return requireDefaultLocale(definition);
}

export function requireContent(definition: unknown): Partial<FormContent> {
  const content = getMember(definition, "content");
  if (!isValidObject(content)) throw new Error("Form definition is invalid");
  return content;
}

export function requireDefaultLocale(definition: unknown): string {
  const locale = getMember(definition, "defaultLocale");
  if (!isNonEmptyString(locale)) throw new Error("Default locale is required");
  return locale;
}
