import { type JsonRecord, readList, readText } from "#base/json";
import { copyVersion } from "./files.ts";
import { isContainer, type MigrationItem } from "./items.ts";
import { type Job, newJob, type Run } from "./job.ts";
import { listChildren, listRelations, listRoot } from "./listings.ts";
import { copyObject, createLinks } from "./objects.ts";
import { objectPath } from "./paths.ts";
import { copyRelation } from "./relations.ts";
import { copyRendition } from "./renditions.ts";
import type { RequestResult } from "./requests.ts";
import { StepFailure } from "./side.ts";
import { copyCase, finishOrphanLocations, resolveOrphanLocations } from "./workspaces.ts";

/** Seconds before an item is tried again whose call didn't get through. When the last try fails, the run stops. */
const retryDelays = [10, 30, 60];

/** The steps by category. A file has none: it is copied through its versions. */
const copySteps: Record<string, (job: Job, object: JsonRecord) => Promise<void>> = {
  case: copyCase,
  file: async () => {},
  version: copyVersion,
  rendition: copyRendition,
  relation: copyRelation,
};

/**
 * Walks the tree twice, for folders and cases and then for all else, so that every link finds its folder.
 * Relations come last. Finished items are passed over.
 */
export async function walk(run: Run): Promise<void> {
  const { state, items } = run;
  reopenFailedItems(run);
  const topLevel = (wantsRelations: boolean) =>
    items.childrenOf("").filter(({ category }) => (category === "relation") === wantsRelations);
  for (const folderOnly of [true, false]) {
    state.folderOnly = folderOnly;
    state.currentId = -1;
    await listRoot(run);
    for (const item of topLevel(false)) await visit(run, item);
  }
  state.currentId = -1;
  if (!state.gotRelations) await listRelations(run);
  for (const item of topLevel(true)) await visit(run, item);
  state.currentId = -1;
  await finishOrphanLocations(run);
}

function reopenFailedItems({ state, items }: Run): void {
  const failed = state.objectsArray.filter(({ status }) => status === "ERROR");
  if (failed.length === 0) return;
  // What lies below a failed item is still unknown, and may be an end of a relation.
  state.gotRelations = false;
  const leftOut = state.objectsArray.filter(({ category, newId }) => category === "relation" && !newId);
  for (const item of [...failed, ...leftOut]) {
    if (item.status === "PENDING") continue;
    const changes = { status: "PENDING", failure: undefined, skipped: false } as const;
    items.updateItem(item, changes, "Trying again.");
  }
}

async function visit(run: Run, item: MigrationItem): Promise<void> {
  const { folderOnly } = run.state;
  if (folderOnly && !isContainer(item)) return;
  if (item.status === "PENDING" || item.status === "READ") await attempt(run, item, copy);
  const isListed = item.listed === "all" || (folderOnly && item.listed === "folders");
  if (item.status === "CREATED" && !isListed) await attempt(run, item, listChildren);
  if (item.status !== "CREATED") return;
  for (const child of run.items.childrenOf(item.indent)) await visit(run, child);
  if (!folderOnly && item.writeLinks.length > 0) await attempt(run, item, createLinks);
}

/** Does a piece of an item's work. A failure ends the item, not the walk; an outage of the network is waited out. */
async function attempt(run: Run, item: MigrationItem, work: (job: Job) => Promise<void>): Promise<void> {
  const { state, items, signal, source, destination } = run;
  for (let tries = 0; ; tries++) {
    signal.throwIfAborted();
    state.currentId = items.indexOf(item.indent);
    showStatus(run, `Copying ${item.name || item.objectId}`);
    try {
      return await work(newJob(run, item));
    } catch (error) {
      if (!(error instanceof StepFailure)) throw error;
      // Otherwise other calls have got through since the last try, so the item itself is the reason.
      const isOutage = source.unreachableCount + destination.unreachableCount > tries;
      const delay = retryDelays[tries];
      if (error.result?.isUnreachable && isOutage && delay) {
        items.updateItem(item, {}, error.description);
        showStatus(run, `The connection is lost. Trying again in ${delay} seconds.`);
        await waitToRetry(run, delay);
        continue;
      }
      items.updateItem(item, { status: "ERROR", failure: error.description }, error.message);
      if (error.result) item.log.push(error.result.reason);
      if (!error.result?.isUnreachable || !isOutage) return;
      throw new StepFailure(stopReason(source.unreachableCount > 0, error.result), error.result);
    }
  }
}

const showStatus = ({ state }: Run, message: string): void =>
  state.envConfigRead.currentStatusCallback?.({ message });

/** A stop ends the wait. */
async function waitToRetry({ pause, signal }: Run, seconds: number): Promise<void> {
  const stopped = new Promise((resolve) => signal.addEventListener("abort", resolve, { once: true }));
  await Promise.race([pause(seconds * 1000), stopped]);
}

function stopReason(isSource: boolean, result?: RequestResult): string {
  if (result?.status !== 401) return "Stopped, since the connection is lost. Continue when it is back.";
  return isSource
    ? "Stopped, since your session has ended. Sign in again, then continue."
    : "Stopped, since the destination refuses the sign-in. Connect to it again, then continue.";
}

async function copy(job: Job): Promise<void> {
  const object = await readSourceObject(job);
  job.state.currentObject = object;
  job.update({ status: "READ", links: readList(object.linked_parent_folder_ids).map(readText) });
  await (copySteps[job.item.category] ?? copyObject)(job, object);
  await resolveOrphanLocations(job);
  job.update({ status: "CREATED" });
}

async function readSourceObject({ item, source, log }: Job): Promise<JsonRecord> {
  const { objectId, category, type, name, traits } = item;
  if (category === "rendition") {
    return {
      id: objectId,
      name,
      rendition_type: item.renditionType,
      mime_type: item.mimeType,
      content_size: item.contentSize ?? 0,
      blob_id: item.blobId,
      source: item.source || null,
      ...(traits && { traits }),
    };
  }
  const url = source.url(objectPath(category === "version" ? "file" : category, type, objectId));
  log(`Reading the object from ${url}`);
  return source.call(url, `Error: Cannot read object from cms, current url: ${url}`);
}
