import { HttpError } from "#sandbox/kernel";
import { principal } from "../principals.ts";
import type { Subscription } from "../subscription.ts";
import type { ContentObject } from "./content-object.ts";

/** Refuses to change what another person has locked, and versions that have a successor. */
export function requireChangeable(object: ContentObject, userId: string): void {
  requireUnlocked(object, userId);
  if (!object.latest) {
    throw new HttpError(409, `Version ${object.version_no} of ${object.name} is not the latest`, {
      errorCode: "VERSION_NOT_LATEST",
    });
  }
}

export function requireUnlocked({ lock_owner, name }: ContentObject, userId: string): void {
  if (!lock_owner || lock_owner === userId) return;
  throw new HttpError(409, `${name} is locked by ${principal(lock_owner).email}`, {
    errorCode: "OBJECT_LOCKED",
  });
}

/**
 * Refuses to delete what is locked by another person or must be kept, by itself or with a folder that it lies in. A lock holds
 * for all versions of a file.
 */
export function requireRemovable(
  { library, policies, holds }: Subscription,
  objects: ContentObject[],
  userId: string,
): void {
  for (const object of objects) {
    for (const version of library.versions(object)) requireUnlocked(version, userId);
    const folders = library.ancestors(object).flat();
    const keeper = [object, ...folders.map((id) => library.find(id))]
      .flatMap((one) => [
        ...(one?.holds ?? []).map((id) => holds.get(id)),
        ...(one?.policies ?? []).map(({ id }) => policies.get(id)),
      ])
      .find((rule) => rule?.enabled);
    if (keeper) {
      throw new HttpError(409, `${object.name} must be kept: ${keeper.title}`, {
        errorCode: "OBJECT_RETAINED",
      });
    }
  }
}
