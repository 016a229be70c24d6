/*
 * Copies the markups that the viewer keeps for a document to the document's copy. They are read
 * from the source under one id, get new ids, and are saved in the destination under another. Which
 * id identifies a document depends on `options.markupId`, or is that of the publication when
 * `copyPublishedMarkups` is used. Writing goes through `replaceMarkups`, which makes a repeated
 * attempt harmless to what an earlier one saved. Reads and writes share `graphql`, so a failure of
 * either kind ends the step with a `StepFailure`.
 */
import { newId } from "#base/id";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import {
  blobIdOf,
  markupsPath,
  markupsQuery,
  readMarkupError,
  readMarkups,
  saveMutation,
} from "#content/publications";
import type { Job } from "./job.ts";
import { downloadLinkOf, renditionsPath } from "./paths.ts";
import { requireSuccess, type Side, StepFailure } from "./side.ts";
import { readViewerCSS, renditionAddress } from "./storage.ts";

export const viewerMimeType = "application/vnd.quennel+json";

/**
 * The destination id is checked before anything is read. It comes from the item's `newId` or
 * `downloadLink`, so the copy must exist by now, and its link must be known where the option
 * builds on it.
 */
export async function copyMarkups(job: Job, version: JsonRecord): Promise<void> {
  const newMarkupId = destinationMarkupId(job);
  if (!newMarkupId) throw new StepFailure(`Error: No destination markupId was found: ${newMarkupId}`);
  const markups = await readMarkup(job, await findMarkupSource(job, version));
  await replaceMarkups(job, markups, newMarkupId);
}

/**
 * Copies what the viewer keeps under a publication, where the configuration doesn't make markups belong to the object.
 * @param publicationId that of the source; "" if it has none
 */
export async function copyPublishedMarkups(job: Job, publicationId: string): Promise<void> {
  const { viewerPublicationStoreId, viewerRenditionName } = job.state.envConfigWrite;
  const markups = publicationId ? await readMarkup(job, publicationId) : [];
  // Without a tag or a rendition, nobody finds the new publication.
  const newId = viewerPublicationStoreId || viewerRenditionName ? job.item.publicationId : undefined;
  // Warns only if there is something to lose: a publication without markups needs no advice.
  if (newId) await replaceMarkups(job, markups, newId);
  else if (markups.length > 0) job.warn(unpublishedMarkups);
}

const unpublishedMarkups =
  'The markups are left out: choose "Create viewer publications", and in the connection "Tag publications with the object ID". In a further run, also choose "Update it" for objects that exist.';

async function replaceMarkups(job: Job, markups: JsonRecord[], newMarkupId: string): Promise<void> {
  // With nothing to copy, markups that the destination already has are left alone.
  if (markups.length === 0) return;
  // An earlier attempt may have saved all of them, or some.
  const present = job.isRetry ? await readExistingMarkup(job, newMarkupId) : [];
  // The copies have new ids, so only the numbers can be compared. If 5 are wanted and 5 are
  // present, the work is done. If 3 are present, those 3 are deleted and all 5 are written again,
  // which avoids duplicates.
  if (present.length === markups.length) return;
  await deleteMarkup(job, present);
  await writeMarkup(job, renumberMarkups(markups, newMarkupId));
}

/**
 * Without a destination id there is nothing to look for, so this ends quietly where `copyMarkups`
 * would throw.
 */
export async function deleteExistingMarkups(job: Job): Promise<void> {
  const markupId = destinationMarkupId(job);
  if (markupId) await deleteMarkup(job, await readExistingMarkup(job, markupId));
}

/** Markups with new ids for another document. Replies, the members of groups and measurements keep their links. */
export function renumberMarkups(markups: JsonRecord[], source: string): JsonRecord[] {
  const membersOf = (markup: JsonRecord) => readList(markup.markups).map(readRecord);
  // New ids are given out for groups and their members before any markup is rewritten, because a
  // link may point to a markup that comes later in the list.
  const ids = new Map([...markups, ...markups.flatMap(membersOf)].map(({ id }) => [id, newId()]));
  // The four links are taken out of the markup here and put back only if their target is among the
  // copied ones. Otherwise the copy would refer to an id of the source.
  const renumber = ({ parent, root, groupId, takeoff, ...markup }: JsonRecord): JsonRecord => {
    // For a group g with the member m, the map may hold g → A and m → B. The member then gets the
    // id B, and its `groupId` g becomes A.
    const links = Object.entries({ parent, root, groupId, takeoff }).filter(([, id]) => ids.has(id));
    return {
      ...markup,
      id: ids.get(markup.id),
      source,
      ...Object.fromEntries(links.map(([key, id]) => [key, ids.get(id)])),
      ...(markup.markups ? { markups: membersOf(markup).map(renumber) } : {}),
    };
  };
  return markups.map(renumber);
}

/** What identifies a document in the markup service. */
function markupIdOf({ options: { markupId } }: Job, objectId: string, downloadLink = ""): string {
  // May be "", since the link is optional. `copyMarkups` refuses an empty id for the destination.
  if (markupId === "downloadLink") return downloadLink;
  return markupId === "blobId" ? blobIdOf(downloadLink) : objectId;
}

const destinationMarkupId = (job: Job): string => markupIdOf(job, job.item.newId, job.item.downloadLink);

/** A document's link may have changed since it was published; its markups stay with the old one. */
async function findMarkupSource(job: Job, version: JsonRecord): Promise<string> {
  // Costs additional requests, so it is done only where the link is the id. If nothing was
  // published, the version's present link serves.
  const published = job.options.markupId === "downloadLink" ? await readSourceViewerRendition(job) : "";
  return published || markupIdOf(job, job.item.objectId, downloadLinkOf(version));
}

/** The link under which the source version was published; "" if it has no viewer rendition. */
async function readSourceViewerRendition(job: Job): Promise<string> {
  const { source, item } = job;
  job.log("Reading viewer rendition for the markup Id");
  const renditions = await source.list(
    renditionsPath(item.objectId),
    "Error: Cannot read object renditions!",
  );
  // If there are several viewer renditions, the last one in the listing counts.
  const rendition = renditions.findLast(({ mime_type }) => mime_type === viewerMimeType);
  if (!rendition) return "";
  const document = await readViewerCSS(job, renditionAddress(source, rendition));
  // Goes on after the warning. No setting is found then, the result is "", and the caller falls
  // back to the present link.
  if (!document.featureSettings)
    console.log("Warning: Viewer rendition is not in the proper format!", document);
  // The path is compared too, as the feature name alone may not single out the setting that holds
  // the document's address.
  const setting = readList(document.featureSettings)
    .map(readRecord)
    .find(({ feature, path }) => readRecord(feature).name === "LoadSources" && path === "/documents");
  return readText(readRecord(readList(setting?.value)[0]).url);
}

function readMarkup(job: Job, curMarkupId: string): Promise<JsonRecord[]> {
  job.log(`Reading markups for ${curMarkupId}`);
  return queryMarkups(job.source, curMarkupId);
}

function readExistingMarkup(job: Job, markupId: string): Promise<JsonRecord[]> {
  job.log("Reading existing markups");
  return queryMarkups(job.destination, markupId);
}

async function writeMarkup(job: Job, markups: JsonRecord[]): Promise<void> {
  job.log("Creating the markups for the new object");
  await saveMarkups(job.destination, markups);
}

/**
 * The service deletes by saving: the same mutation sends the markups back with `deleted` set. They
 * must therefore be passed as they were read, with their own ids.
 */
async function deleteMarkup(job: Job, markups: JsonRecord[]): Promise<void> {
  if (markups.length === 0) return;
  job.log("Deleting existing markups");
  await saveMarkups(
    job.destination,
    markups.map((markup) => ({ ...markup, deleted: true })),
  );
}

const queryMarkups = async (side: Side, source: string): Promise<JsonRecord[]> =>
  readMarkups(await graphql(side, markupsQuery(source), "Error: Cannot query the markup service!"));

const saveMarkups = (side: Side, markups: JsonRecord[]): Promise<JsonRecord> =>
  graphql(side, saveMutation(markups), "Error: Cannot create the markups for the new object");

async function graphql(side: Side, body: JsonRecord, failure: string): Promise<JsonRecord> {
  const result = await side.request(markupsPath, { method: "post", body });
  const answer = requireSuccess(result, failure);
  // GraphQL can report an error in the body of an answer whose status is a success, so the status
  // check above is not enough.
  const reason = readMarkupError(answer);
  // Keeps the details of the request and adds the reason found in the body.
  if (reason !== undefined) throw new StepFailure(failure, { ...result, reason });
  return answer;
}
