import { type ReactNode, useState } from "react";
import type { Result } from "#base/result";
import { withConnectionLimit } from "#content/transfers";
import { notify } from "#shell/context";
import { type GoneFile, unpublish } from "./unpublish.ts";

export interface Removal {
  /** What messages call it. */
  name: string;
  /** Lists the versions of files that go. */
  findFiles(): Promise<Result<GoneFile[]>>;
  /** Deletes the objects, and answers whether that succeeded. */
  remove(): Promise<boolean>;
}

/** From here on, a deletion takes long enough to show how far it is. */
const manyFiles = 10;

/**
 * Deletes objects for good. What was published of their files outlives them, so it is deleted next; the user is told what
 * can't be.
 * @returns `run` answers whether the objects are deleted; `progress` belongs into the dialog
 */
export function useRemoval(): {
  run(removal: Removal, signal: AbortSignal): Promise<boolean>;
  progress: ReactNode;
} {
  const [{ done, total }, setCount] = useState({ done: 0, total: 0 });

  async function run({ name, findFiles, remove }: Removal, signal: AbortSignal): Promise<boolean> {
    const found = await findFiles();
    if (signal.aborted) return false;
    if (!found.ok) {
      notify("error", `Nothing was deleted.|${found.reason}`);
      return false;
    }
    if (!(await remove())) return false;
    const files = found.data;
    setCount({ done: 0, total: files.length });
    const failed: { name: string; reason: string }[] = [];
    const clean = async (file: GoneFile) => {
      const problem = await unpublish(file);
      if (problem !== undefined) failed.push({ name: file.name, reason: problem });
      setCount((count) => ({ ...count, done: count.done + 1 }));
    };
    await Promise.all(files.map((file) => withConnectionLimit(() => clean(file))));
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
    return true;
  }

  const isLong = total >= manyFiles && done < total;
  const progress = isLong && (
    <p role="status">
      Deleting what was published: {done.toLocaleString()} of {total.toLocaleString()}
    </p>
  );
  return { run, progress };
}

const mostNames = 5;

function leftOver(name: string, files: string[], reason: string): string {
  const names = [...new Set(files)];
  const others = names.length > mostNames ? ` and ${names.length - mostNames} more` : "";
  return [
    `Deleted ${name}, but documents can still be read under View.`,
    `Delete them there, under "Select publication": ${names.slice(0, mostNames).join(", ")}${others}.`,
    reason,
  ].join("|");
}
