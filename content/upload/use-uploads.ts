import { useRef, useState } from "react";
import { type StoredFiles, startUploads, type UploadPlan, type Uploads } from "./uploads.ts";

/** Milliseconds for which a dialog waits. Uploads that take longer go on in the tray. */
const patience = 1_000;

interface DialogUploads {
  /** False when the dialog stays, since what was wrong can be put right in it. */
  run(plan: Omit<UploadPlan, "stored">): Promise<boolean>;
  /** Ends what the dialog still waits for, and the dialog. */
  close(): void;
}

/** The uploads that a dialog starts. It closes when they are done, or take their time. */
export function useUploads(onClose: () => void, alreadyStored?: StoredFiles): DialogUploads {
  const waitedFor = useRef<Uploads>(null);
  // A second attempt reuses content that is stored.
  const [stored] = useState(() => new Map(alreadyStored));
  return {
    async run(plan) {
      const uploads = startUploads({
        ...plan,
        stored,
        create(file, content) {
          stored.set(file, content);
          return plan.create(file, content);
        },
      });
      waitedFor.current = uploads;
      // Of several files some may be there when another is refused, so they don't come back here.
      const time = plan.files.length === 1 ? patience : 0;
      const waiting = new Promise<false>((resolve) => setTimeout(() => resolve(false), time));
      const isRefused = await Promise.race([uploads.isRefused, waiting]);
      if (isRefused) uploads.cancel();
      else onClose();
      return !isRefused;
    },
    close() {
      waitedFor.current?.cancel();
      onClose();
    },
  };
}
