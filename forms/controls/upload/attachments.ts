/** The files of an upload control: their states, the checks of a batch, and the form in which they are stored. */
import { newHexId } from "#base/id";
import { isRecord, readList } from "#base/json";

export type UploadState =
  "WAITING" | "UPLOADING" | "SUCCESS" | "FAILED" | "FILETYPENOTSUPPORTED" | "EXCEEDEDFILELIMIT";

export type FileDescription = Pick<File, "name" | "size" | "type">;

export interface Attachment {
  attachmentId: string;
  /** The chosen file; only its description where the form's data brought it. */
  file: File | FileDescription;
  uploadState: UploadState;
}

/** The value of a bound upload is a list of these, one for each transferred file. */
type StoredAttachment = FileDescription & { attachmentId: string };

export interface UploadLimits {
  maxFileSize: number | string;
  maxFileSizeUnit: string;
  maxFileCount: number;
  /** Extensions without the dot, separated by commas. */
  supportedFileTypes: string;
}

const bytesPerUnit = { KB: 1024, MB: 1024 ** 2, GB: 1024 ** 3 };

export const isRefused = ({ uploadState }: Attachment): boolean =>
  uploadState === "FILETYPENOTSUPPORTED" || uploadState === "EXCEEDEDFILELIMIT";

export const isInProgress = ({ uploadState }: Attachment): boolean =>
  uploadState === "WAITING" || uploadState === "UPLOADING";

export const hasSucceeded = ({ uploadState }: Attachment): boolean => uploadState === "SUCCESS";

export function getSizeUnit({ maxFileSizeUnit: unit }: UploadLimits): keyof typeof bytesPerUnit {
  return unit === "KB" || unit === "GB" ? unit : "MB";
}

/** The attachments that a batch adds. When its acceptable files are too many, it adds only the refused ones. */
export function checkBatch(
  files: readonly FileDescription[],
  present: readonly Attachment[],
  limits: UploadLimits,
): { added: Attachment[]; isTooMany: boolean } {
  const batch = files.map((file) => ({
    attachmentId: newHexId(),
    file,
    uploadState: checkFile(file, limits),
  }));
  const count = [...present, ...batch].filter((attachment) => !isRefused(attachment)).length;
  const isTooMany = batch.some(isInProgress) && count > limits.maxFileCount;
  return { added: isTooMany ? batch.filter(isRefused) : batch, isTooMany };
}

/** The stored list with a file added before those that were chosen after it. Other entries stay as they are. */
export function addStoredFile(
  value: unknown,
  attachment: Attachment,
  chosen: readonly Attachment[],
): unknown[] {
  const { attachmentId, file } = attachment;
  const entry: StoredAttachment = { attachmentId, name: file.name, size: file.size, type: file.type };
  const later = chosen.slice(chosen.indexOf(attachment) + 1);
  const stored = readList(value);
  const index = stored.findIndex((other) => later.some((laterOne) => isEntryOf(other, laterOne)));
  return stored.toSpliced(index < 0 ? stored.length : index, 0, entry);
}

export const isEntryOf = (entry: unknown, { attachmentId }: Attachment): boolean =>
  isRecord(entry) && entry.attachmentId === attachmentId;

/** Makes the transferred attachments those of a stored value. The others stay. */
export function mergeStoredValue(attachments: readonly Attachment[], value: unknown): Attachment[] {
  const stored = new Map<string, FileDescription>();
  for (const { attachmentId, name, size, type } of readList(value).filter(isRecord)) {
    if (typeof attachmentId !== "string") continue;
    stored.set(attachmentId, { name: String(name ?? ""), size: Number(size ?? 0), type: String(type ?? "") });
  }
  const kept = attachments.filter((known) => !hasSucceeded(known) || stored.has(known.attachmentId));
  for (const { attachmentId } of kept) stored.delete(attachmentId);
  const added = [...stored].map(
    ([attachmentId, file]): Attachment => ({ attachmentId, file, uploadState: "SUCCESS" }),
  );
  return [...kept, ...added];
}

function checkFile({ name, size }: FileDescription, limits: UploadLimits): UploadState {
  const extension = /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase();
  const supported = String(limits.supportedFileTypes)
    .split(",")
    .map((type) =>
      type
        .trim()
        .toLowerCase()
        .replace(/^\*?\./, ""),
    );
  if (!extension || !supported.includes(extension)) return "FILETYPENOTSUPPORTED";
  const maxBytes = Number(limits.maxFileSize) * bytesPerUnit[getSizeUnit(limits)];
  return size > maxBytes ? "EXCEEDEDFILELIMIT" : "WAITING";
}
