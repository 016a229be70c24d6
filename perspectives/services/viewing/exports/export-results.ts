import { fileNameFromHeader, saveFile } from "#base/file";
import { readList, readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import {
  type ContentObject,
  confirmNewVersion,
  createContent,
  createVersion,
  expectObject,
  fetchObject,
  lookUpByName,
  objectPath,
} from "#content/objects";
import {
  blobIdOf,
  type ExportFormat,
  exportTags,
  findArtifactFile,
  type Publication,
  publicationPath,
  type StoredContent,
  storedFilesPath,
} from "#content/publications";
import { addRendition } from "#content/renditions";
import { renditionsOf } from "#content/upload";
import { notify } from "#shell/context";
import { expectAnything, expectFilledFile, type RequestOptions, request, serviceRequest } from "#shell/net";
import type { ProviderState } from "../publication/publication-provider.ts";
import { type ExportAction, exportedName } from "./export-names.ts";

/** The object that an export is saved with. */
export interface ExportOwner extends Pick<ProviderState, "docObject" | "cssVersion"> {
  /** The version that an earlier export has made. The service adds a version only to the latest one. */
  savedVersion?: ContentObject;
  onNewVersion?(version: ContentObject): void;
}

/** Makes the action's result of a finished export. Without an `owner` it can only be downloaded. */
export async function handleExportResult(
  record: Publication,
  action: ExportAction,
  owner?: ExportOwner,
): Promise<Result<unknown>> {
  const { cantrixView } = readRecord(readList(record.record.tags)[0]);
  const format: ExportFormat = cantrixView === exportTags.tif ? "tif" : "pdf";
  const file = findArtifactFile(record, format);
  if (!file.ok) return file;
  if (action !== "download" && !owner)
    return failure("Only the library's viewer can save an export with a document.");
  const saved =
    owner && action !== "download"
      ? await saveWithDocument(file.data.contentId, format, action, owner)
      : await downloadExport(file.data.url, defaultName);
  if (saved.ok) void discardExport(record, action === "download" ? file.data.url : "");
  return saved;
}

/**
 * Deletes an export whose result is saved, since it holds a copy of the document that nothing else would delete. One that
 * tells of redactions in its tags is a log, and only loses its file.
 * @param url of its file; "" if a document has that now
 */
export async function discardExport({ id, record }: Publication, url: string): Promise<void> {
  const file = `${storedFilesPath(url.includes("/v2/content/") ? "v2" : "v3")}/${blobIdOf(url)}`;
  const paths = [url && file, id && readList(record.tags).length < 2 && publicationPath(id)];
  for (const path of paths)
    if (path) await request(serviceRequest("delete", path), expectAnything, { quiet: true });
}

function saveWithDocument(
  blob_id: string,
  format: ExportFormat,
  action: Exclude<ExportAction, "download">,
  owner: ExportOwner,
): Promise<Result<unknown>> {
  const { docObject, cssVersion } = owner;
  const content: StoredContent = { blob_id, ...(cssVersion === "v3" && { source: "FILE_ID" }) };
  const name = exportedName(docObject.name, format, action);
  if (action === "newRendition") return saveExportAsRendition(docObject, name, content);
  if (action === "newFile") return saveExportAsDocument(docObject, name, content);
  return saveExportAsVersion(owner, name, content);
}

function defaultName(sent: string, mediaType: string): string {
  const names: Record<string, string> = { "application/pdf": "Export.pdf", "image/tiff": "Export.tif" };
  return sent || (names[mediaType] ?? "temp");
}

/** Saves an export on the user's disk. `nameOf` gets the name that the service sends, or "". */
export async function downloadExport(
  url: string,
  nameOf: (sent: string, mediaType: string) => string,
  { signal, onProgress }: Pick<RequestOptions, "onProgress"> & { signal?: AbortSignal } = {},
): Promise<Result<string>> {
  const call = serviceRequest("get", url, { responseType: "blob", isAction: true, signal });
  const answer = await request(call, expectFilledFile(), {
    quiet: true,
    progressKind: "download",
    onProgress,
  });
  if (!answer.ok) return answer;
  const [mediaType = ""] = (answer.headers["content-type"] ?? "").split(";");
  const name = nameOf(fileNameFromHeader(answer.headers["content-disposition"]), mediaType);
  saveFile(name, answer.data, mediaType);
  return success(name);
}

async function saveExportAsRendition(object: ContentObject, name: string, content: StoredContent) {
  if (!(await addRendition(object, { name, ...content, rendition_type: "viewer_export" })))
    return failure("Could not create rendition, check log");
  notify("success", `Successfully created a new rendition of the document ${object.name}`);
  return success(undefined);
}

async function saveExportAsVersion(
  { docObject, savedVersion, onNewVersion }: ExportOwner,
  name: string,
  content: StoredContent,
) {
  const object = savedVersion ?? docObject;
  const latest = await confirmNewVersion(object);
  if (!latest.ok) return latest;
  if (!latest.data) return failure(`${object.name} was deleted meanwhile.`);
  const members = await membersOf(latest.data, name, content);
  const saved = members.ok ? await createVersion(latest.data, members.data, queryOf(content)) : members;
  if (!saved.ok) return saved;
  notify("success", `Successfully created a new version of the document ${object.name}`);
  onNewVersion?.(saved.data);
  return saved;
}

async function saveExportAsDocument(object: ContentObject, name: string, content: StoredContent) {
  const members = await membersOf(object, name, content);
  if (!members.ok) return members;
  const path = `/cms/instances/file/${object.type}`;
  const saved = await createContent({
    path: path + queryOf(content),
    data: members.data,
    expected: expectObject,
    lookup: lookUpByName(path, members.data),
  });
  if (saved.ok) notify("success", `Successfully created a new document ${name} in the same folder`);
  return saved;
}

const queryOf = ({ source }: StoredContent): string => (source ? "?delete-source-fileid=true" : "");

/** The object is read again, since the row of a list lacks its traits and may be out of date. */
async function membersOf(object: ContentObject, name: string, content: StoredContent) {
  const read = await fetchObject(objectPath(object));
  if (!read.ok) return read;
  const { type, description, parent_folder_id, properties, traits } = read.data;
  return success({
    name,
    description,
    version_label: ["viewer_export"],
    parent_folder_id,
    renditions: renditionsOf(name, content),
    ...(type !== "cms_file" && { properties }),
    ...(Object.keys(traits).length > 0 && { traits }),
  });
}
