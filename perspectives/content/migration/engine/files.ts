/*
 * Brings one version of a file from the source to the destination, either as a new object, as a
 * next version of an existing series, or as an update of a counterpart already there. The
 * counterpart is looked up first, then the conflict setting decides, then content is downloaded
 * and stored before the call that refers to it. Viewer and markup steps come last, since they work
 * on the finished copy. Progress is kept on the job's item, so a retry resumes from its id and
 * ownership flag. Versions must run oldest first, because each one attaches to its predecessor's
 * copy.
 */
import { type JsonRecord, readText } from "#base/json";
import { warnOfMissingAcl } from "./access.ts";
import { create, type Job, resolveConflict, tryStep } from "./job.ts";
import { copyMarkups, copyPublishedMarkups } from "./markups.ts";
import {
  changedCopy,
  createObject,
  destinationParent,
  findExisting,
  followUp,
  objectFields,
  readCopy,
} from "./objects.ts";
import { downloadLinkOf, filePath, versionsPath } from "./paths.ts";
import { whenSet } from "./payloads.ts";
import type { FileContent } from "./requests.ts";
import { StepFailure } from "./side.ts";
import { hasContent, readCSS, writeCSS } from "./storage.ts";
import { createViewer, destinationViewerCleanupSteps, readPublication } from "./viewer.ts";

const updateFailure = "Error: Cannot update the object";

/** Stands for the download link of a file that a simulation hasn't stored. */
const simulatedLink = "https://css.invalid/v3/files/simulation/stream";

/** Copies one version of a file, with its publication and markups. */
export async function copyVersion(job: Job, version: JsonRecord): Promise<void> {
  const { item, items, options } = job;
  const previous = item.prevVersionId ? items.withSourceId(item.prevVersionId) : undefined;
  // A version goes on top of its predecessor's copy, so an unfinished predecessor fails this one
  // too. Without a known predecessor the version counts as the first of its series.
  if (previous && previous.status !== "CREATED")
    throw new StepFailure("Error: The version before this one was not copied");
  const existing = await findVersion(job, version, previous?.newId);
  // Under "skip" nothing is appended to a series that was there before. Taking over the
  // predecessor's id lets the following versions run into this same branch.
  if (!existing && previous?.skipped && options.conflictResolution === "skip") {
    job.update({ newId: previous.newId, skipped: true });
    return job.warn("The file exists in the destination, but without this version");
  }
  // False means "skip", which leaves only the ACL warning to give; "error" has already thrown
  // inside the call.
  if (existing && !resolveConflict(job, existing)) return warnOfMissingAcl(job, version, existing);
  // The service changes only latest versions.
  if (existing && !item.owned && !item.latest) return job.update({ skipped: true });

  const copy = existing
    ? await updateVersion(job, version, existing)
    : await createVersion(job, version, previous?.newId);
  job.update({ downloadLink: options.simulateOnly ? simulatedLink : downloadLinkOf(copy) });
  await followUp(job, version, copy);
  if (options.createViewer) await createViewer(job, copy);
  if (!options.includeMarkups) return;
  await copyMarkups(job, version);
  // A refusal by the service becomes a warning here, while an unreachable service still fails the
  // item.
  await tryStep(job, async () =>
    copyPublishedMarkups(job, await readPublication(job, job.source, item.objectId)),
  );
}

/** Versions correspond by their order, and the latest to the latest. */
async function findVersion(
  job: Job,
  version: JsonRecord,
  previousId?: string,
): Promise<JsonRecord | undefined> {
  const { item, items, destination } = job;
  // An earlier attempt has already settled the counterpart, so no search is needed. An empty id
  // forces the search below.
  if (item.newId) return readCopy(job);
  // A complete copy bears the name of the latest version.
  const name = item.owned ? item.name : items.parentOf(item)?.name;
  const seriesId = previousId ?? (await findExisting(job, { ...version, name }))?.id;
  if (!seriesId) return undefined;
  const all = await destination.list(
    versionsPath(seriesId, "asc"),
    "Error: Cannot list the versions in the destination",
  );
  // Without a previous id findIndex gives -1, so the slice starts at 0 and keeps the whole list.
  // With v1, v2, v3 and previous v1, v2 and v3 remain: the latest item takes v3, an intermediate
  // one v2. With previous v3 nothing remains, and a new version is created.
  const later = all.slice(all.findIndex(({ id }) => id === previousId) + 1);
  return item.latest ? later.at(-1) : later[0];
}

async function createVersion(job: Job, version: JsonRecord, previousId?: string): Promise<JsonRecord> {
  // The definitions come first, so that no content is uploaded for an object that can't be created.
  const fields = await objectFields(job, version);
  const renditions = await uploadPrimary(job, version, await readPrimary(job, version));
  if (!previousId)
    return createObject(job, version, { parent_folder_id: destinationParent(job), renditions });
  job.log("Creating the next version");
  const payload = { ...fields, renditions };
  // The shared create step marks the item as owned before sending, so a retry after a lost answer
  // recognises the version as its own.
  return changedCopy(job, await create(job, nextVersionPath(previousId), payload, updateFailure));
}

/** Other content makes a new version. With the same content, the publication and the markups are replaced. */
async function updateVersion(job: Job, version: JsonRecord, existing: JsonRecord): Promise<JsonRecord> {
  // An owned object already got its content from the creating call, so nothing is downloaded or
  // compared again.
  if (job.item.owned) {
    job.update({ updated: true, primaryFileName: job.item.primaryFileName ?? job.item.name });
    return existing;
  }
  const file = await readPrimary(job, version);
  if (!(await hasContent(job, existing, downloadLinkOf(existing), file)))
    return updateContent(job, version, existing, file);
  job.update({ downloadLink: downloadLinkOf(existing) });
  await destinationViewerCleanupSteps(job, existing);
  return existing;
}

async function updateContent(
  job: Job,
  version: JsonRecord,
  existing: JsonRecord,
  file: FileContent,
): Promise<JsonRecord> {
  // The fields are awaited before the upload starts, which keeps the same order as for a new
  // version.
  const payload = {
    ...(await objectFields(job, version)),
    renditions: await uploadPrimary(job, version, file),
  };
  job.log("Updating object with the new content blob");
  // Should the answer get lost, the next attempt must look for the latest version again.
  job.update({ newId: "" });
  // The id comes from the existing object because the item's own was just cleared.
  const answer = await job.destination.post(nextVersionPath(existing.id), payload, updateFailure);
  job.update({ newId: readText(answer.id), updated: true });
  return changedCopy(job, answer);
}

const nextVersionPath = (id: unknown): string => `${filePath(id)}/nextVersion?delete-source-fileid=true`;

async function readPrimary(job: Job, version: JsonRecord): Promise<FileContent> {
  const link = downloadLinkOf(version);
  if (!link) throw new StepFailure("Error: The file has no content");
  const file = await readCSS(job, link, version);
  job.update({ primaryFileName: file.fileName });
  return file;
}

async function uploadPrimary(job: Job, version: JsonRecord, file: FileContent): Promise<JsonRecord[]> {
  const content = await writeCSS(job, "primary", file);
  // Later spreads win, so a mime_type taken from the source version replaces one that the stored
  // content brings.
  return [{ name: file.fileName, rendition_type: "primary", ...content, ...whenSet(version, "mime_type") }];
}
