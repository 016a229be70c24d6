import { isUser } from "#shell/context";
import { type ContentObject, principalName } from "./content-object.ts";

/** Whether somebody else holds the lock of an object. The service names its owner by e-mail address. */
export function isLockedByOther({ lock_owner }: ContentObject): boolean {
  return lock_owner !== null && (lock_owner.service_account || !isUser(lock_owner));
}

/** Why an object can't be changed now, as the `off` of an action says it; undefined while it can. */
export const changeRefusal = (object: ContentObject): string | undefined =>
  object.lock_owner && isLockedByOther(object) ? `locked by ${principalName(object.lock_owner)}` : undefined;

/** The same for deleting and recycling. */
export const deleteRefusal = (object: ContentObject): string | undefined =>
  object.parent_folder_id === "" && object.category === "folder"
    ? "the root folder can't be deleted"
    : changeRefusal(object);
