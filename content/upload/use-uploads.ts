import { useRef, useState } from "react";
import { type StoredFiles, startUploads, type UploadPlan, type Uploads } from "./uploads.ts";

/** Milliseconds for which a dialog waits. Uploads that take longer go on in the tray. */
const dialogWait = 1_000;

interface DialogUploads {
  /** False if the service refused the object; the dialog then stays open for corrections. */
  run(plan: Omit<UploadPlan, "stored">): Promise<boolean>;
  /** Cancels the uploads that the dialog is waiting for, and closes it. */
  close(): void;
}

/** Runs the uploads of a dialog. The dialog closes when they finish or after a second. */
export function useUploads(onClose: () => void, alreadyStored?: StoredFiles): DialogUploads {
  const awaited = useRef<Uploads>(null);
  // A second attempt reuses content that is stored.
  const [stored] = useState(() => new Map(alreadyStored));
  return {
    async run(plan) {
      const uploads = startUploads({
        ...plan,
        stored,
        create(file, content, signal) {
          stored.set(file, content);
          return plan.create(file, content, signal);
        },
      });
      awaited.current = uploads;
      // With several files some may already be created when another is refused, so the dialog doesn't wait.
      const time = plan.files.length === 1 ? dialogWait : 0;
      const waiting = new Promise<false>((resolve) => setTimeout(() => resolve(false), time));
      const isRefused = await Promise.race([uploads.isRefused, waiting]);
      if (isRefused) uploads.cancel();
      else onClose();
      return !isRefused;
    },
    close() {
      awaited.current?.cancel();
      onClose();
    },
  };
}
