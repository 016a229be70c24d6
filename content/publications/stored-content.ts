import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { appContext } from "#shell/context";

/** Content in the storage service, as a rendition names it. */
export interface StoredContent {
  blob_id: string;
  /** Marks content of the storage's newer generation. */
  source?: "FILE_ID";
}

export const contentAddress = ({ blob_id, source }: StoredContent, cssUrl = appContext().cssUrl): string =>
  cssUrl + (source ? `/v3/files/${blob_id}/stream` : `/v2/content/${blob_id}/download`);

/** The blob id in a download address of either generation; "" for any other address. */
export const blobIdOf = (address: string): string =>
  /\/(?:v3\/files|v2\/content)\/([^/?]+)/.exec(address)?.[1] ?? "";

/** Where the publication service stores its output. */
export const publishingTarget = ({ blob_id, source }: StoredContent, cssUrl = appContext().cssUrl): string =>
  source ? "css-v3://upload?authzPolicy=delegateToSource" : `${cssUrl}/v2/content/${blob_id}/renditions`;

/** Where a generation of the storage service takes a file in one request. */
export const uploadPath = (isV2: boolean, tenantId: string): string =>
  isV2 ? `/v2/tenant/${tenantId}/content?avs-scan=false` : "/v3/files/fromStream";

/** The content that the answer to such an upload names. */
export function readUploadAnswer({ id, entries }: JsonRecord, isV2: boolean): StoredContent | null {
  const blob_id = readText(isV2 ? readRecord(readList(entries)[0]).id : id);
  if (blob_id === "") return null;
  return isV2 ? { blob_id } : { blob_id, source: "FILE_ID" };
}

/** File name and download address of the primary content in a file's list of contents. Without one there is no `url`. */
export function locateContentBlob({ _embedded }: JsonRecord): { name: string; url?: string } {
  const renditions = readList(readRecord(_embedded).collection).map(readRecord);
  const { name, blob_id, source } =
    renditions.find(({ rendition_type }) => rendition_type === "primary") ?? {};
  const content: StoredContent = {
    blob_id: readText(blob_id),
    source: source === "FILE_ID" ? source : undefined,
  };
  return { name: readText(name), url: content.blob_id ? contentAddress(content) : undefined };
}
