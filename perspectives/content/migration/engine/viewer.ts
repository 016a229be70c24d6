import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { blobIdOf, publicationRequest, publicationsPath, publishingTarget } from "#content/publications";
import { serviceHost } from "#shell/context";
import type { MigrationItem } from "./items.ts";
import type { Job } from "./job.ts";
import { deleteExistingMarkups, viewerMimeType } from "./markups.ts";
import { patchObject } from "./objects.ts";
import { filePath, namedPath, renditionPath } from "./paths.ts";
import type { FileContent } from "./requests.ts";
import { embedded, type Side, StepFailure } from "./side.ts";
import type { WriteConnection } from "./state.ts";
import { readViewerCSS, renditionAddress, writeCSS } from "./storage.ts";

/** Milliseconds between two polls of a publication. */
const pollInterval = 2000;

const createFailure = "Error: Cannot create the viewer publication request";
const renditionsFailure = "Error: Cannot read object renditions!";

const tagName = ({ viewerPublicationTagName }: WriteConnection): string =>
  viewerPublicationTagName || "objectId";

const publicationPath = (id: unknown): string => `${publicationsPath}/${encodeURIComponent(readText(id))}`;

/** Such a rendition describes a publication of the source, so it is made anew and not copied. */
export const isViewerContent = ({ mime_type, rendition_type }: JsonRecord): boolean =>
  mime_type === viewerMimeType || rendition_type === "viewer_rendition";

/** With the document of the source's viewer rendition, the request keeps its policy and its other settings. */
export function buildPublicationRequest(
  downloadLink: string,
  fileName: string,
  objectId: string,
  connection: WriteConnection,
  existing?: JsonRecord,
): JsonRecord {
  if (!downloadLink || !fileName) return {};
  const hasIdTag = !existing && connection.viewerPublicationStoreId;
  const request = publicationRequest({
    url: downloadLink,
    name: fileName,
    target: publishingTarget(
      { blob_id: blobIdOf(downloadLink), ...(connection.cssVersion === "v3" && { source: "FILE_ID" }) },
      serviceHost("css", connection.baseUrl),
    ),
    tag: {
      dev: existing ? "alternateRendition" : "on-create",
      ...(hasIdTag && { [tagName(connection)]: objectId }),
      init: "migration",
    },
  });
  const kept = readList(existing?.featureSettings).filter((setting) => {
    const { name } = readRecord(readRecord(setting).feature);
    return name !== "LoadSources" && name !== "SetPublishingTarget";
  });
  const policy = existing?.policy ?? request.policy;
  return { ...request, policy, featureSettings: [...request.featureSettings, ...kept] };
}

/** Publishes a copied version, and notes the publication where the write connection says. */
export async function createViewer(job: Job, copy: JsonRecord): Promise<void> {
  const { item, isRetry } = job;
  const connection = job.state.envConfigWrite;
  const { viewerAttributeName, viewerRenditionName, viewerPublicationStoreId } = connection;
  if (isRetry && viewerPublicationStoreId && !item.publicationId)
    job.update({ publicationId: await readPublication(job, job.destination, item.newId) });
  const { downloadLink = "", primaryFileName = "", newId } = item;
  const id = await createPublication(
    job,
    buildPublicationRequest(downloadLink, primaryFileName, newId, connection),
  );
  if (viewerAttributeName)
    return patchObject(job, copy, { properties: { [viewerAttributeName]: id } }, "Publication ID");
  if (!viewerRenditionName || (isRetry && (await getRendition(job, newId)))) return;
  const content = await writeCSS(job, "viewer", await checkPublication(job, id));
  await createRendition(job, { rendition_type: "viewer_rendition", name: viewerRenditionName, ...content });
}

/** Publishes a version's copy as the viewer rendition at `url` describes, and returns the new document. */
export async function republish(job: Job, url: string, version: MigrationItem): Promise<FileContent> {
  const existing = await readViewerCSS(job, url);
  const { downloadLink, primaryFileName } = version;
  if (!downloadLink || !primaryFileName)
    throw new StepFailure("Error: Cannot find the main object primaryFileName or downloadLink!");
  const request = buildPublicationRequest(
    downloadLink,
    primaryFileName,
    "",
    job.state.envConfigWrite,
    existing,
  );
  return checkPublication(job, await createPublication(job, request));
}

/** Clears the publication and the markups that the update of a destination object replaces. */
export async function destinationViewerCleanupSteps(job: Job, copy: JsonRecord): Promise<void> {
  if (job.options.createViewer) await deleteViewer(job, copy);
  if (job.options.includeMarkups) await deleteExistingMarkups(job);
}

export function deleteRendition(job: Job, versionId: string, { id, name }: JsonRecord): Promise<void> {
  job.log(`Deleting the existing rendition ${name}`);
  return job.destination.delete(renditionPath(versionId, id), "Error: Cannot delete the existing rendition");
}

async function deleteViewer(job: Job, copy: JsonRecord): Promise<void> {
  const { viewerAttributeName, viewerPublicationStoreId, viewerRenditionName } = job.state.envConfigWrite;
  const objectId = readText(copy.id);
  const storedId = readText(readRecord(copy.properties)[viewerAttributeName]);
  if (storedId) return deletePublication(job, storedId);
  const rendition = viewerRenditionName ? await getRendition(job, objectId) : undefined;
  if (viewerPublicationStoreId)
    await deletePublication(job, await readPublication(job, job.destination, objectId));
  else if (rendition) await deletePublication(job, await readRendition(job, rendition));
  if (rendition) await deleteRendition(job, objectId, rendition);
}

/** Returns the id of the item's publication, which an earlier attempt may have created. */
async function createPublication(job: Job, request: JsonRecord): Promise<string> {
  if (job.item.publicationId) return job.item.publicationId;
  job.log("Creating the viewer publication");
  const publication = await job.destination.post(publicationsPath, request, createFailure);
  requireUsable(job, publication);
  const publicationId = readText(publication.id);
  job.update({ publicationId });
  return publicationId;
}

/** Waits until a publication is complete, and returns it as the document of a viewer rendition. */
async function checkPublication(job: Job, id: string): Promise<FileContent> {
  const url = job.destination.url(`${publicationPath(id)}?embed=page_links`);
  job.log(`Checking the viewer publication ${url}`);
  for (;;) {
    const result = await job.destination.request(url);
    if (result.error) throw new StepFailure("Error: Cannot read the publication status", result);
    if (typeof result.data !== "object")
      throw new StepFailure("Error: Publication service did not return a JSON");
    const publication = readRecord(result.data);
    requireUsable(job, publication);
    if (publication.status === "Complete") {
      const blob = new Blob([JSON.stringify(publication, null, 2)], { type: "application/json" });
      return { blob, fileName: "viewer_rendition.json" };
    }
    await job.pause(pollInterval);
  }
}

function requireUsable(job: Job, { id = "", status = "ERROR" }: JsonRecord): void {
  if (status === "Pending" || status === "Active" || status === "Complete") return;
  job.update({ publicationId: undefined });
  throw new StepFailure(`${createFailure}, returned status: ${status} for the publication id: ${id}`);
}

/** The id of the publication that is tagged with an object; "" if there is none. */
export async function readPublication(job: Job, side: Side, objectId: string): Promise<string> {
  job.log("Reading existing publication");
  const answer = await side.call(
    `${publicationsPath}/?contains(tags,${tagName(job.state.envConfigWrite)}=${encodeURIComponent(objectId)})`,
    "Error: Cannot get the existing publication",
  );
  return readText(embedded(answer, "p:get_publications")[0]?.id);
}

async function deletePublication(job: Job, id: string): Promise<void> {
  if (!id) return;
  job.log("Deleting the existing publication");
  await job.destination.delete(publicationPath(id), "Error: Cannot delete the existing publication");
  if (job.item.publicationId === id) job.update({ publicationId: undefined });
}

async function getRendition(job: Job, objectId: string): Promise<JsonRecord | undefined> {
  job.log("Fetching viewer rendition for the publication Id");
  const path = namedPath(`${filePath(objectId)}/contents`, job.state.envConfigWrite.viewerRenditionName);
  const renditions = await job.destination.list(path, renditionsFailure);
  const last = renditions.findLast(({ rendition_type }) => rendition_type === "viewer_rendition");
  return last?.id && last.blob_id ? last : undefined;
}

/** The id of the publication that a viewer rendition describes. */
async function readRendition(job: Job, rendition: JsonRecord): Promise<string> {
  job.log("Reading viewer rendition for the publication Id");
  const { destination } = job;
  return readText((await destination.call(renditionAddress(destination, rendition), renditionsFailure)).id);
}

async function createRendition(job: Job, payload: JsonRecord): Promise<void> {
  job.log("Creating the viewer rendition");
  const path = `${filePath(job.item.newId)}/contents`;
  await job.destination.post(path, payload, "Error: Cannot create the viewer rendition");
}
