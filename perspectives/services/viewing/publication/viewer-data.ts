import { readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { type ContentObject, changeObject } from "#content/objects";
import type { Publication } from "#content/publications";
import { addRendition, downloadAddress, type Rendition, viewerRecord } from "#content/renditions";
import { storeContent } from "#content/upload";
import { appContext } from "#shell/context";
import { expectFile, request, serviceRequest } from "#shell/net";

/*
 * An object's viewer data: the record of its publication, which the library's configuration may keep in a rendition,
 * and its id, which it may keep in a property.
 */

export type StorageGeneration = "v2" | "v3";

const isNamedViewerRendition = ({ name }: Rendition): boolean =>
  name !== "" && name === appContext().config.library.viewer_rendition_name;

export const isViewerRendition = (rendition: Rendition): boolean =>
  rendition.mime_type === viewerRecord || isNamedViewerRendition(rendition);

/** The rendition with the configured name wins over those that only have the media type. */
export function findViewerRendition(renditions: Rendition[]): Rendition | undefined {
  const stored = renditions.filter(({ blob_id }) => blob_id !== "");
  return stored.findLast(isNamedViewerRendition) ?? stored.findLast(isViewerRendition);
}

export const isPrimary = ({ rendition_type, mime_type }: Rendition): boolean =>
  rendition_type.toLowerCase() === "primary" && mime_type !== viewerRecord;

/**
 * The id of the publication whose record a viewer rendition holds. The rest of the record is to be read from the service:
 * whoever may write to the document can store a rendition that leads its readers to other addresses.
 */
export async function readViewerRendition(
  rendition: Rendition,
  signal: AbortSignal,
): Promise<Result<string>> {
  const call = serviceRequest("get", downloadAddress(rendition), { responseType: "blob", signal });
  const answer = await request(call, expectFile(), { quiet: true });
  if (!answer.ok) return answer;
  const id = readText(readRecord(await new Response(answer.data).json().catch(() => null)).id);
  return id ? success(id) : failure("Rendition does not contain a valid JSON");
}

/** Whether the configuration keeps viewer data anywhere. If not, publications are temporary. */
export function keepsViewerData(): boolean {
  const { viewer_metadata_name, viewer_rendition_name, viewer_store_in_publication } =
    appContext().config.library;
  return Boolean(viewer_metadata_name || viewer_rendition_name || viewer_store_in_publication);
}

/** Only an object that already has a value in the configured property gets the new one. */
export async function rememberInProperty(object: ContentObject, value: string): Promise<void> {
  const { viewer_metadata_name: name, viewer_store_in_publication } = appContext().config.library;
  if (!name || viewer_store_in_publication || (object.properties[name] ?? null) === null) return;
  const { ok } = await changeObject(object, { properties: { [name]: value } });
  if (ok) console.log(`Patched object ${object.id}`);
}

/** Answers false if the configuration names a rendition and it couldn't be stored. */
export async function rememberAsRendition(
  object: ContentObject,
  { record }: Publication,
  generation: StorageGeneration,
): Promise<boolean> {
  const name = appContext().config.library.viewer_rendition_name;
  if (!name) return true;
  const file = new Blob([JSON.stringify(record, null, 2)], { type: "application/json" });
  const content = await storeContent(file, `${name}.json`, { generation });
  return content.ok && addRendition(object, { name, ...content.data, rendition_type: "viewer_rendition" });
}
