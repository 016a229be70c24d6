/*
 * Turns listings of the source into items of the run. A container is listed for sub-folders while
 * `state.folderOnly` is set and for its other content while it isn't, so it takes one listing in
 * each pass to collect both. Files then lead to their versions, and versions to their renditions
 * if the options ask for them. The pages end in `items.add`, which gets the parent's key and a
 * position, so the place in a listing decides the order of the items. Relations are compared with
 * the items known by then, so they must be listed after the tree.
 */
import { type JsonRecord, readList, readNumber, readRecord, readText } from "#base/json";
import { isContainer, type NewItem } from "./items.ts";
import type { Job, Run } from "./job.ts";
import {
  caseChildrenPath,
  childrenPath,
  firstPage,
  objectPath,
  renditionsPath,
  typePath,
  versionsPath,
} from "./paths.ts";
import { type Page, requireSuccess } from "./side.ts";

/** The first positions in a key: objects sort after sub-folders, and relations after both. */
const firstObject = 5000;
/**
 * Relations have no parent item and share the empty parent key with the children of the root,
 * hence a range of their own: the third relation of the first page gets position 9002.
 */
const firstRelation = 9000;

/**
 * Gives a function, since the status is known only once a request has failed. For "relations" and
 * 403 the message ends in "the list of relations, status 403".
 */
const listFailure = (what: string) => (status: number) =>
  `Error: Could not get the list of ${what}, status ${status}`;

/**
 * Needs `readRootId`, which is set when the run starts. The root itself is no item, so its
 * children get the empty parent key.
 */
export async function listRoot(run: Run): Promise<void> {
  const pages = run.source.pages(
    childrenPath(run.state.readRootId),
    listFailure("objects inside the root folder"),
  );
  for await (const page of pages) onChildrenPage(run, "", page);
  // Set after the last page, so a listing that breaks off leaves the flag as it was.
  run.state.readInitFolders = true;
}

/** Adds what lies below an item and belongs to the present pass. */
export async function listChildren(job: Job): Promise<void> {
  const { item, state, options } = job;
  if (isContainer(item)) await listContainer(job);
  else if (item.category === "file") await listVersions(job);
  else if (item.category === "version" && options.includeRenditions) await listRenditions(job);
  // A listing that fails throws before this line, so `listed` then keeps its former value.
  job.update({ listed: state.folderOnly ? "folders" : "all" }, "Finished processing.");
}

/**
 * Reads the relations without regard to folders, as one paged listing, and leaves the choice to
 * `onRelationsPage`.
 */
export async function listRelations(run: Run): Promise<void> {
  const path = `${typePath("relation", "cms_relation")}?${firstPage}`;
  for await (const page of run.source.pages(path, listFailure("relations"))) onRelationsPage(run, page);
  run.state.gotRelations = true;
}

async function listContainer(job: Job): Promise<void> {
  const { category, type, objectId, indent } = job.item;
  const which = job.state.folderOnly ? "folders" : "all items";
  const isCase = category === "case";
  job.log(isCase ? "Listing workspace root." : `Listing folder children. (${which})`);
  const path = isCase ? caseChildrenPath(type, objectId) : childrenPath(objectId);
  // Counts the entries before `onChildrenPage` filters them, so a folder that holds nothing but
  // sub-folders doesn't count as empty in the second pass.
  let count = 0;
  for await (const page of job.source.pages(path, listFailure("objects inside the folder"))) {
    onChildrenPage(job, indent, page);
    count += page.entries.length;
  }
  if (count === 0 && !job.state.folderOnly) await warnOfDeletion(job);
}

/** The listing of a deleted folder is empty too. */
async function warnOfDeletion({ item, source, warn }: Job): Promise<void> {
  // Asks for the folder itself: 404 means that it is gone, success that it is merely empty, and
  // another failure stops the item, as neither is then known.
  const result = await source.request(objectPath(item.category, item.type, item.objectId));
  if (result.status === 404) warn("Deleted in the source during the migration, so its contents are missing");
  else requireSuccess(result, "Error: Cannot check whether the empty folder still exists");
}

async function listVersions(job: Job): Promise<void> {
  const { allVersions } = job.options;
  job.log("Listing file versions.");
  // Ascending order lets each version name the one before it. For a single version, descending
  // order puts the wanted one first.
  const path = versionsPath(job.item.objectId, allVersions ? "asc" : "desc");
  let previousId = "";
  for await (const page of job.source.pages(path, listFailure("versions for the file"))) {
    // Keeps the first entry and leaves the loop, so no further page is asked for. The predecessor
    // is "" because that version doesn't become an item.
    if (!allVersions) return void onVersionsPage(job, { ...page, entries: page.entries.slice(0, 1) }, "");
    previousId = onVersionsPage(job, page, previousId);
  }
}

/**
 * The item is a version here, and its id becomes the parent of the renditions in place of the
 * folder id from `commonFields`.
 */
async function listRenditions({ item, items, source, log }: Job): Promise<void> {
  log("Listing object renditions.");
  const renditions = await source.list(renditionsPath(item.objectId), listFailure("renditions for the file"));
  for (const [position, entry] of renditions.entries()) {
    const traits = readRecord(entry.traits);
    items.add(item.indent, position, {
      ...commonFields(entry),
      category: "rendition",
      type: readText(entry.rendition_type),
      parentId: item.objectId,
      renditionType: readText(entry.rendition_type),
      mimeType: readText(entry.mime_type),
      contentSize: readNumber(entry.content_size) ?? 0,
      blobId: readText(entry.blob_id),
      source: readText(entry.source),
      ...(Object.keys(traits).length > 0 && { traits }),
    });
  }
}

function onChildrenPage({ items, state }: Run, parent: string, { entries, offset }: Page): void {
  for (const [index, entry] of entries.entries()) {
    const fields = commonFields(entry);
    // Skipped entries still use up their index, so a position is the place in the whole listing.
    // In the second pass, entry 3 of a page with offset 100 gets 5000 + 100 + 3 = 5103, however
    // many folders stand before it.
    if (isContainer(fields) !== state.folderOnly) continue;
    const { id, case_model_strictness, type } = readRecord(entry.case_instance);
    const caseId = readText(id);
    items.add(parent, (state.folderOnly ? 0 : firstObject) + offset + index, {
      ...fields,
      caseId,
      writeLinks: readList(entry.linked_parent_folder_ids).map(readText),
      caseInstance: {
        id: caseId,
        case_model_strictness: readText(case_model_strictness),
        type: readText(type),
      },
      caseNode: { name: readText(readRecord(entry.case_node).name) },
    });
  }
}

/** Returns the id of the page's last version, to which the first of the next page refers. */
function onVersionsPage({ items, item }: Job, { entries, offset }: Page, previousId: string): string {
  let prevVersionId = previousId;
  for (const [index, entry] of entries.entries()) {
    items.add(item.indent, offset + index, {
      ...commonFields(entry),
      category: "version",
      prevVersionId,
      versionNo: readText(entry.version_no),
      latest: entry.latest === true,
    });
    // With v1 and v2 on one page and v3 on the next, the predecessors are "", v1 and v2. The last
    // one is right only because the caller hands the returned id to the next page.
    prevVersionId = readText(entry.id);
  }
  return prevVersionId;
}

/** The listing holds all relations of the subscription; those that touch the tree become items. */
function onRelationsPage({ items }: Run, { entries, offset }: Page): void {
  for (const [index, entry] of entries.entries()) {
    const [source, target] = [readText(entry.source), readText(entry.target)];
    // One end in the tree is enough, so a relation can become an item although its other end is
    // not copied.
    if (items.withSourceId(source) || items.withSourceId(target))
      items.add("", firstRelation + offset + index, { ...commonFields(entry), source, target });
  }
}

/**
 * Callers spread these fields first and then override what the listing doesn't say in the same
 * way, such as the category of a version.
 */
const commonFields = (entry: JsonRecord): NewItem => ({
  objectId: readText(entry.id),
  parentId: readText(entry.parent_folder_id),
  type: readText(entry.type),
  category: readText(entry.category),
  name: readText(entry.name),
});
