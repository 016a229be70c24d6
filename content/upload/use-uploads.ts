import { useState } from "react";
import type { Ending, RunningDialog } from "#shell/widgets";
import { type StoredFiles, startUploads, type UploadPlan } from "./uploads.ts";

/** Milliseconds for which a dialog waits. Uploads that take longer go on in the tray. */
const dialogWait = 1_000;

type RunUploads = (dialog: RunningDialog, plan: Omit<UploadPlan, "stored">) => Promise<Ending>;

/**
 * Runs the uploads of a dialog. It closes when they finish or after a second, and stays open for corrections if the service
 * refuses the object. "Cancel" ends the uploads that it waits for.
 */
export function useUploads(alreadyStored?: StoredFiles): RunUploads {
  // A second attempt reuses content that is stored.
  const [stored] = useState(() => new Map(alreadyStored));
  return async ({ signal, closeIf }, plan) => {
    const uploads = startUploads({
      ...plan,
      stored,
      create(file, content, signal) {
        stored.set(file, content);
        return plan.create(file, content, signal);
      },
    });
    signal.addEventListener("abort", uploads.cancel);
    // With several files some may already be created when another is refused, so the dialog doesn't wait.
    const time = plan.files.length === 1 ? dialogWait : 0;
    const waiting = new Promise<false>((resolve) => setTimeout(() => resolve(false), time));
    const isRefused = await Promise.race([uploads.isRefused, waiting]);
    if (isRefused) uploads.cancel();
    return closeIf(!isRefused && !signal.aborted);
  };
}
