import { type JsonRecord, readRecord, readText } from "#base/json";
import { sameJson } from "./definition-table.ts";
import { mapTraits, traitDefinitionSteps } from "./definitions.ts";
import type { MigrationItem } from "./items.ts";
import { create, type Job } from "./job.ts";
import { filePath, renditionPath, renditionsPath } from "./paths.ts";
import { whenSet } from "./payloads.ts";
import { requireSuccess, StepFailure } from "./side.ts";
import { hasContent, readCSS, renditionAddress, writeCSS } from "./storage.ts";
import { deleteRendition, isViewerContent, republish } from "./viewer.ts";

/** Copies a rendition to the copy of its version. The primary one came with the version, but without its traits. */
export async function copyRendition(job: Job, rendition: JsonRecord): Promise<void> {
  const version = job.items.parentOf(job.item);
  if (!version || version.skipped) return job.update({ skipped: true });
  const existing = await findRendition(job, rendition, version);
  const copy =
    rendition.rendition_type === "primary" ? existing : await copyContent(job, rendition, version, existing);
  if (!copy) return;
  job.update({ newId: readText(copy.id) });
  await patchRenditionTraits(
    job,
    rendition,
    copy,
    job.destination.url(renditionPath(version.newId, copy.id)),
  );
}

async function findRendition(job: Job, rendition: JsonRecord, version: MigrationItem) {
  const { item, items, destination } = job;
  const present = await destination.list(
    renditionsPath(version.newId),
    "Error: Cannot read object renditions!",
  );
  const isCounterpart = ({ id, name, rendition_type }: JsonRecord) =>
    rendition_type === rendition.rendition_type &&
    (rendition_type === "primary" || (name === rendition.name && !items.isClaimed(readText(id))));
  return present.find(({ id }) => id === item.newId) ?? present.find(isCounterpart);
}

async function copyContent(
  job: Job,
  rendition: JsonRecord,
  version: MigrationItem,
  existing?: JsonRecord,
): Promise<JsonRecord> {
  const isViewer = isViewerContent(rendition);
  if (existing && (job.item.owned || isViewer)) return existing;
  const url = renditionAddress(job.source, rendition);
  const file = isViewer ? await republish(job, url, version) : await readCSS(job, url, rendition);
  if (existing && (await hasContent(job, existing, renditionAddress(job.destination, existing), file)))
    return existing;
  const content = await writeCSS(job, "primary", file);
  if (existing) await deleteRendition(job, version.newId, existing);
  job.log("Creating the rendition");
  const payload = { ...whenSet(rendition, "name", "rendition_type", "mime_type"), ...content };
  return create(job, `${filePath(version.newId)}/contents`, payload, "Error: Cannot create the rendition");
}

/** Also sets the name, which a primary rendition has taken from its file. */
async function patchRenditionTraits(
  job: Job,
  rendition: JsonRecord,
  copy: JsonRecord,
  url: string,
  isRetry = false,
): Promise<void> {
  const traits = mapTraits(job, rendition);
  const body = {
    ...(rendition.name !== copy.name && { name: rendition.name }),
    ...(Object.keys(traits).length > 0 && !sameJson(traits, copy.traits) && { traits }),
  };
  if (Object.keys(body).length === 0) return;
  job.log(body.traits ? "Adding trait to the primary rendition" : "Renaming the rendition");
  const result = await job.destination.request(url, { method: "patch", body, mayBeEmpty: true });
  const lacksTrait = result.status === 404 && readRecord(result.data).errorCode === "TRAIT_NOT_FOUND";
  if (lacksTrait && job.options.createNewDefinitions) {
    if (!isRetry && (await traitDefinitionSteps(job, rendition)) > 0)
      return patchRenditionTraits(job, rendition, copy, url, true);
    throw new StepFailure(
      `Error: Cannot patch the rendition, the trait definition could not be created, url: ${url}`,
      result,
    );
  }
  requireSuccess(
    result,
    (status) => `Error: Cannot patch the primary rendition, return status: ${status}, url: ${url}`,
  );
  job.update({ updated: true });
}
