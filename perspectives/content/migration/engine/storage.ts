import { type JsonRecord, readText } from "#base/json";
import { contentAddress, readUploadAnswer, type StoredContent, uploadPath } from "#content/publications";
import type { Job } from "./job.ts";
import type { FileContent } from "./requests.ts";
import { type Side, StepFailure } from "./side.ts";
import { simulatedId } from "./state.ts";

const readFailure = "Error: Cannot read CSS file!";
const uploadFailure = "Error: Cannot upload the file";

/** Download address of a rendition, in the storage generation that holds it. */
export const renditionAddress = ({ cssUrl }: Side, { blob_id, source }: JsonRecord): string =>
  contentAddress({ blob_id: readText(blob_id), ...(source === "FILE_ID" && { source }) }, cssUrl);

/** Reads the content of a version or rendition. Its size tells it from a cut answer or a gateway's page. */
export async function readCSS(job: Job, url: string, { content_size }: JsonRecord): Promise<FileContent> {
  job.log(`Reading file content from CSS URL ${url}`);
  const file = await job.source.file(url, readFailure);
  const size = Number(content_size);
  if (size > 0 && size !== file.blob.size)
    throw new StepFailure(`${readFailure} It has ${size} bytes, but ${file.blob.size} arrived.`);
  return file;
}

/** Reads the JSON document of a viewer rendition. */
export function readViewerCSS(job: Job, url: string): Promise<JsonRecord> {
  job.log(`Reading file content from CSS URL ${url}`);
  return job.source.call(url, readFailure);
}

export async function writeCSS(
  job: Job,
  type: "primary" | "viewer",
  upload: FileContent,
): Promise<StoredContent> {
  const { cssVersion, tenantId } = job.state.envConfigWrite;
  const isV2 = cssVersion !== "v3";
  const url = job.destination.cssUrl + uploadPath(isV2, tenantId);
  job.log(`Uploading ${type} content to destination CSS URL ${url}`);
  const answer = await job.destination.call(url, uploadFailure, { method: "post", upload });
  const content = job.options.simulateOnly ? { blob_id: simulatedId } : readUploadAnswer(answer, isV2);
  if (!content) throw new StepFailure(uploadFailure);
  job.log(`Uploaded blob id ${content.blob_id}`);
  return content;
}

/** Whether a destination file or rendition, which `url` downloads, has these bytes. */
export async function hasContent(
  job: Job,
  copy: JsonRecord,
  url: string,
  { blob }: FileContent,
): Promise<boolean> {
  if (Number(copy.content_size) !== blob.size) return false;
  const present = await job.destination.file(url, readFailure);
  return (await digest(present.blob)) === (await digest(blob));
}

const digest = async (blob: Blob): Promise<string> =>
  new Uint8Array(await crypto.subtle.digest("SHA-256", await blob.arrayBuffer())).join();
