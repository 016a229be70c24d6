import { type Caller, HttpError } from "#sandbox/kernel";
import type { Subscription } from "../subscription.ts";
import type { DeletedObject } from "./bin.ts";
import type { ContentObject } from "./content-object.ts";
import { requireUnique } from "./creation.ts";
import { requireRemovable } from "./guards.ts";
import type { Library } from "./library.ts";

/** Deletes objects with their descendants and relations, into the recycle bin or permanently. */
export function removeObjects(
  subscription: Subscription,
  { userId }: Pick<Caller, "userId">,
  objects: ContentObject[],
  recycle: boolean,
): void {
  const { library, bin, history } = subscription;
  const removed = new Set(objects.flatMap((object) => library.tree(object)));
  const ids = new Set([...removed].map(({ id }) => id));
  for (const relation of library.listType("cms_relation")) {
    if (ids.has(relation.source ?? "") || ids.has(relation.target ?? "")) removed.add(relation);
  }
  requireRemovable(subscription, [...removed], userId);
  const time = new Date().toISOString();
  for (const object of removed) {
    library.remove(object);
    if (recycle) bin.put(object, userId, time);
    const linked = library.children(object.id).filter((child) => !removed.has(child));
    for (const child of linked) unlink(library, child, object.id);
  }
  const action = recycle ? "recycle" : "delete";
  for (const object of objects) {
    updateLatest(subscription, object);
    history.record(object, userId, `${action}_object`, `${subjectOf(object)} was ${action}d`);
  }
  if (!recycle) removeContent(subscription, [...removed]);
}

/** What an event in the history is about. The versions of a file share theirs. */
export const subjectOf = ({ category, version_no }: ContentObject): string =>
  category === "file" ? `Version ${version_no}` : `The ${category}`;

/** Deletes the stored content of what is gone for good. Versions may share it. */
export function removeContent(
  { library, bin, files }: Subscription,
  gone: Pick<ContentObject, "renditions">[],
): void {
  const idsOf = (objects: typeof gone) =>
    objects.flatMap(({ renditions = [] }) => renditions.map(({ blob_id }) => blob_id));
  const ids = new Set(idsOf(gone));
  if (ids.size === 0) return;
  for (const id of [...idsOf(library.all()), ...idsOf(bin.all())]) ids.delete(id);
  for (const id of ids) files.remove(id);
}

/** Brings objects back from the bin, and relations whose ends are both there again. */
export function restoreObjects(subscription: Subscription, objects: DeletedObject[]): void {
  const { library, bin } = subscription;
  const parent = objects[0]?.parent_folder_id;
  if (parent && !library.find(parent)) {
    const isKept = bin.all().some(({ id }) => id === parent);
    const way = isKept ? "is deleted too. Restore the folder first" : "is gone for good";
    throw new HttpError(409, `The folder that held the object ${way}`, {
      errorCode: "PARENT_NOT_FOUND",
    });
  }
  // Another object may have taken such a value meanwhile.
  for (const object of objects) requireUnique(subscription, object);
  const restore = ({ deleted_by, delete_time, ...object }: DeletedObject) => {
    library.put(object);
    bin.remove(object);
  };
  for (const object of objects) restore(object);
  for (const object of objects) updateLatest(subscription, object);
  for (const relation of bin.list()) {
    const { source, target } = relation;
    if (source && target && library.find(source) && library.find(target)) restore(relation);
  }
}

/** Removes an object's link from a folder other than its parent. */
export function unlink(library: Library, object: ContentObject, folderId: string): void {
  const links = object.linked_parent_folder_ids?.filter((id) => id !== folderId);
  library.put({ ...object, linked_parent_folder_ids: links });
}

/** Of the versions that are left, the one with the highest number is the latest. */
function updateLatest({ library }: Subscription, object: ContentObject): void {
  const versions = library.versions(object).sort((a, b) => Number(a.version_no) - Number(b.version_no));
  for (const [index, version] of versions.entries()) {
    const latest = index === versions.length - 1;
    if (version.latest !== latest) library.put({ ...version, latest });
  }
}
