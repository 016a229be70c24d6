import { formatDateTimes } from "#base/date";
import { dataOr, failure, mapResult, type Result } from "#base/result";
import { isUser, notify } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { askToConfirm, readStored } from "#shell/widgets";
import { contentChanged } from "./changes.ts";
import { expectCollection } from "./content-list.ts";
import { type ContentObject, principalName, readContentObject } from "./content-object.ts";
import { expectObject, latestVersionPath, type ObjectRef, objectPath } from "./requests.ts";

/**
 * Reads an object before a change is stored; null if it is gone. Of a file that is the latest version, since the service
 * changes no other: somebody may have added one since the object was read.
 */
export async function readStoredObject(object: ObjectRef): Promise<Result<ContentObject | null>> {
  const read = (one: ObjectRef) => readStored(serviceRequest("get", objectPath(one)), expectObject);
  const stored = await read(object);
  if (!stored.ok || !stored.data || stored.data.latest) return stored;
  const versions = await request(
    serviceRequest("get", latestVersionPath(object)),
    expectCollection(readContentObject),
  );
  const latest = mapResult(versions, ([first]) => first ?? null);
  // A list row may lack values.
  return latest.ok && latest.data ? read(latest.data) : latest;
}

/**
 * The version that a user means with a `listed` object: the latest, if the listed one was that, since somebody may have
 * added one. Null if it is gone or can't be read, which is shown.
 */
export async function readMeantVersion(listed: ContentObject): Promise<ContentObject | null> {
  if (listed.category !== "file" || !listed.latest) return listed;
  const stored = await readStoredObject(listed);
  if (stored.ok && stored.data?.id !== listed.id) contentChanged();
  if (stored.ok && !stored.data)
    notify("error", `Version ${listed.version_no} of ${listed.name} was deleted meanwhile.`);
  return dataOr(stored, null);
}

/** The version that gets a rendition. Asks if somebody has added one since, whose content may be another. */
export async function confirmAddition(opened: ContentObject): Promise<ContentObject | null> {
  const meant = await readMeantVersion(opened);
  if (!meant || meant.id === opened.id) return meant;
  const isConfirmed = await askToConfirm({
    title: `Add to version ${meant.version_no} of ${meant.name}`,
    verb: "Add",
    content: `${savedBy(meant)}, after you opened it.`,
  });
  return isConfirmed ? meant : null;
}

/**
 * The version that a new one goes on top of; null if the file is gone. Asks first if somebody has added one since the file
 * was `opened`, or has given it another name than the user's `newName`.
 */
export async function confirmNewVersion(
  opened: ContentObject,
  newName = opened.name,
): Promise<Result<ContentObject | null>> {
  const stored = await readStoredObject(opened);
  if (!stored.ok || !stored.data) return stored;
  const { id, name } = stored.data;
  const replaced = [
    id !== opened.id &&
      `${savedBy(stored.data)}${opened.latest ? ", after you opened it" : ""}. Yours becomes the latest version.`,
    ![opened.name, name].includes(newName) &&
      name !== opened.name &&
      `Its name is ${name} now, and becomes ${newName}.`,
  ].filter(Boolean);
  if (replaced.length === 0) return stored;
  const question = { title: `Replace ${name}`, verb: "Replace", content: replaced.join(" ") };
  return (await askToConfirm(question)) ? stored : failure("Nothing was saved.");
}

/** The file as it is deleted with all versions; null if it isn't to be. Asks first if somebody has added one since it was `listed`. */
export async function confirmDeletion(listed: ContentObject): Promise<ContentObject | null> {
  const stored = await readStoredObject(listed);
  if (!stored.ok) return null;
  if (!stored.data || stored.data.id === listed.id) return listed;
  const { name, version_no } = stored.data;
  const isConfirmed = await askToConfirm({
    title: `Delete version ${version_no} of ${name}`,
    verb: "Delete",
    danger: true,
    content: `${savedBy(stored.data)}, after your list was loaded. It is deleted with the others.`,
  });
  return isConfirmed ? stored.data : null;
}

const savedBy = ({ updated_by, update_time }: ContentObject): string =>
  `${isUser(updated_by) ? "You have" : `${principalName(updated_by)} has`} saved it on ${formatDateTimes(update_time, false)}`;
