import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { holdsValues } from "#shell/net";
import { copyAcl, copyRetention, warnOfMissingAcl } from "./access.ts";
import { mapPropertiesToDestination, sameValue } from "./definition-table.ts";
import { copyType, mapTraits, traitDefinitionSteps } from "./definitions.ts";
import type { MigrationItem } from "./items.ts";
import { create, type Job, resolveConflict, tryAccessStep, tryStep } from "./job.ts";
import { anyPath, caseChildrenPath, childrenPath, firstPage, pathOf, typePath } from "./paths.ts";
import { buildAuditRecord, whenSet } from "./payloads.ts";
import { requireSuccess, StepFailure } from "./side.ts";

const lookUpFailure = "Error: Cannot look for the object in the destination";

const unknownOwner = (email: unknown): string =>
  `The owner ${email} does not exist in the target repository, ignoring this email`;

/** Copies a folder, or an object without content. */
export async function copyObject(job: Job, object: JsonRecord): Promise<void> {
  const existing = await findExisting(job, object);
  if (existing && isTemplateFolder(job, existing)) job.update({ owned: true });
  if (existing && !resolveConflict(job, existing)) return warnOfMissingAcl(job, object, existing);
  const copy = existing ?? (await createObject(job, object, { parent_folder_id: destinationParent(job) }));
  await followUp(job, object, copy);
}

/** The id of the destination folder that receives the item. */
export function destinationParent({ item, items }: Job): string {
  const owner = item.category === "version" ? (items.parentOf(item) ?? item) : item;
  return items.parentOf(owner)?.newId ?? items.destinationId(owner.parentId) ?? "";
}

export const readCopy = ({ item, destination }: Job): Promise<JsonRecord> =>
  destination.call(anyPath(item.newId), "Error: Cannot read the object in the destination");

/** The item's copy after a change, whose answer may hold no more than the id. */
export const changedCopy = async (job: Job, answer: JsonRecord): Promise<JsonRecord> =>
  answer.category ? answer : readCopy(job);

/** The destination object that stands where the item belongs: by its node in a workspace, else by its name. */
export async function findExisting(
  job: Job,
  { category, name }: JsonRecord,
): Promise<JsonRecord | undefined> {
  const { item, items, destination } = job;
  if (item.newId) return readCopy(job);
  const parentId = destinationParent(job);
  const node = category === "folder" ? item.caseNode?.name : "";
  const path =
    items.parentOf(item)?.category === "case"
      ? caseChildrenPath("cms_case", parentId)
      : childrenPath(parentId, node ? undefined : readText(name));
  const candidates = (await destination.list(path, lookUpFailure)).filter(
    (other) => other.category === category && !items.isClaimed(readText(other.id)),
  );
  const nodeOf = (other: JsonRecord) => (category === "folder" ? readRecord(other.case_node).name : "");
  const found =
    candidates.find((other) => node && nodeOf(other) === node) ??
    candidates.find((other) => other.name === name && !nodeOf(other));
  // Somebody else may have made one of this name since an attempt whose answer was lost.
  if (found && item.owned && !(await isAsSent(job, found)))
    job.update({ owned: false }, `Found another object in the destination: ${readText(found.id)}`);
  const isRival = (other: MigrationItem) => other.parentId === item.parentId && other.name === name;
  if (found && !item.owned && items.unconfirmed().some(isRival))
    throw new StepFailure("Error: The copy of another object with this name must be finished first");
  return found;
}

/** Whether an object has the values and the content with which the item's copy was to be created. */
async function isAsSent({ item, destination }: Job, found: JsonRecord): Promise<boolean> {
  // A workspace's template has made it, with values of its own.
  if (found.category === "case") return true;
  const { description, properties, traits, renditions } = readRecord(item.createPayload);
  const blobsOf = (all: unknown) => readList(all).map((one) => readRecord(one).blob_id);
  const sent = blobsOf(renditions);
  if (sent.length > 0) {
    const stored = blobsOf(await destination.list(`${pathOf(found)}/contents`, lookUpFailure));
    return sent.every((id) => stored.includes(id));
  }
  const whole = await destination.call(pathOf(found), lookUpFailure);
  return holdsValues(whole, { description, properties, traits });
}

/** A new workspace comes with the folders of its template. */
function isTemplateFolder({ item, items }: Job, existing: JsonRecord): boolean {
  let above = items.parentOf(item);
  while (above && above.category !== "case") above = items.parentOf(above);
  return Boolean(above?.owned && readRecord(existing.case_node).name);
}

/** Name, properties and traits under the destination's names. Copies the definitions that these need. */
export async function objectFields(job: Job, object: JsonRecord) {
  const type = readText(object.type);
  await copyType(job, type);
  await traitDefinitionSteps(job, object);
  const properties = mapPropertiesToDestination(
    readRecord(object.properties),
    type,
    job.state.typeDefinitions,
  );
  return {
    ...whenSet(object, "name", "display_name", "description", "version_label"),
    properties: withoutPublicationId(job, properties),
    traits: mapTraits(job, object),
  };
}

/** Where the migration creates the publications, their ids aren't taken from the source. */
function withoutPublicationId({ options, state }: Job, properties: JsonRecord): JsonRecord {
  const { [state.envConfigWrite.viewerAttributeName]: _, ...others } = properties;
  return options.createViewer ? others : properties;
}

/** `placement` says where the object goes: its folder and content, or the ends of a relation. */
export async function createObject(job: Job, object: JsonRecord, placement: JsonRecord): Promise<JsonRecord> {
  const payload = { ...(await objectFields(job, object)), ...placement };
  const path = typePath(object.category, await copyType(job, readText(object.type)));
  job.log("Creating the object");
  const query = placement.renditions ? "?delete-source-fileid=true" : "";
  return changedCopy(job, await create(job, path + query, payload, "Error: Cannot create the object"));
}

/** The steps after an object was created or found: what creation can't set, and the audit record. */
export async function followUp(job: Job, object: JsonRecord, copy: JsonRecord): Promise<void> {
  await patchObject(job, copy, await buildPatch(job, object, copy), "source latest data");
  await tryAccessStep(job, () => copyAcl(job, object, copy));
  await tryStep(job, () => copyRetention(job, object, copy));
  if (job.item.updated) await tryStep(job, () => writeAuditRecord(job, object, copy));
  if (object.lock_owner) job.warn("The object is locked, but its lock is not copied");
}

/** What differs between an object and its copy. Values that only the copy has are cleared on an own copy alone. */
export async function buildPatch(job: Job, object: JsonRecord, copy: JsonRecord): Promise<JsonRecord> {
  const { properties, traits } = await objectFields(job, object);
  const changes = (wanted: JsonRecord, present: JsonRecord, depth: number): JsonRecord => {
    const keys = Object.keys(job.item.owned ? { ...present, ...wanted } : wanted);
    const changed = keys.flatMap((key) => {
      const [value = null, old = null] = [wanted[key], present[key]];
      // A trait instance is removed as a whole, and may be added without any values.
      if (depth === 0 || (depth === 1 && (value === null || old === null)))
        return sameValue(value, old) ? [] : [[key, value]];
      const inner = changes(readRecord(value), readRecord(old), depth - 1);
      return Object.keys(inner).length > 0 ? [[key, inner]] : [];
    });
    return Object.fromEntries(changed);
  };
  const parts = {
    properties: changes(properties, withoutPublicationId(job, readRecord(copy.properties)), 0),
    traits: changes(traits, readRecord(copy.traits), 2),
  };
  const { email, service_account } = readRecord(object.owner);
  const isUnknown = job.state.inexistentUsers.includes(readText(email));
  if (isUnknown) job.warn(unknownOwner(email));
  const hasOwner = !service_account && email && !isUnknown;
  return {
    ...(object.name !== copy.name && { name: object.name }),
    ...(readText(object.description) !== readText(copy.description) && { description: object.description }),
    ...(hasOwner && email !== readRecord(copy.owner).email ? { owner: email } : {}),
    ...Object.fromEntries(Object.entries(parts).filter(([, part]) => Object.keys(part).length > 0)),
  };
}

/** Sends nothing for an empty payload. An owner whom the destination doesn't know is left out. */
export async function patchObject(
  job: Job,
  copy: JsonRecord,
  payload: JsonRecord,
  what: string,
): Promise<void> {
  if (Object.keys(payload).length === 0) return;
  job.log(`Patching object with the ${what}`);
  const result = await job.destination.request(pathOf(copy), {
    method: "patch",
    body: payload,
    mayBeEmpty: true,
  });
  const { owner, ...others } = payload;
  if (result.error && owner && readText(readRecord(result.data).details).includes("Unknown identity")) {
    job.state.inexistentUsers.push(readText(owner));
    job.warn(unknownOwner(owner), `Warning: ${unknownOwner(owner)}, retrying`);
    return patchObject(job, copy, others, what);
  }
  requireSuccess(result, "Error: Cannot patch the object");
  job.update({ updated: true });
}

async function writeAuditRecord(job: Job, object: JsonRecord, copy: JsonRecord): Promise<void> {
  const { state, item, destination } = job;
  const path = `${pathOf(copy)}/history`;
  const failure = "Error: Cannot write the audit record";
  const record = buildAuditRecord(object, state.envConfigRead.tenantId, state.writeUserId, !item.owned);
  const events = job.isRetry ? await destination.list(`${path}?${firstPage}`, failure) : [];
  const isWritten = events.some((event) => Object.keys(record).every((key) => event[key] === record[key]));
  if (!isWritten) await destination.send(path, record, failure);
}

/** Links the item's copy into the copies of the folders that link to the source. */
export async function createLinks(job: Job): Promise<void> {
  const { item, items } = job;
  const copied = items.withSourceId(item.objectId);
  if (copied?.status !== "CREATED" || copied.skipped) return;
  for (const folderId of item.writeLinks) {
    const link = items.destinationId(folderId);
    const leftOut = `The link from the folder ${folderId} is left out, since that folder is not copied`;
    if (link) {
      await createLink(job, copied, link);
      job.withdraw(leftOut);
      job.update({ writeLinks: item.writeLinks.filter((id) => id !== folderId) });
    } else if (items.withSourceId(folderId)) {
      throw new StepFailure(`Error: Cannot create the link, the folder ${folderId} was not copied`);
    } else {
      job.warn(leftOut);
    }
  }
}

async function createLink(job: Job, { newId, owned }: MigrationItem, link: string): Promise<void> {
  job.log(`Creating link to ${link}`);
  const result = await job.destination.request(`${anyPath(newId)}/links`, {
    method: "post",
    body: { link },
    mayBeEmpty: true,
  });
  const isLinked = result.status === 412 && readRecord(result.data).errorCode === "INS_LINK_ALREADY_LINKED";
  if (isLinked && (owned || job.options.conflictResolution === "update")) return;
  requireSuccess(result, "Error: Cannot create the link");
}
