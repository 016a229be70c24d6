/** The operations on form drafts that need no service. */
import {
  ControlConfigBuilder,
  deepCopy,
  type FormDefinition,
  getMember,
  isEqualObjects,
} from "#forms/definition";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, requireValid } from "../context.ts";
import { findSupportedLocale } from "../locales.ts";
import type {
  CreateFormParameters,
  DraftParameters,
  FormFilter,
  FormSettings,
  UpdateFormParameters,
} from "../parameters.ts";
import { getPersonalizationLocale, setPersonalizationLocale } from "../personalization.ts";
import { mapFormDefinitionToFormMetadata, pick, toExportFile } from "../records.ts";
import { preprocessSchemaDefinition } from "../schema/preprocessor.ts";
import { generateUIDesignDef } from "../schema/scaffold.ts";
import { getModelSchemas, modifyFormDefinition } from "../schema/schema-change.ts";
import { requireUsableForm } from "../schema/stored-form.ts";
import { withDraftLock } from "../store/draft-locks.ts";
import { DraftRegistry } from "../store/draft-registry.ts";

/**
 * Replaces a draft of the same namespace and name. A client with `confirmReplaceDraft` asks first if that has unsaved
 * changes, and gives the reference of a draft that the user wants to keep.
 */
export async function createForm(context: ClientContext, parameters: CreateFormParameters): Promise<string> {
  requireValid("form create", ParameterValidator.isFormCreateParameters(parameters));
  const { supportedLocales, defaultLocale, currentLocale } = context.localeDefinition;
  const definition = preprocessSchemaDefinition(parameters.schema);
  if (!definition) throw new Error("Invalid form schema");
  const {
    design,
    designSchemaId,
    localizations: texts,
  } = generateUIDesignDef(definition, supportedLocales, parameters);
  const overlays = definition.localizations ?? {};
  const localizations = Object.keys({ ...overlays, ...texts }).map((locale) => [
    locale,
    { ...getModelSchemas(overlays[locale] ?? null), ...(texts[locale] && { design: texts[locale] }) },
  ]);
  const { schema, additionalSchemas } = getModelSchemas(definition);
  if (!schema) throw new Error("Invalid form schema");
  const form: FormDefinition = {
    versionLabels: [],
    localizations: {},
    aclId: "",
    ...readSettings(parameters),
    defaultLocale: parameters.defaultLocale || defaultLocale,
    currentLocale: parameters.currentLocale || currentLocale,
    status: "DRAFT",
    content: {
      schema,
      ...(additionalSchemas && { additionalSchemas }),
      design,
      designSchemaId,
      localizations: Object.fromEntries(localizations),
    },
  };
  const kept = context.config.confirmReplaceDraft && (await findDraftToKeep(context, form));
  if (kept) return kept;
  const localRef = await storeForm(context, form, true);
  // In the locale of an earlier form, its first texts would become translations.
  if (parameters.currentLocale) setPersonalizationLocale(parameters.currentLocale);
  await reloadDesigner(context, localRef);
  return localRef;
}

export async function getForm(context: ClientContext, parameters: DraftParameters) {
  requireValid("form get", ParameterValidator.isFormGetParameters(parameters));
  return readDraft(context, parameters.localReference);
}

/** Oldest first. `resetForm` takes the timestamps. */
export async function listCheckpoints({ formsIndexedDb }: ClientContext, parameters: DraftParameters) {
  requireValid("form list checkpoints", ParameterValidator.isFormGetParameters(parameters));
  const checkpoints = await formsIndexedDb.getCheckpoints(parameters.localReference);
  return checkpoints.map(({ timestamp, displayName }) => ({ timestamp, displayName }));
}

export async function listLocalForms({ formsIndexedDb }: ClientContext, filter: FormFilter) {
  requireValid("form list local", ParameterValidator.isFormListLocalParameters(filter));
  const { namespace, name, versionLabel } = filter;
  return (await formsIndexedDb.getAllForms())
    .filter(({ data }) => (!namespace || data.namespace === namespace) && (!name || data.name === name))
    .filter(({ data }) => !versionLabel || data.versionLabels?.includes(versionLabel))
    .map(({ localRef, data }) => ({
      localRef,
      metadata: { ...mapFormDefinitionToFormMetadata(data), hasUnsavedChanges: data.hasUnsavedChanges },
    }));
}

export async function updateForm(context: ClientContext, parameters: UpdateFormParameters): Promise<string> {
  requireValid("form update", ParameterValidator.isFormUpdateParameters(parameters));
  const { localReference, form: settings, excludeEncryptedFields } = parameters;
  const definition = preprocessSchemaDefinition(settings.schema);
  if (settings.schema !== undefined && !definition) throw new Error("Invalid form schema");
  await requireFreeName(context, localReference, settings);
  let hasNewContent = false;
  const change = (draft: FormDefinition) => {
    const form = {
      ...deepCopy(requireUsableForm(draft)),
      ...readSettings(settings),
      hasUnsavedChanges: true,
    };
    if (definition) modifyFormDefinition(form, definition, excludeEncryptedFields);
    hasNewContent = !isEqualObjects(form.content, draft.content);
    return deepCopy(form);
  };
  const { data } = await withDraftLock(localReference, () =>
    context.formsIndexedDb.modifyForm(localReference, change),
  );
  context._formDefinition.set(localReference, data);
  if (hasNewContent) await reloadDesigner(context, localReference);
  return localReference;
}

export async function exportForm(context: ClientContext, parameters: DraftParameters) {
  requireValid("form export", ParameterValidator.isFormExportParameters(parameters));
  return toExportFile((await readDraft(context, parameters.localReference)).data);
}

/**
 * With the last change in its designer: a click on a host's "Save" ends an entry that reaches the draft only later. What
 * is being typed stays out, since hosts also read the draft after each change, while the user types on.
 */
export async function readDraft(context: ClientContext, localReference: string) {
  for (const { localRef, element } of context.designerEventListeners.values())
    if (localRef === localReference) await element.reportPendingChanges(false);
  return context.formsIndexedDb.getForm(localReference);
}

/** Stores a whole record as the draft of its namespace and name, and as that draft's working copy. */
export async function storeForm(context: ClientContext, form: FormDefinition, hasUnsavedChanges: boolean) {
  const currentLocale = form.currentLocale || form.defaultLocale || context.localeDefinition.currentLocale;
  const draft = deepCopy({ ...form, currentLocale, hasUnsavedChanges });
  const replaced = await context.formsIndexedDb.findForm(draft);
  const save = () => context.formsIndexedDb.saveForm(draft);
  const localRef = await (replaced ? withDraftLock(replaced.localRef, save) : save());
  context._formDefinition.set(localRef, draft);
  return localRef;
}

/** With a timestamp, the checkpoint of that time. Fails when the design or the schema is invalid. */
export async function readUsableDraft(context: ClientContext, localRef: string, timestamp?: string) {
  return requireUsableForm((await context.formsIndexedDb.getForm(localRef, timestamp)).data);
}

/** The reference of the form's draft, if it has unsaved changes that the user wants to keep. */
export async function findDraftToKeep(
  context: ClientContext,
  form: FormDefinition,
): Promise<string | undefined> {
  const draft = await context.formsIndexedDb.findForm(form);
  if (!draft) return undefined;
  const { localRef, data } = draft;
  // Without automatic saving, a designer's changes are only in the working copy.
  const isOpen = DraftRegistry.isDesignerForm(localRef) !== undefined;
  const workingCopy = isOpen ? context._formDefinition.get(localRef) : undefined;
  if (!data.hasUnsavedChanges && !workingCopy?.hasUnsavedChanges) return undefined;
  const { confirmReplaceDraft } = context.config;
  if (!confirmReplaceDraft) throw new Error("Unable to load form - its local draft has unsaved changes");
  // A draft that another window has open can't be replaced, so the load fails without the question.
  const ask = async () => confirmReplaceDraft(mapFormDefinitionToFormMetadata(data));
  return (await withDraftLock(localRef, ask)) ? undefined : localRef;
}

/** Shows the working copy anew: a designer that kept the old content would write it back with its next change. */
export async function reloadDesigner(context: ClientContext, localRef: string): Promise<void> {
  const hostId = DraftRegistry.isDesignerForm(localRef);
  if (hostId === undefined) return;
  await context.enqueue(hostId, async () => {
    const listeners = context.designerEventListeners.get(hostId);
    const form = context._formDefinition.get(localRef);
    // The host may have gone on to another draft meanwhile.
    if (!form || listeners?.localRef !== localRef) return;
    chooseDesignerLocale(context, form);
    listeners.shownForm = deepCopy(form);
    await listeners.element.resetForm(form);
  });
}

/**
 * The locale that the user chose last, in any form, counts where this form has texts in it. Elsewhere a changed label
 * would become a translation, and the form's readers would go on seeing the old one.
 */
export function chooseDesignerLocale({ localeDefinition }: ClientContext, form: FormDefinition): void {
  const chosen = getPersonalizationLocale();
  const locale = chosen && findSupportedLocale(localeDefinition, chosen);
  if (locale && (locale === form.defaultLocale || isTranslated(form, locale))) form.currentLocale = locale;
}

/** Data grids come with the title of their delete column in every locale, which is no translation of the form. */
function isTranslated({ content }: FormDefinition, locale: string): boolean {
  const texts = content.localizations?.[locale]?.design;
  return (content.design?.controls ?? []).some(
    ({ data }) => !ControlConfigBuilder.isDeleteColumn(data) && getMember(texts, data.id) !== undefined,
  );
}

/** The members of the record that the settings give. */
function readSettings(settings: FormSettings): Partial<FormDefinition> {
  const { versionLabels: labels, aclLocalReference: aclId, defaultLocale } = settings;
  return {
    ...pick(settings, ["namespace", "name", "displayName", "description", "localizations"]),
    ...(defaultLocale && { defaultLocale }),
    ...(aclId !== undefined && { aclId }),
    ...(labels !== undefined && {
      versionLabels: typeof labels === "string" ? labels.split(",").filter(Boolean) : labels,
    }),
  };
}

/** Of two drafts with one namespace and name, a load would replace either. */
async function requireFreeName({ formsIndexedDb }: ClientContext, localRef: string, settings: FormSettings) {
  const { namespace, name } = { ...(await formsIndexedDb.getForm(localRef)).data, ...readSettings(settings) };
  const other = await formsIndexedDb.findForm({ namespace, name });
  if (other && other.localRef !== localRef)
    throw new Error(
      `Unable to update form - another draft has the namespace ${namespace} and the name ${name}`,
    );
}
