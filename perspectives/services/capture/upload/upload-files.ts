import { fileExtension } from "#base/file";
import { allOf, failure, type Result, success } from "#base/result";
import {
  captureErrorCode,
  captureFileTypes,
  type FileReference,
  uploadInPieces,
} from "#perspectives/services/clients/capture";
import type { JobContext } from "./job.tsx";

const pageNames = new Intl.Collator(undefined, { numeric: true });

/** Files that were chosen or dropped together, by name. Systems hand them over with the last one clicked first. */
export const inPageOrder = (files: readonly File[]): File[] => {
  const nameOf = ({ name }: File) => name.replace(fileExtension, "");
  return files.toSorted((a, b) => pageNames.compare(nameOf(a), nameOf(b)));
};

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

/** The service's error when the session no longer has a file. */
const lostFile = "ER1044";

/** Files that stay in the capture session, so that several services can run on them. */
export class SessionFiles {
  #files: FileReference[] | undefined;

  /** Runs a service. The files are uploaded before the first run, and again once the session has lost them. */
  async use<Data>(
    upload: () => Promise<Result<FileReference[]>>,
    work: (files: FileReference[]) => Promise<Result<Data>>,
  ): Promise<Result<Data>> {
    const earlier = this.#files && (await work(this.#files));
    if (earlier && (earlier.ok || captureErrorCode(earlier) !== lostFile)) return earlier;
    const uploaded = await upload();
    if (!uploaded.ok) return uploaded;
    this.#files = uploaded.data;
    return work(uploaded.data);
  }
}
