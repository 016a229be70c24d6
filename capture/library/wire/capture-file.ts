import { type JsonRecord, readRecord } from "#base/json";
import { asText, copyToJson, JsonObject, JsonTarget } from "../base/json.ts";

export const MimeFileType = {
  None: "",
  Bmp: "image/bmp",
  Gif: "image/gif",
  Jpg: "image/jpeg",
  Jp2: "image/jp2",
  Json: "application/json",
  Pdf: "application/pdf",
  Png: "image/png",
  Tiff: "image/tiff",
  OctetStream: "application/octet-stream",
} as const;
export type MimeFileType = (typeof MimeFileType)[keyof typeof MimeFileType];

const { Bmp, Gif, Jpg, Jp2, Json, Pdf, Png, Tiff } = MimeFileType;
const typesByExtension = new Map<string, MimeFileType>(
  Object.entries({
    bmp: Bmp,
    gif: Gif,
    jpg: Jpg,
    jpeg: Jpg,
    jp2: Jp2,
    json: Json,
    pdf: Pdf,
    png: Png,
    tif: Tiff,
    tiff: Tiff,
  }),
);

/** The file types that a file reference names. */
const referenceTypes = new Map<string, string>([
  [Png, "png"],
  [Tiff, "tif"],
  [Jpg, "jpg"],
  [Pdf, "pdf"],
]);

/** `extension` comes without its point, in any case. */
export const mimeTypeOfExtension = (extension: string): MimeFileType | undefined =>
  typesByExtension.get(extension.toLowerCase());

/** A file that the capture service stores, or that is about to be uploaded. */
export class CaptureFile extends JsonObject {
  static readonly MimeFileType = MimeFileType;

  /** The content type of an upload. What the service doesn't know goes as plain bytes. */
  static fromMimeTypeToRestMimeType(type: string): MimeFileType {
    return [...typesByExtension.values()].find((known) => known === type) ?? MimeFileType.OctetStream;
  }

  /** The service's id of the stored file. */
  fileId = "";
  name = "";
  date = "";
  path = "";
  ext = "";
  /** A `MimeFileType`, or another media type. */
  type: string = MimeFileType.None;
  /** Where the content is shown from; empty while it isn't loaded. */
  url = "";

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  /** For `RestService`, the file reference of a request item. */
  override toJson(target?: JsonTarget): JsonRecord {
    if (target !== JsonTarget.RestService) return copyToJson(this, {}, target);
    const contentType = this.type || (mimeTypeOfExtension(this.ext) ?? MimeFileType.None);
    const fileType = referenceTypes.get(contentType) ?? this.ext;
    return { name: this.name, value: this.fileId, contentType, fileType };
  }

  /** Also reads a file reference, and the answer to an upload. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { value, id, contentType, fileType, ...others } = readRecord(json);
    if ((value ?? id) === undefined) return super.fromJson(json, target);
    return super.fromJson(
      { ...others, fileId: asText(value ?? id), type: contentType, ext: fileType },
      target,
    );
  }
}
