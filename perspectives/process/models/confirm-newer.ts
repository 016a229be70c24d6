import { askToConfirm } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

/** Before all versions of a listed model are deleted: asks if somebody has added one since the list was loaded. */
export async function confirmNewer(
  { name, version }: ModelVersion,
  stored: readonly ModelVersion[],
): Promise<boolean> {
  const newest = Math.max(...stored.map((other) => other.version ?? 0));
  if (version === null || newest <= version) return true;
  return askToConfirm({
    title: `Delete version ${newest} of ${name}`,
    verb: "Delete",
    danger: true,
    content: `Your list shows version ${version}. Version ${newest} is newer, and is deleted with the others.`,
  });
}
