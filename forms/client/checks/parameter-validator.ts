/** One check for each parameter object. A check gives the first problem that it finds, or nothing. */
import type { JsonRecord } from "#base/json";
import { isValidArrayOf } from "#forms/definition";
import {
  ACL_SORT_FIELDS,
  FORM_SORT_FIELDS,
  isValidActionType,
  isValidSortBy,
  isValidStatus,
  isValidThemeName,
  type SortFields,
  THEME_SORT_FIELDS,
} from "../form-client-utils.ts";
import { UI_COMPONENT_SCHEMA_ID } from "../records.ts";
import {
  absent,
  all,
  boolean,
  check,
  element,
  labels,
  type Members,
  mapOf,
  nonEmptyString,
  notWith,
  number,
  object,
  optional,
  type Problem,
  permits,
  type Rule,
  rule,
  schema,
  string,
} from "./rules.ts";

export * from "./config-checks.ts";

const parameters = (members: Parameters<typeof object>[0]) => check(object(members));

const text = optional(string);
const flag = optional(boolean);
const count = optional(number);
const newName = optional(nonEmptyString);
const status = optional(isValidStatus);
const draft = { localReference: nonEmptyString };
const host = { htmlElementId: element };

const paging = (fields: SortFields) => ({
  size: count,
  offset: count,
  sortBy: optional((sortBy) => isValidSortBy(sortBy, fields)),
});

// Forms

const localizations = mapOf(object({ displayName: text, description: text }));
const formSettings = {
  versionLabels: optional(labels),
  defaultLocale: text,
  localizations: optional(localizations),
};
const formFilter = { namespace: text, name: text, versionLabel: text };

const formIdentity = object(({ definitionId, versionId }): Members => {
  const version: Members = versionId === undefined ? {} : { versionId: nonEmptyString };
  if (definitionId === undefined) return { ...version, namespace: nonEmptyString, name: nonEmptyString };
  const names: Members = versionId === undefined ? { namespace: absent, name: absent } : {};
  return { ...version, definitionId: nonEmptyString, ...names };
});

export const isValidForm = check(formIdentity);
export const isFormLocalizations = check(localizations, "localizations");

export const isFormCreateParameters = parameters({
  namespace: nonEmptyString,
  name: nonEmptyString,
  displayName: nonEmptyString,
  description: string,
  schema,
  ...formSettings,
  currentLocale: text,
  gridColumnCount: count,
  formColumnCount: count,
  aclLocalReference: text,
});

export const isFormUpdateParameters = parameters({
  ...draft,
  form: object({
    namespace: newName,
    name: newName,
    displayName: newName,
    description: text,
    schema: optional(schema),
    ...formSettings,
    aclLocalReference: text,
  }),
});

export const isFormLoadParameters = check(
  all(
    formIdentity,
    object(({ versionId }) => ({
      versionLabel: versionId === undefined ? text : notWith("versionId"),
      status: versionId === undefined ? status : notWith("versionId"),
      locale: text,
      readOnly: flag,
    })),
  ),
);

export const isFormLoadVersionParameters = parameters({
  definitionId: nonEmptyString,
  versionId: nonEmptyString,
  locale: text,
});

export const isFormListLocalParameters = parameters(formFilter);

const remoteList = (fields: SortFields) =>
  parameters({ ...formFilter, status, locale: text, ...paging(fields) });

export const isFormListRemoteParameters = remoteList(FORM_SORT_FIELDS);
export const isThemeListRemoteParameters = remoteList(THEME_SORT_FIELDS);

export const isFormPublishParameters = parameters(({ definitionId }) =>
  definitionId === undefined
    ? draft
    : { localReference: notWith("definitionId"), definitionId: nonEmptyString },
);

export const isFormDeleteRemoteParameters = check(
  all(
    formIdentity,
    object(({ versionId }) => ({
      force: flag,
      deleteLocal: flag,
      allVersions: versionId === undefined ? flag : notWith("versionId"),
    })),
    object(({ allVersions }) => ({
      force: rule((force) => force === true || !allVersions, "be true if allVersions is true"),
    })),
  ),
);

export const isFormDeleteLocalParameters = parameters({ ...draft, deleteRemote: flag, force: flag });

export const isFormImportParameters = parameters({
  form: object({
    schemaId: rule((id) => id === UI_COMPONENT_SCHEMA_ID, `be ${UI_COMPONENT_SCHEMA_ID}`),
    data: object(),
  }),
  namespace: newName,
  name: newName,
  saveForm: flag,
});

const schemaList = optional(rule((value) => isValidArrayOf(value, "object"), "be an array of objects"));
const otherSchemas = {
  additionalSchemas: schemaList,
  formSchema: optional(object()),
  additionalFormSchemas: schemaList,
};

/** The `data` of an imported file, under the namespace and name that it will have. */
export const isImportedForm = check(
  object({
    namespace: nonEmptyString,
    name: nonEmptyString,
    ...formSettings,
    defaultLocale: nonEmptyString,
    content: object({ ...otherSchemas, localizations: optional(mapOf(object(otherSchemas))) }),
  }),
  "form.data",
);

export const isFormGetParameters = parameters(draft);
export const isFormSaveParameters = parameters({ ...draft, replacedUpdateTime: newName, asNew: flag });
export const isFormDeleteParameters = parameters(draft);
export const isFormExportParameters = parameters(draft);
export const isFormGetIncludedFieldsParameters = parameters(draft);

// Designers and rendered forms

const themed =
  (members: (themeName: Rule) => Members) =>
  (value: unknown, supportedThemes: JsonRecord): Problem =>
    parameters(members((name) => isValidThemeName(name, supportedThemes)))(value);

export const isFormEditParameters = themed((themeName) => ({
  ...draft,
  ...host,
  themeName: optional(themeName),
}));

export const isFormRenderParameters = themed((themeName) => ({
  ...draft,
  ...host,
  runtimeInstanceId: newName,
  formData: optional(object()),
  themeName: optional(themeName),
  isDisabled: flag,
  isReadOnly: flag,
  useFormLocale: flag,
  locale: newName,
  isMasked: flag,
}));

export const isDesignerConfiguration = parameters({ designer: optional(object()) });
export const isFormSetRuntimeThemeParameters = themed((themeName) => ({ ...host, themeName }));
export const isFormSetRuntimeLocaleParameters = parameters({ ...host, locale: nonEmptyString });
export const isFormSetDesignerLocaleParameters = parameters({ ...host, locale: nonEmptyString });
export const isFormSetDisabledParameters = parameters({ ...host, isDisabled: boolean });
export const isFormSetReadOnlyParameters = parameters({ ...host, isReadOnly: boolean });
export const isFormSetParameters = parameters({ ...host, displayName: text });
export const isFormResetParameters = parameters({ ...host, timestamp: text });
export const isFormDisposeDesignerParameters = parameters(host);
export const isFormDisposeRuntimeParameters = parameters(host);

export const isFormGetDataParameters = parameters({
  ...host,
  keepMissingFields: flag,
  validateMissingFields: flag,
  triggerFormValidation: flag,
  keepMaskedValues: boolean,
});

export const isFormSetDataParameters = parameters({
  ...host,
  formData: object(),
  keepCurrentFormData: flag,
  ignoreSchemaDefaults: flag,
});

export const isFormActionDispatchParameters = parameters(({ htmlElementId }) => ({
  ...(htmlElementId === undefined ? draft : { ...host, localReference: notWith("htmlElementId") }),
  type: isValidActionType,
  propertyPath: nonEmptyString,
  repeatIndex: count,
  errorMessage: text,
}));

// ACLs

const aclFilter = { name: text, shared: flag };
const aclSettings = object({
  name: newName,
  description: text,
  displayName: text,
  permits: optional(permits),
});

const aclIdentity = object(({ id, name, shared }): Members => {
  if (id !== undefined) return { id: nonEmptyString, name: notWith("id"), shared: notWith("id") };
  if (name !== undefined) return { name: nonEmptyString, shared: flag };
  return shared === undefined ? {} : { shared: boolean, name: nonEmptyString };
});

export const isValidAcl = check(aclIdentity);
export const isAclLoadParameters = check(aclIdentity);
export const isAclDeleteRemoteParameters = check(all(aclIdentity, object({ deleteLocal: flag })));
export const isAclDeleteLocalParameters = parameters({ ...draft, deleteRemote: flag });
export const isAclSaveParameters = parameters(draft);
export const isAclListLocalParameters = parameters(aclFilter);
export const isAclListRemoteParameters = parameters({ ...aclFilter, ...paging(ACL_SORT_FIELDS) });
export const isAclUpdateDefinition = check(aclSettings);
export const isAclUpdateParameters = parameters({ ...draft, acl: aclSettings });

export const isAclCreateParameters = parameters({
  name: nonEmptyString,
  shared: flag,
  description: text,
  displayName: text,
  permits,
});
