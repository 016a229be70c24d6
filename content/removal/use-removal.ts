import { useRef } from "react";
import { newId } from "#base/id";
import { dataOr, type Result } from "#base/result";
import { addTransfer, endTransfer, updateTransfer, withConnectionLimit } from "#content/transfers";
import { notify } from "#shell/context";
import { type GoneFile, isMissing, unpublish } from "./unpublish.ts";

export interface Removal {
  /** What messages call it. */
  name: string;
  /** Lists the versions of files that go. */
  findFiles(): Promise<Result<GoneFile[]>>;
  /** Deletes the objects, and answers whether that succeeded. */
  remove(): Promise<boolean>;
}

/**
 * Deletes objects for good. What was published of their files outlives them, so it is deleted next, while the user goes on; they
 * are told what can't be.
 * @returns a function that answers whether the objects are deleted
 */
export function useRemoval() {
  const known = useRef<GoneFile[]>([]);
  return async ({ name, findFiles, remove }: Removal, signal: AbortSignal): Promise<boolean> => {
    const found = await findFiles();
    if (signal.aborted) return false;
    if (!found.ok && !isMissing(found)) {
      notify("error", `Nothing was deleted.|${found.reason}`);
      return false;
    }
    const files = dataOr(found, []);
    // Otherwise an earlier attempt has deleted them, and its answer was lost.
    if (files.length > 0) known.current = files;
    if (!(await remove())) return false;
    void unpublishAll(name, known.current);
    return true;
  };
}

async function unpublishAll(name: string, files: GoneFile[]): Promise<void> {
  const id = newId();
  const stop = new AbortController();
  const title = `Delete publications of ${name}`;
  addTransfer({ id, title, progress: 0, parts: [], cancel: () => stop.abort() });
  const failed: { name: string; reason: string }[] = [];
  let done = 0;
  const clean = async (file: GoneFile) => {
    const reason = stop.signal.aborted ? "You canceled this." : await unpublish(file);
    if (reason !== undefined) failed.push({ name: file.name, reason });
    updateTransfer(id, { progress: Math.floor((++done / files.length) * 100) });
  };
  const running: Promise<void>[] = [];
  // Each waits for its turn alone, so that an upload or a download needn't wait for all.
  for (const file of files)
    await new Promise<void>((start) => {
      const work = () => {
        start();
        return clean(file);
      };
      running.push(withConnectionLimit(work));
    });
  await Promise.all(running);
  endTransfer(id);
  if (failed[0])
    notify(
      "warning",
      leftOver(
        name,
        failed.map((one) => one.name),
        failed[0].reason,
      ),
    );
  else notify("success", `Deleted ${name}.`);
}

const mostNames = 5;

function leftOver(name: string, files: string[], reason: string): string {
  const names = [...new Set(files)];
  const others = names.length > mostNames ? ` and ${names.length - mostNames} more` : "";
  return [
    `Deleted ${name}, but documents may still be readable under View.`,
    `Delete them there, under "Select publication": ${names.slice(0, mostNames).join(", ")}${others}.`,
    reason,
  ].join("|");
}
