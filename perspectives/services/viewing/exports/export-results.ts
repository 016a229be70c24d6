import { fileNameFromHeader, saveDocument } from "#base/file";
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
  type ArtifactFile,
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
  if (action === "download") return downloadExport(record, file.data, defaultName);
  if (!owner) return failure("Only the library's viewer can save an export with a document.");
  const { docObject, cssVersion } = owner;
  const content: StoredContent = {
    blob_id: file.data.contentId,
    ...(cssVersion === "v3" && { source: "FILE_ID" }),
  };
  const name = exportedName(docObject.name, format, action);
  const saved = await saveExport(owner, action, name, content);
  // The library has the file now. What is left would name the document, and hold its markups, after it is deleted.
  if (saved.ok) void discard(recordPath(record));
  return saved;
}

async function saveExport(
  owner: ExportOwner,
  action: ExportAction,
  name: string,
  content: StoredContent,
): Promise<Result<unknown>> {
  const { docObject } = owner;
  if (action === "newRendition") return saveExportAsRendition(docObject, name, content);
  if (action === "newFile") return saveExportAsDocument(docObject, name, content);
  const saved = await saveExportAsVersion(owner.savedVersion ?? docObject, name, content);
  if (saved.ok) owner.onNewVersion?.(saved.data);
  return saved;
}

/** Of the record that a finished export leaves. One that tells of redactions in its tags stays as a log. */
const recordPath = ({ id, record }: Publication): string | false =>
  id !== "" && readList(record.tags).length <= 1 && publicationPath(id);

function defaultName(sent: string, mediaType: string): string {
  const names: Record<string, string> = { "application/pdf": "Export.pdf", "image/tiff": "Export.tif" };
  return sent || (names[mediaType] ?? "temp");
}

/**
 * Saves an export on the user's disk, and deletes it at the service, where nothing else would delete this copy of the document.
 * @param nameOf gets the name that the service sends, or ""
 */
export async function downloadExport(
  publication: Publication,
  { url, contentId }: ArtifactFile,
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
  saveDocument(name, answer.data, mediaType);
  const file = `${storedFilesPath(url.includes("/v2/content/") ? "v2" : "v3")}/${encodeURIComponent(contentId)}`;
  void discard(contentId && file, recordPath(publication));
  return success(name);
}

async function discard(...paths: (string | false)[]): Promise<void> {
  for (const path of paths)
    if (path) await request(serviceRequest("delete", path), expectAnything, { quiet: true });
}

async function saveExportAsRendition(object: ContentObject, name: string, content: StoredContent) {
  if (!(await addRendition(object, { name, ...content, rendition_type: "viewer_export" })))
    return failure("Could not create rendition, check log");
  notify("success", `Successfully created a new rendition of the document ${object.name}`);
  return success(undefined);
}

async function saveExportAsVersion(object: ContentObject, name: string, content: StoredContent) {
  const latest = await confirmNewVersion(object);
  if (!latest.ok) return latest;
  if (!latest.data) return failure(`Version ${object.version_no} of ${object.name} was deleted meanwhile.`);
  // An earlier version that is brought back brings its own values.
  const members = await membersOf(object.latest ? latest.data : object, name, content);
  const saved = members.ok ? await createVersion(latest.data, members.data, queryOf(content)) : members;
  if (saved.ok) notify("success", `Successfully created a new version of the document ${object.name}`);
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
