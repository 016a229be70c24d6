/*
 * Turns the given fields of a rendition into the record that describes it. The fields are checked
 * first, then the content is looked up in the storage, whose file supplies the size and, if need
 * be, the media type. Nothing is stored here.
 */
import { randomUUID } from "node:crypto";
import { type Fields, HttpError, malformed, requireText } from "#sandbox/kernel";
import type { Files } from "#sandbox/services/storage";
import type { Rendition } from "./content-object.ts";

const TYPES = ["primary", "secondary", "viewer_rendition", "viewer_export"];
/** Media type of the records that tell a viewer where a document's pages are. */
export const VIEWER_RECORD = "application/vnd.quennel+json";

/** Makes a rendition of a stored file. */
export function makeRendition(files: Files, fields: Fields): Rendition {
  const { rendition_type, mime_type, source = null } = fields;
  const name = requireText(fields, "name");
  const blob_id = requireText(fields, "blob_id");
  if (typeof rendition_type !== "string" || !TYPES.includes(rendition_type)) {
    throw malformed(`The rendition_type of ${name} must be one of ${TYPES.join(", ")}`);
  }
  if (source !== null && source !== "FILE_ID")
    throw malformed(`The source of ${name} must be "FILE_ID" or absent`);
  const file = files.get(blob_id);
  // A v3 file needs the source "FILE_ID", a v2 file none. A v2 file sent with a source gets the
  // 404 with the hint "it takes no source"; an id the storage doesn't know gets it without a hint.
  if (!file || file.generation !== (source ? "v3" : "v2")) {
    const hint = file ? `: it takes ${source ? "no source" : 'the source "FILE_ID"'}` : "";
    throw new HttpError(404, `The storage has no content ${blob_id} for ${name}${hint}`, {
      errorCode: "BLOB_NOT_FOUND",
    });
  }
  // An absent, empty or non-text mime_type gives way to the file's own.
  const type = typeof mime_type === "string" && mime_type ? mime_type : file.mimeType;
  return {
    id: randomUUID(),
    name,
    blob_id,
    mime_type: rendition_type === "viewer_rendition" ? VIEWER_RECORD : type,
    rendition_type,
    content_size: file.size,
    source,
  };
}
