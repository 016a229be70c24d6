/** The parameter objects of the client's operations. `checks/` tests them at run time. */
import type { JsonRecord } from "#base/json";
import type { FormDefinition, JsonSchema } from "#forms/definition";
import type { FormActionType } from "./form-client-utils.ts";
import type { HostElement } from "./host-element.ts";
import type { AclDefinition, FormExportFile } from "./records.ts";

export interface SchemaDefinition {
  defaultLocale?: string;
  schema?: JsonSchema;
  /** Found by their `$id`; the row schemas of data grids are among them. */
  additionalSchemas?: JsonSchema[];
  localizations?: Record<string, Pick<SchemaDefinition, "schema" | "additionalSchemas">>;
  /** What `updateForm` is to take as renamed or deleted, in this order. Any other missing property is deleted too. */
  renames?: PropertyRename[];
}

/** Two dotted paths. Without `to` the property was deleted, and a later one of the same name is another. */
export interface PropertyRename {
  from: string;
  to?: string;
}

export interface DraftParameters {
  localReference: string;
}

/** What a caller can set of a form. */
export interface FormSettings
  extends Partial<
    Pick<
      FormDefinition,
      "namespace" | "name" | "displayName" | "description" | "defaultLocale" | "localizations"
    >
  > {
  /** The object or its JSON text. */
  schema?: SchemaDefinition | string;
  /** A text is split at its commas. */
  versionLabels?: string | string[];
  aclLocalReference?: string;
}

export interface ScaffoldOptions {
  gridColumnCount?: number;
  /** The grid columns that the controls fill. */
  formColumnCount?: number;
  /** Makes no controls for masked properties. */
  excludeEncryptedFields?: boolean;
}

export interface CreateFormParameters extends FormSettings, ScaffoldOptions {
  namespace: string;
  name: string;
  displayName: string;
  description: string;
  schema: SchemaDefinition | string;
  currentLocale?: string;
}

export interface UpdateFormParameters extends DraftParameters {
  form: FormSettings;
  excludeEncryptedFields?: boolean;
}

/** Either `definitionId`, or `namespace` and `name`. */
export interface FormIdentity {
  definitionId?: string;
  namespace?: string;
  name?: string;
  versionId?: string;
}

export interface LoadFormParameters extends FormIdentity {
  versionLabel?: string;
  status?: string;
  /** Limits the translations of a copy for filling in. A draft always gets all. */
  locale?: string;
  /** Loads a copy for filling in, which lasts as long as the page and leaves the form's draft alone. */
  readOnly?: boolean;
}

export interface LoadFormVersionParameters {
  definitionId: string;
  versionId: string;
  locale?: string;
}

export interface FormFilter {
  namespace?: string;
  name?: string;
  versionLabel?: string;
}

export interface Paging {
  size?: number;
  offset?: number;
  /** Entries such as "name desc", as a list or separated by commas. */
  sortBy?: string | string[];
}

/** Of forms and of themes. */
export interface ListParameters extends FormFilter, Paging {
  status?: string;
  locale?: string;
}

export interface SaveFormParameters extends DraftParameters {
  /** The `updateTime` of a newer version, which `findNewerForm` gives. The draft may take that version's place. */
  replacedUpdateTime?: string;
  /** Creates the form again, after somebody has deleted it on the service. */
  asNew?: boolean;
}

export interface PublishFormParameters extends Partial<DraftParameters> {
  definitionId?: string;
}

export interface DeleteRemoteFormParameters extends FormIdentity {
  allVersions?: boolean;
  /** Also deletes published versions. */
  force?: boolean;
  deleteLocal?: boolean;
}

export interface DeleteLocalParameters extends DraftParameters {
  deleteRemote?: boolean;
  force?: boolean;
}

export interface ImportFormParameters {
  form: FormExportFile;
  namespace?: string;
  name?: string;
  saveForm?: boolean;
}

export interface HostParameters {
  htmlElementId: HostElement;
}

export interface EditFormParameters extends DraftParameters, HostParameters {
  themeName?: string;
}

export interface RenderFormParameters extends EditFormParameters {
  runtimeInstanceId?: string;
  /** Members that the schema lacks are left out. */
  formData?: JsonRecord;
  isDisabled?: boolean;
  isReadOnly?: boolean;
  /** Shows the form in its own current locale, not in the client's. */
  useFormLocale?: boolean;
  /** The user's region, such as "de-AT". Its language is that of the form, and it decides how numbers and dates are written. */
  locale?: string;
  /** The data holds the hidden forms of masked properties. */
  isMasked?: boolean;
}

export interface SetFormDataParameters extends HostParameters {
  formData: JsonRecord;
  /** True by default, like `ignoreSchemaDefaults`. */
  keepCurrentFormData?: boolean;
  ignoreSchemaDefaults?: boolean;
}

export interface FormAction {
  type: FormActionType;
  propertyPath: string;
  repeatIndex?: number;
  errorMessage?: string;
}

/** With either `htmlElementId` or `localReference`. */
export interface FormActionParameters extends FormAction, Partial<DraftParameters & HostParameters> {}

export interface AclFilter {
  name?: string;
  shared?: boolean;
}

/** Either `id`, or `name` with the optional `shared`. */
export interface AclIdentity extends AclFilter {
  id?: string;
}

export type AclSettings = Partial<Pick<AclDefinition, "name" | "displayName" | "description" | "permits">>;

export interface CreateAclParameters extends AclSettings {
  name: string;
  permits: JsonRecord[];
  shared?: boolean;
}

export interface UpdateAclParameters extends DraftParameters {
  acl: AclSettings;
}

export interface DeleteRemoteAclParameters extends AclIdentity {
  deleteLocal?: boolean;
}
