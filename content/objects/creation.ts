import { type JsonRecord, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { cmsCondition } from "#content/cms";
import {
  type Expected,
  findInList,
  createOnce as postOnce,
  type ReadCreated,
  serviceRequest,
} from "#shell/net";
import { contentChanged } from "./changes.ts";
import { expectCollection, joinFilters } from "./content-list.ts";
import { type ContentObject, readContentObject } from "./content-object.ts";
import { expectObject, latestVersionPath, type ObjectRef, objectPath, readChanged } from "./requests.ts";

/** How to find out whether a creation was carried out. */
interface Lookup<Data> {
  /** Address of a list that would hold the new entry. */
  path: string;
  read: ReadCreated<Data>;
}

interface Creation<Data> {
  path: string;
  data: object;
  expected: Expected<Data>;
  lookup: Lookup<Data>;
}

/** Posts something new without making it twice. A failure is shown in the notification bar. */
export async function createOnce<Data>({
  path,
  data,
  expected,
  lookup,
}: Creation<Data>): Promise<Result<Data>> {
  const result = await postOnce({
    request: serviceRequest("post", path, { data, isAction: true }),
    expected,
    key: `${path} ${lookup.path}`,
    find: findInList(lookup.path, expectCollection(readRecord), lookup.read),
  });
  // Without a status, the failure is about an earlier attempt, which may have changed the content. With 404, the folder
  // may have been deleted.
  if (result.ok || !("status" in result) || result.status === 404) contentChanged();
  return result;
}

/** Looks for a new object by its name, and by its folder if it has one. */
export function lookUpByName(
  listPath: string,
  { name, parent_folder_id }: JsonRecord,
): Lookup<ContentObject> {
  const filter = joinFilters(
    cmsCondition("name", "eq", readText(name)),
    parent_folder_id ? cmsCondition("parent_folder_id", "eq", readText(parent_folder_id)) : "",
  );
  return {
    path: `${listPath}?page=1&items-per-page=1&sortby=create_time desc&filter=${filter}`,
    read: (row, isRecent) => (isRecent(row.create_time) ? readContentObject(row) : null),
  };
}

export async function createObject(
  category: string,
  type: string,
  members: JsonRecord,
): Promise<Result<ContentObject>> {
  const path = `/cms/instances/${category}/${type}`;
  const lookup = lookUpByName(path, members);
  const created = await createOnce({ path, data: members, expected: expectObject, lookup });
  return readChanged(created, { category, type });
}

/** Adds a version on top of the latest version of a file. */
export async function createVersion(
  file: ObjectRef,
  members: JsonRecord,
  query = "",
): Promise<Result<ContentObject>> {
  const created = await createOnce({
    path: `${objectPath(file)}/nextVersion${query}`,
    data: members,
    expected: expectObject,
    lookup: {
      path: latestVersionPath(file),
      read: (row, isRecent) =>
        row.id !== file.id && isRecent(row.update_time) ? readContentObject(row) : null,
    },
  });
  return readChanged(created, file);
}
