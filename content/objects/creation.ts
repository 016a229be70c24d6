import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { mapResult, type Result, success } from "#base/result";
import { cmsCondition } from "#content/cms";
import {
  createOnce,
  type Expected,
  expectJson,
  type Lookup,
  loadList,
  request,
  serviceRequest,
} from "#shell/net";
import { contentChanged } from "./changes.ts";
import { expectCollection, joinFilters, readAllRows } from "./content-list.ts";
import { type ContentObject, readContentObject } from "./content-object.ts";
import { everyVersion, expectObject, type ObjectRef, objectPath, readChanged } from "./requests.ts";

interface Creation<Data> {
  path: string;
  data: JsonRecord;
  expected: Expected<Data>;
  lookup: Lookup<Data>;
  /** Equal for attempts to create the same. By default, the address and the body. */
  key?: string;
}

/** Posts something new without making it twice. A failure is shown in the notification bar. */
export async function createContent<Data>({
  path,
  data,
  ...creation
}: Creation<Data>): Promise<Result<Data>> {
  const result = await createOnce({
    ...creation,
    request: serviceRequest("post", path, { data, isAction: true }),
  });
  // Without a status, the failure is about an earlier attempt, which may have changed the content. With 404, the folder
  // may have been deleted.
  if (result.ok || !("status" in result) || result.status === 404) contentChanged();
  return result;
}

/** A list of the content service, for a `Lookup`. */
export const loadCollection = (path: string) => loadList(path, expectCollection(readRecord));

const storedIds = (renditions: unknown): string[] =>
  readList(renditions)
    .map((rendition) => readText(readRecord(rendition).blob_id))
    .filter(Boolean);

/** Content is stored once for each object, so a file is known by it. */
function provenBy({ renditions }: JsonRecord): Lookup<unknown>["isProven"] {
  const ids = storedIds(renditions);
  if (ids.length === 0) return undefined;
  return async (row) => {
    const object = readContentObject(row);
    if (!object) return success(false);
    const contents = await readAllRows(`${objectPath(object)}/contents`, readRecord);
    return mapResult(contents, (stored) => storedIds(stored).some((id) => ids.includes(id)));
  };
}

/** Looks for a new object by its name, and by its folder if it has one. */
export function lookUpByName(listPath: string, sent: JsonRecord): Lookup<ContentObject> {
  const filter = joinFilters(
    cmsCondition("name", "eq", readText(sent.name)),
    sent.parent_folder_id ? cmsCondition("parent_folder_id", "eq", readText(sent.parent_folder_id)) : "",
  );
  return {
    load: loadCollection(`${listPath}?page=1&items-per-page=20&sortby=create_time desc&filter=${filter}`),
    madeAt: "create_time",
    madeBy: "created_by",
    sent,
    isProven: provenBy(sent),
    // A row may lack some values.
    whole: async (row) => {
      const object = readContentObject(row);
      if (!object) return success(row);
      return request(serviceRequest("get", objectPath(object)), expectJson(readRecord), { quiet: true });
    },
    read: readContentObject,
  };
}

export async function createObject(
  category: string,
  type: string,
  members: JsonRecord,
): Promise<Result<ContentObject>> {
  const path = `/cms/instances/${category}/${type}`;
  const created = await createContent({
    path,
    data: members,
    expected: expectObject,
    lookup: lookUpByName(path, members),
    key: `${path} ${members.name} ${members.parent_folder_id}`,
  });
  return readChanged(created, { category, type });
}

/** Adds a version on top of the latest version of a file. */
export async function createVersion(
  file: ObjectRef,
  members: JsonRecord,
  query = "",
): Promise<Result<ContentObject>> {
  const path = `${objectPath(file)}/nextVersion`;
  const versions = `${objectPath(file)}/versions?page=1&items-per-page=20&sortby=update_time desc&filter=${everyVersion}`;
  const created = await createContent({
    path: path + query,
    data: members,
    expected: expectObject,
    lookup: {
      load: loadCollection(versions),
      madeAt: "update_time",
      madeBy: "updated_by",
      isProven: provenBy(members),
      read: (row) => (row.id === file.id ? null : readContentObject(row)),
    },
    key: path,
  });
  return readChanged(created, file);
}
