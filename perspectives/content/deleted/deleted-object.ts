/*
 * Extends a content object with who deleted it and when, as read from an answer of the recycle
 * bin.
 */
import { readRecord, readText } from "#base/json";
import { type ContentObject, type Principal, readContentObject, readPrincipal } from "#content/objects";

/** An object in the recycle bin. */
export interface DeletedObject extends ContentObject {
  deleted_by: Principal;
  delete_time: string;
}

export function readDeletedObject(answer: unknown): DeletedObject | null {
  const object = readContentObject(answer);
  const { deleted_by, delete_time } = readRecord(answer);
  // Null if the answer holds no readable content object, whatever its deletion members say.
  return object && { ...object, deleted_by: readPrincipal(deleted_by), delete_time: readText(delete_time) };
}
