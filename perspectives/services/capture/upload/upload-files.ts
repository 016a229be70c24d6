import { allOf, failure, type Result, success } from "#base/result";
import { captureFileTypes, type FileReference, uploadInPieces } from "#perspectives/services/clients/capture";
import type { JobContext } from "./job.tsx";

/** Uploads files to the capture session in their order; none of them if one isn't accepted. */
export async function uploadFiles(
  files: readonly File[],
  { options, report }: JobContext,
  isJpegOnly = false,
): Promise<Result<FileReference[]>> {
  const types = allOf(files.map(({ name }) => captureFileTypes(name)));
  if (!types.ok) return types;
  const other = isJpegOnly && files.find((_, index) => types.data[index]?.fileType !== "jpg");
  if (other) return failure(`${other.name} isn't a JPEG image. Remove it, and choose JPEG images only.`);
  const references = [];
  for (const file of files) {
    const onProgress = (percent: number) => report(`Uploading ${file.name}`, percent);
    onProgress(0);
    const uploaded = await uploadInPieces(file, file.name, { ...options, onProgress });
    if (!uploaded.ok) return uploaded;
    references.push(uploaded.data);
  }
  return success(references);
}
