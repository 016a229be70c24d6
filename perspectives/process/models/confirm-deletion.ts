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

/** Before a subscription's model is deleted: asks if older versions of its key are the whole tenant's. */
export async function confirmShared(
  { name, deploymentSpace }: ModelVersion,
  stored: readonly ModelVersion[],
): Promise<boolean> {
  const isShared = (version: ModelVersion) => version.deploymentSpace === "TENANT";
  if (deploymentSpace === "TENANT" || !stored.some(isShared)) return true;
  return askToConfirm({
    title: `Delete ${name} for the whole tenant`,
    verb: "Delete",
    danger: true,
    content: "Some of its versions belong to the tenant, whose other subscriptions may use them.",
  });
}
