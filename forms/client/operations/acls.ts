/** Access-control lists are kept as drafts, like forms. A form draft names its ACL by the local reference. */
import { deepCopy, isEqualObjects } from "#forms/definition";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, requireValid } from "../context.ts";
import type {
  AclFilter,
  AclIdentity,
  AclSettings,
  CreateAclParameters,
  DeleteLocalParameters,
  DeleteRemoteAclParameters,
  DraftParameters,
  Paging,
  UpdateAclParameters,
} from "../parameters.ts";
import { type AclDefinition, newLocalReference, pick, toAclMetadata } from "../records.ts";
import { FormClientError } from "../service/errors.ts";

const deleteTask = "delete a remote ACL";

/**
 * Stores a draft and sends nothing. The draft has no `id`, by which `saveAcl` later knows that the
 * service has to create it.
 */
export async function createAcl({ aclsIndexedDb }: ClientContext, parameters: CreateAclParameters) {
  requireValid("ACL create", ParameterValidator.isAclCreateParameters(parameters));
  const { name, permits, shared = false } = parameters;
  // The settings come after `permits`, so their deep copy replaces the caller's own object.
  const acl = { name, permits, ...readSettings(parameters), shared, hasUnsavedChanges: true };
  return aclsIndexedDb.saveAcl(newLocalReference(), acl);
}

/**
 * Takes over only what `readSettings` picks: an `id` or `shared` among the changes is ignored.
 */
export async function updateAcl({ aclsIndexedDb }: ClientContext, parameters: UpdateAclParameters) {
  requireValid("ACL update", ParameterValidator.isAclUpdateParameters(parameters));
  const changes = { ...readSettings(parameters.acl), hasUnsavedChanges: true };
  return (await aclsIndexedDb.modifyAcl(parameters.localReference, (acl) => ({ ...acl, ...changes })))
    .localRef;
}

/** Resolves with the ACL as the service has it now. */
export async function saveAcl(context: ClientContext, parameters: DraftParameters): Promise<AclDefinition> {
  requireValid("save ACL", ParameterValidator.isAclSaveParameters(parameters));
  const service = context.requireService("save a ACL");
  const { localReference } = parameters;
  return context.enqueue(localReference, async () => {
    // Read inside the queued task, so that what is sent is the draft at its turn, with an `id`
    // that an earlier save may have stored.
    const { data: sent } = await context.aclsIndexedDb.getAcl(localReference);
    const answer = await (sent.id ? service.updateAclById(sent) : service.createAcl(sent));
    // What was changed while the request ran stays, and stays unsaved.
    await context.aclsIndexedDb.modifyAcl(localReference, (draft) =>
      isEqualObjects(draft, sent) ? answer : { ...draft, ...pick(answer, ["id", "updateTime"]) },
    );
    return answer;
  });
}

export async function listLocalAcls({ aclsIndexedDb }: ClientContext, filter: AclFilter) {
  requireValid("ACL list local", ParameterValidator.isAclListLocalParameters(filter));
  const { name, shared } = filter;
  // An omitted `shared` lets both kinds through, while false selects those that aren't shared.
  return (await aclsIndexedDb.getAllAcls())
    .filter(({ data }) => (!name || data.name === name) && (shared === undefined || data.shared === shared))
    .map(({ localRef, data }) => ({ localReference: localRef, metadata: toAclMetadata(data) }));
}

export async function listRemoteAcls(context: ClientContext, parameters: AclFilter & Paging) {
  requireValid("ACL list remote", ParameterValidator.isAclListRemoteParameters(parameters));
  return context.requireService("list remote ACLs").listAcls(parameters);
}

/**
 * The id wins if both are given. The fetched ACL replaces an existing draft, including its unsaved
 * changes.
 */
export async function loadAcl(context: ClientContext, parameters: AclIdentity): Promise<string> {
  requireValid("ACL load", ParameterValidator.isAclLoadParameters(parameters));
  const service = context.requireService("load an ACL");
  const { id, name, shared } = parameters;
  if (id) return storeFetchedAcl(context, await service.getAclById(id));
  if (name) return storeFetchedAcl(context, await service.getAclByName(name, shared));
  throw new FormClientError("Either ACL id or name must be specified to load an ACL", "ACL_LOAD_ERROR");
}

export async function deleteLocalAcl(
  context: ClientContext,
  parameters: DeleteLocalParameters,
): Promise<void> {
  requireValid("ACL delete local", ParameterValidator.isAclDeleteLocalParameters(parameters));
  const { localRef, data } = await context.aclsIndexedDb.getAcl(parameters.localReference);
  // Comes before either deletion, so a refusal leaves both the draft and the service's ACL as they
  // were.
  await requireUnused(context, localRef, data);
  // A draft without an id has nothing to delete at the service. The service goes first: if it
  // fails, the draft is still there.
  if (parameters.deleteRemote && data.id)
    await context.requireService(deleteTask).deleteAclById(data.id, true);
  await context.aclsIndexedDb.delete(localRef);
}

export async function deleteRemoteAcl(context: ClientContext, parameters: DeleteRemoteAclParameters) {
  requireValid("ACL delete remote", ParameterValidator.isAclDeleteRemoteParameters(parameters));
  const service = context.requireService(deleteTask);
  const { name, shared, deleteLocal = true } = parameters;
  // Here the name wins over the id, the other way round than in `loadAcl`.
  const id = name ? (await service.getAclByName(name, shared)).id : parameters.id;
  if (!id)
    throw new FormClientError("Either ACL id or name must be specified to delete an ACL", "ACL_DELETE_ERROR");
  // With `deleteLocal: false` a draft is neither looked for nor checked for use, and it stays.
  const draft = deleteLocal ? await findDraft(context, id) : undefined;
  if (draft) await requireUnused(context, draft.localRef, draft.data);
  await service.deleteAclById(id);
  if (draft) await context.aclsIndexedDb.delete(draft.localRef);
}

/** Stores the service's ACL as its draft, and resolves with the draft's reference. */
export async function storeFetchedAcl(context: ClientContext, acl: AclDefinition, mode?: "keep edits") {
  const draft = await findDraft(context, acl.id);
  if (mode === "keep edits" && draft?.data.hasUnsavedChanges) return draft.localRef;
  // An existing draft keeps its local reference, because form drafts name their ACL by it.
  return context.aclsIndexedDb.saveAcl(draft?.localRef ?? newLocalReference(), acl);
}

/** For a form's `aclId`, which is a local reference or already the service's id. A new ACL is saved first. */
export async function resolveServiceAclId(context: ClientContext, aclId = ""): Promise<string | undefined> {
  const draft = await context.aclsIndexedDb.get(aclId);
  // What matches no draft is taken for the service's id and returned as it is.
  if (!draft) return aclId;
  // A draft that has an id isn't saved again here, even if it has unsaved changes.
  return draft.data.id ?? (await saveAcl(context, { localReference: aclId })).id;
}

async function findDraft({ aclsIndexedDb }: ClientContext, id: string | undefined) {
  // Drafts that were never saved have no id either. Without the check for undefined, a search
  // without an id would find the first of them.
  return (await aclsIndexedDb.getAllAcls()).find(({ data }) => id !== undefined && data.id === id);
}

/**
 * Asks by the local reference, since that is what form drafts hold; the error carries the
 * service's id and the name.
 */
async function requireUnused(
  context: ClientContext,
  localRef: string,
  { id, name }: AclDefinition,
): Promise<void> {
  if (!(await context.formsIndexedDb.isAclInUse(localRef))) return;
  const message = "Unable to delete ACL - the ACL is currently mapped to a form";
  throw new FormClientError(message, "ACL_DELETE_ERROR", { aclId: id, name });
}

/**
 * The fixed list keeps other keys of the input out of the draft, and the deep copy keeps later
 * changes to the caller's `permits` out.
 */
const readSettings = (settings: AclSettings): AclSettings =>
  deepCopy(pick(settings, ["name", "displayName", "description", "permits"]));
