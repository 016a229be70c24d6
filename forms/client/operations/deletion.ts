/** Deleting forms. A draft goes only after the service has deleted what it was asked to. */
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, requireValid } from "../context.ts";
import type { DeleteLocalParameters, DeleteRemoteFormParameters, DraftParameters } from "../parameters.ts";
import { FORM_NOT_FOUND, ignoring, statusOf } from "../service/errors.ts";
import { DraftRegistry } from "../store/draft-registry.ts";
import { resolveDefinitionId } from "./remote-forms.ts";

const task = "delete a remote form";

/** Also deletes the draft's version on the service, unless that is published. */
export async function deleteForm(context: ClientContext, parameters: DraftParameters): Promise<void> {
  requireValid("form delete", ParameterValidator.isFormDeleteParameters(parameters));
  await deleteDraftAfter(context, parameters.localReference, async (id, versionId) => {
    const service = context.requireService(task);
    const version = await service.getFormByVersionId(id, versionId).catch(ignoring(FORM_NOT_FOUND));
    if (version && version.status !== "PUBLISHED")
      await service.deleteFormByVersionId(id, versionId, { ignoreNotFound: true });
  });
}

export async function deleteLocalForm(
  context: ClientContext,
  parameters: DeleteLocalParameters,
): Promise<void> {
  requireValid("form delete local", ParameterValidator.isFormDeleteLocalParameters(parameters));
  const { localReference, deleteRemote, force } = parameters;
  await deleteDraftAfter(context, localReference, async (id, versionId) => {
    if (!deleteRemote) return;
    const service = context.requireService(task);
    await service.deleteFormByVersionId(id, versionId, { force, ignoreNotFound: true });
  });
}

/** Forms of which a deletion was sent, but neither confirmed nor refused. */
const unconfirmed = new Set<string>();

/**
 * Deletes the given version, all versions, or else the newest. When that is repeated after a lost answer, what isn't
 * found counts as deleted.
 */
export async function deleteRemoteForm(context: ClientContext, parameters: DeleteRemoteFormParameters) {
  requireValid("form delete remote", ParameterValidator.isFormDeleteRemoteParameters(parameters));
  const service = context.requireService(task);
  const { versionId, allVersions = false, force, deleteLocal = true } = parameters;
  const id = await resolveDefinitionId(service, parameters);
  const ignoreNotFound = unconfirmed.has(id);
  const listVersions = () =>
    service.getFormVersionIds(id, allVersions).catch(ignoring(ignoreNotFound && FORM_NOT_FOUND));
  const versionIds = versionId ? [versionId] : ((await listVersions()) ?? []);
  const drafts = (deleteLocal ? await context.formsIndexedDb.getAllForms() : []).filter(
    ({ data }) => data.id === id && (allVersions || versionIds.includes(data.versionId ?? "")),
  );
  for (const { localRef } of drafts) await context.withDraft(localRef, async () => requireClosed(localRef));
  unconfirmed.add(id);
  for (const version of versionIds) {
    await service.deleteFormByVersionId(id, version, { force, ignoreNotFound }).catch((error) => {
      // A gateway's answer doesn't tell whether the service has carried out the deletion.
      if (![undefined, 502, 504].includes(statusOf(error))) unconfirmed.delete(id);
      throw error;
    });
  }
  unconfirmed.delete(id);
  for (const { localRef } of drafts) await context.withDraft(localRef, () => deleteDraft(context, localRef));
}

/** `deleteVersion` runs for a draft that the service has a version of. */
function deleteDraftAfter(
  context: ClientContext,
  localRef: string,
  deleteVersion: (id: string, versionId: string) => Promise<void>,
): Promise<void> {
  return context.withDraft(localRef, async () => {
    const { id, versionId } = (await context.formsIndexedDb.getForm(localRef)).data;
    requireClosed(localRef);
    if (id && versionId) await deleteVersion(id, versionId);
    await deleteDraft(context, localRef);
  });
}

async function deleteDraft(context: ClientContext, localRef: string): Promise<void> {
  await context.formsIndexedDb.deleteForm(localRef);
  context._formDefinition.delete(localRef);
}

function requireClosed(localRef: string): void {
  if (DraftRegistry.isDesignerForm(localRef) !== undefined)
    throw new Error("Unable to delete form - the form is currently open in UI Designer");
}
