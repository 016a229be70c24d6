import { newId } from "#base/id";
import { success } from "#base/result";
import type { StoredContent } from "#content/publications";
import {
  addTransfer,
  endTransfer,
  type TransferPart,
  totalProgress,
  updateTransfer,
} from "#content/transfers";
import { notify } from "#shell/context";
import { FileUpload } from "./file-upload.ts";

/** Content that is already uploaded, by file. */
export type StoredFiles = ReadonlyMap<File, StoredContent>;

export interface UploadPlan {
  files: readonly File[];
  /** Files that needn't be uploaded again. */
  stored: StoredFiles;
  /** Makes the object that holds the content; false when the service refused. The signal aborts when the upload is canceled. */
  create(file: File, content: StoredContent, signal: AbortSignal): Promise<boolean>;
  /** Shown once all objects are created, but for those that went back to the form. */
  successText(created: readonly File[]): string;
  /** Reopens the dialog for files whose objects the service refused. */
  correct(refused: StoredFiles): void;
}

/** refused: the content is stored, but the service didn't take its object. */
type State = "sending" | "failed" | "refused" | "done";

interface Job {
  id: number;
  file: File;
  upload: FileUpload;
  content: StoredContent | undefined;
  state: State;
}

export interface Uploads {
  /** Settles after the first try: true when the service refused an object. */
  isRefused: Promise<boolean>;
  cancel(): void;
}

/** Uploads files and creates their objects in the background. Failed ones can be retried from the tray. */
export function startUploads({ files, stored, create, successText, correct }: UploadPlan): Uploads {
  const isSingle = files.length === 1;
  const name = isSingle ? files[0]?.name : `${files.length} files`;
  const transferId = newId();
  const stop = new AbortController();
  let jobs = files.map((file, id): Job => {
    const upload = new FileUpload(file, stop.signal, show);
    return { id, file, upload, content: stored.get(file), state: "sending" };
  });

  function show(): void {
    updateTransfer(transferId, viewOf(jobs, isSingle));
  }

  async function run(job: Job): Promise<void> {
    job.state = "sending";
    const content = job.content ? success(job.content) : await job.upload.send();
    if (stop.signal.aborted) return;
    if (!content.ok) {
      job.state = "failed";
      notify(
        "error",
        `${job.file.name} isn't uploaded yet.|${content.reason}|"Try again" resumes the upload.`,
      );
    } else {
      job.content = content.data;
      job.state = (await create(job.file, content.data, stop.signal)) ? "done" : "refused";
    }
    show();
  }

  function settle(): void {
    if (jobs.some(({ state }) => state !== "done")) return;
    endTransfer(transferId);
    if (jobs.length > 0) notify("success", successText(jobs.map(({ file }) => file)));
  }

  function retry(part: TransferPart): void {
    const job = isSingle ? jobs[0] : jobs.find(({ id }) => id === part.id);
    if (job?.state === "sending") job.upload.resend(part);
    if (job?.state === "failed") run(job).then(settle);
    if (job?.state === "refused") reopenRefused();
  }

  /** All refused files go back to the form at once, since it can show only once. */
  function reopenRefused(): void {
    const refused = jobs.filter(({ state }) => state === "refused");
    correct(new Map(refused.flatMap(({ file, content }) => (content ? [[file, content]] : []))));
    jobs = jobs.filter(({ state }) => state !== "refused");
    show();
    settle();
  }

  const cancel = () => {
    stop.abort();
    endTransfer(transferId);
  };
  addTransfer({ id: transferId, title: `Upload ${name}`, ...viewOf(jobs, isSingle), cancel, retry });
  const firstTry = Promise.all(jobs.map(run)).then(settle);
  return { isRefused: firstTry.then(() => jobs.some(({ state }) => state === "refused")), cancel };
}

const statuses: Record<State, string> = {
  sending: "uploading",
  failed: "error",
  refused: "error",
  done: "complete",
};

/**
 * The tray's rows: the parts of a single file, or one row for each file. A single file that failed as a whole gets one
 * row.
 */
function viewOf(
  jobs: readonly Job[],
  isSingle: boolean,
): { parts: readonly TransferPart[]; progress: number } {
  const [first] = jobs;
  if (isSingle && first) {
    const { parts } = first.upload;
    const isInParts = parts.length > 1;
    const hasFailedParts = isInParts && parts.some(({ status }) => status === "error");
    if (hasFailedParts || statuses[first.state] !== "error")
      return { progress: totalProgress(parts), parts: isInParts ? parts : [] };
  }
  let start = 0;
  const parts = jobs.map(({ id, file, upload, state }): TransferPart => {
    const end = start + file.size;
    const progress = state === "sending" ? totalProgress(upload.parts) : 100;
    const part = { id, name: file.name, start, end, status: statuses[state], progress, data: null };
    start = end;
    return part;
  });
  return { progress: totalProgress(parts), parts };
}
