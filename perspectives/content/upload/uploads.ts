import { newId } from "#base/id";
import { contentChanged } from "#perspectives/content/objects";
import {
  addTransfer,
  endTransfer,
  type TransferPart,
  totalProgress,
  updateTransfer,
} from "#perspectives/content/transfers";
import { notify } from "#shell/context";
import { FileUpload } from "./file-upload.ts";
import type { StoredContent } from "./storage.ts";

/** A file to store, and what comes of it. */
export interface Upload {
  file: File;
  /** Its content, when that is stored already. */
  content?: StoredContent;
  /** Makes the object that holds the content; false when the service refused. */
  create(content: StoredContent): Promise<boolean>;
  /** Shows the form again, so that what the service refused can be put right. */
  correct(content: StoredContent): void;
}

/** refused: the content is stored, but its object couldn't be made. */
type State = "sending" | "failed" | "refused" | "done";

interface Job extends Upload {
  sending: FileUpload;
  state: State;
}

export interface Uploads {
  /** Settles after the first try: true when all objects are there. */
  firstTry: Promise<boolean>;
  cancel(): void;
}

/** Sends files and makes their objects while the developer goes on working. What failed can be sent again. */
export function startUploads(uploads: readonly Upload[]): Uploads {
  const [only, ...others] = uploads;
  const name = only && others.length === 0 ? only.file.name : `${uploads.length} files`;
  const id = newId();
  const stop = new AbortController();
  const show = () => updateTransfer(id, viewOf(jobs));
  const jobs = uploads.map(
    (upload): Job => ({
      ...upload,
      state: "sending",
      sending: new FileUpload(upload.file, stop.signal, show),
    }),
  );
  const cancel = () => {
    stop.abort();
    endTransfer(id);
  };

  async function run(job: Job): Promise<void> {
    job.state = "sending";
    const content = job.content ?? (await job.sending.send());
    if (stop.signal.aborted) return;
    if ("message" in content) {
      job.state = "failed";
      notify(
        "error",
        `${job.file.name} isn't uploaded yet.|${content.message}|Send it again: it goes on where it stopped.`,
      );
    } else {
      job.content = content;
      job.state = (await job.create(content)) ? "done" : "refused";
    }
    show();
  }

  function settle(): boolean {
    if (jobs.some(({ state }) => state === "done")) contentChanged();
    const isDone = jobs.every(({ state }) => state === "done");
    if (isDone) {
      endTransfer(id);
      notify("success", `Uploaded ${name}.`);
    }
    return isDone;
  }

  function retry(part: TransferPart): void {
    const job = jobs.length === 1 ? jobs[0] : jobs[part.id];
    if (job?.state === "sending") job.sending.resend(part);
    else if (job?.state === "failed") run(job).then(settle);
    else if (job?.state === "refused" && job.content) {
      job.correct(job.content);
      jobs.splice(jobs.indexOf(job), 1);
      if (jobs.length > 0) show();
      else endTransfer(id);
    }
  }

  addTransfer({ id, title: `Upload ${name}`, ...viewOf(jobs), cancel, retry });
  return { firstTry: Promise.all(jobs.map(run)).then(settle), cancel };
}

const statuses: Record<State, string> = {
  sending: "uploading",
  failed: "error",
  refused: "error",
  done: "complete",
};

/** What the tray shows: the parts of a single file, or several files as if they were parts of one. */
function viewOf(jobs: readonly Job[]): { parts: readonly TransferPart[]; progress: number } {
  const [only, ...others] = jobs;
  if (only && others.length === 0 && only.state !== "refused") {
    const { parts } = only.sending;
    const isPlain = parts.length === 1 && parts[0]?.status !== "error";
    return { progress: totalProgress(parts), parts: isPlain ? [] : parts };
  }
  let start = 0;
  const files = jobs.map(({ file, sending, state }, id): TransferPart => {
    const end = start + file.size;
    const progress = state === "sending" ? totalProgress(sending.parts) : 100;
    const part = { id, name: file.name, start, end, status: statuses[state], progress, data: null };
    start = end;
    return part;
  });
  return { progress: totalProgress(files), parts: files };
}
