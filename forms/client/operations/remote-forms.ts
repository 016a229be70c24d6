/** Loading, saving, publishing and importing: the operations that keep drafts in step with the service. */
import { deepCopy, type FormDefinition, isEqualObjects, isNonEmptyString } from "#forms/definition";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, requireValid } from "../context.ts";
import type {
  DraftParameters,
  FormIdentity,
  ImportFormParameters,
  ListParameters,
  LoadFormParameters,
  LoadFormVersionParameters,
  PublishFormParameters,
  SaveFormParameters,
} from "../parameters.ts";
import {
  type FormMetadata,
  fromExportFile,
  mapFormDefinitionToFormMetadata,
  pick,
  serviceMembers,
  toExportFile,
} from "../records.ts";
import { generateUIRuntimeDef } from "../schema/scaffold.ts";
import { convertToCurrentForm, requireUsableForm } from "../schema/stored-form.ts";
import type { FormServiceClient } from "../service/form-service-client.ts";
import { mapFormDefinitionToFormServiceRequestV2 } from "../service/mapper.ts";
import { resolveServiceAclId, storeFetchedAcl } from "./acls.ts";
import { findDraftToKeep, readDraft, reloadDesigner, storeForm } from "./drafts.ts";

export interface ImportReport {
  isFormImportParametersValid: boolean;
  isFormServiceUrlInitialized: boolean;
  /** Importing the file wouldn't fail for what it holds. */
  isImportedFormValid?: boolean;
  remoteFormExists?: boolean;
  remoteFormStatus?: string;
  remoteFormUpdatedBy?: string;
  /** The client can render the service's form. */
  isFormImportAuthorized?: boolean;
  localFormExists?: boolean;
  localFormHasUnsavedChanges?: boolean;
  /** The draft says what the file says, as after an import that couldn't be saved. Replacing it loses nothing. */
  localFormIsSame?: boolean;
}

export async function listRemoteForms(context: ClientContext, parameters: ListParameters) {
  requireValid("form list remote", ParameterValidator.isFormListRemoteParameters(parameters));
  return context.requireService("list remote forms").listForms(parameters);
}

export async function loadForm(context: ClientContext, parameters: LoadFormParameters): Promise<string> {
  requireValid("form load", ParameterValidator.isFormLoadParameters(parameters));
  const service = context.requireService("load a form");
  const { versionId, versionLabel, status, readOnly } = parameters;
  // A draft gets all translations, since saving it replaces them all.
  const locale = readOnly ? parameters.locale : undefined;
  const id = await resolveDefinitionId(service, parameters);
  const form = convertToCurrentForm(
    await (versionId
      ? service.getFormByVersionId(id, versionId, locale)
      : service.getFormById(id, versionLabel, status, locale)),
  );
  if (readOnly) {
    const { currentLocale } = context.localeDefinition;
    return context.formsIndexedDb.addReadOnlyForm({ ...form, currentLocale, hasUnsavedChanges: false });
  }
  if (form.aclId)
    form.aclId = await storeFetchedAcl(context, await service.getAclById(form.aclId), "keep edits");
  const keptDraft = await findDraftToKeep(context, form);
  if (keptDraft) return keptDraft;
  const localRef = await storeForm(context, form, false);
  await reloadDesigner(context, localRef);
  return localRef;
}

export async function loadFormVersion(context: ClientContext, parameters: LoadFormVersionParameters) {
  requireValid("form version load", ParameterValidator.isFormLoadVersionParameters(parameters));
  const service = context.requireService("load a version of a form");
  const { definitionId, versionId } = parameters;
  const form = convertToCurrentForm(await service.getFormByVersionId(definitionId, versionId));
  return (await findDraftToKeep(context, form)) ?? storeForm(context, form, false);
}

/** The service's form, if it isn't the version that the draft began with. The service then refuses the draft. */
export async function findNewerForm(
  context: ClientContext,
  parameters: DraftParameters,
): Promise<FormMetadata | undefined> {
  requireValid("form find newer", ParameterValidator.isFormGetParameters(parameters));
  const service = context.requireService("look for a newer form");
  const { id, updateTime } = (await context.formsIndexedDb.getForm(parameters.localReference)).data;
  const stored = id ? await service.getFormById(id) : undefined;
  return stored && stored.updateTime !== updateTime ? mapFormDefinitionToFormMetadata(stored) : undefined;
}

/**
 * Fails, and leaves the draft as it is, when the service has a version that neither the draft nor `replacedUpdateTime`
 * knows.
 */
export async function saveForm(
  context: ClientContext,
  parameters: SaveFormParameters,
): Promise<FormMetadata> {
  requireValid("form save", ParameterValidator.isFormSaveParameters(parameters));
  const service = context.requireService("save a form");
  const { localReference, ...options } = parameters;
  return mapFormDefinitionToFormMetadata(
    await context.withDraft(localReference, () => sendDraft(context, service, localReference, options)),
  );
}

/** A draft's unsaved changes are saved first. */
export async function publishForm(context: ClientContext, parameters: PublishFormParameters) {
  requireValid("form publish", ParameterValidator.isFormPublishParameters(parameters));
  const service = context.requireService("publish a form");
  const { localReference, definitionId = "" } = parameters;
  if (!localReference) return mapFormDefinitionToFormMetadata(await service.publishForm(definitionId));
  return context.withDraft(localReference, async () => {
    const { data: draft } = await readDraft(context, localReference);
    if (!draft.id) throw new Error("Form must be saved before it is published");
    const saved = draft.hasUnsavedChanges ? await sendDraft(context, service, localReference) : draft;
    const published = await service.publishForm(draft.id, saved.updateTime).catch(async (error) => {
      const stored = await findArrivedForm(service, saved);
      if (stored?.status !== "PUBLISHED") throw error;
      return stored;
    });
    await recordAnswer(context, localReference, published);
    return mapFormDefinitionToFormMetadata(published);
  });
}

/** Says what an import would replace. It never fails. */
export async function preImportFormCheck(context: ClientContext, parameters: ImportFormParameters) {
  const report: ImportReport = {
    isFormImportParametersValid: !ParameterValidator.isFormImportParameters(parameters),
    isFormServiceUrlInitialized: Boolean(context.config.baseUrl),
  };
  if (!report.isFormImportParametersValid) return report;
  const form = readImportedForm(parameters);
  report.isImportedFormValid = succeeds(() => requireImportable(form));
  if (report.isFormServiceUrlInitialized) {
    const remote = await findRemoteForm(context.serviceClient, form).catch(() => undefined);
    report.remoteFormExists = remote !== undefined;
    if (remote)
      Object.assign(report, {
        remoteFormStatus: remote.status,
        remoteFormUpdatedBy: remote.updatedBy,
        isFormImportAuthorized: canRender(remote),
      });
  }
  const draft = await context.formsIndexedDb.findForm(form).catch(() => undefined);
  report.localFormExists = draft !== undefined;
  if (draft) {
    report.localFormHasUnsavedChanges = draft.data.hasUnsavedChanges;
    report.localFormIsSame =
      report.isImportedFormValid && hasSameContent(draft.data, convertToCurrentForm(form));
  }
  return report;
}

export async function importForm(context: ClientContext, parameters: ImportFormParameters): Promise<string> {
  requireValid("form import", ParameterValidator.isFormImportParameters(parameters));
  const service = context.requireService("import a form");
  const form = readImportedForm(parameters);
  requireImportable(form);
  const remote = await findRemoteForm(service, form);
  // An exported file names no ACL, and saving it must not open the service's form to everyone.
  if (remote) Object.assign(form, pick(remote, serviceMembers), { aclId: form.aclId || remote.aclId });
  const localReference = await storeForm(context, form, true);
  await reloadDesigner(context, localReference);
  if (parameters.saveForm !== false) await saveForm(context, { localReference });
  return localReference;
}

export async function resolveDefinitionId(
  service: FormServiceClient,
  identity: FormIdentity,
): Promise<string> {
  return identity.definitionId ?? service.getFormId(identity.namespace ?? "", identity.name ?? "");
}

async function sendDraft(
  context: ClientContext,
  service: FormServiceClient,
  localRef: string,
  { replacedUpdateTime, asNew }: Omit<SaveFormParameters, "localReference"> = {},
) {
  const draft = requireUsableForm((await readDraft(context, localRef)).data);
  // Saving never publishes: a change to a published form is a new draft version.
  const form = {
    ...draft,
    status: "DRAFT",
    aclId: await resolveServiceAclId(context, draft.aclId),
    updateTime: replacedUpdateTime ?? draft.updateTime,
    ...(asNew && { id: undefined, versionId: undefined, updateTime: undefined }),
  };
  const answer = await (form.id ? service.updateForm(form) : service.createForm(form)).catch(
    async (error) => {
      const stored = await findArrivedForm(service, form);
      if (!stored || stored.aclId !== form.aclId) throw error;
      return stored;
    },
  );
  await recordAnswer(context, localRef, answer, draft);
  return answer;
}

/**
 * After a failed write: the service's form, if that has changed and now equals `sent`. Then only an answer was lost,
 * and without the new `updateTime` every further write would be refused as stale.
 */
async function findArrivedForm(service: FormServiceClient, sent: FormDefinition) {
  const stored = await (sent.id ? service.getFormById(sent.id) : findRemoteForm(service, sent)).catch(
    () => undefined,
  );
  const bodyOf = (form: FormDefinition) =>
    mapFormDefinitionToFormServiceRequestV2({
      ...convertToCurrentForm(deepCopy(form)),
      status: "",
      aclId: "",
    });
  return stored && stored.updateTime !== sent.updateTime && isEqualObjects(bodyOf(stored), bodyOf(sent))
    ? stored
    : undefined;
}

/**
 * Writes the service's ids and times into the draft as it is now. What was changed while the request ran stays,
 * and stays unsaved.
 */
async function recordAnswer(
  context: ClientContext,
  localRef: string,
  answer: FormDefinition,
  sent?: FormDefinition,
) {
  const update = (form: FormDefinition): FormDefinition =>
    Object.assign(
      form,
      pick(answer, serviceMembers),
      sent && isSameForm(form, sent) && { hasUnsavedChanges: false },
    );
  // In the same step as the store's write, so that no later automatic save has the old ids.
  const workingCopy = context._formDefinition.get(localRef);
  if (workingCopy) update(workingCopy);
  await context.formsIndexedDb.modifyForm(localRef, update);
}

const isSameForm = (a: FormDefinition, b: FormDefinition): boolean =>
  a.aclId === b.aclId && hasSameContent(a, b);

const hasSameContent = (a: FormDefinition, b: FormDefinition): boolean =>
  isEqualObjects(toExportFile(a).data, toExportFile(b).data);

function readImportedForm(parameters: ImportFormParameters): FormDefinition {
  return { ...fromExportFile(parameters.form), ...pick(parameters, ["namespace", "name"]) };
}

async function findRemoteForm(service: FormServiceClient, { namespace, name }: FormDefinition) {
  const id =
    isNonEmptyString(namespace) && isNonEmptyString(name) && (await service.findFormId(namespace, name));
  return id ? service.getFormById(id) : undefined;
}

function requireImportable(form: FormDefinition): void {
  requireValid("form import", ParameterValidator.isImportedForm(form));
  requireUsableForm(convertToCurrentForm(form));
}

const canRender = (form: FormDefinition): boolean =>
  succeeds(() => generateUIRuntimeDef(requireUsableForm(convertToCurrentForm(form))));

function succeeds(check: () => unknown): boolean {
  try {
    check();
    return true;
  } catch {
    return false;
  }
}
