import { type JsonRecord, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { cmsCondition } from "#content/cms";
import { notify } from "#shell/context";
import { type Expected, isUnconfirmed, notifyFailure, request, serviceRequest } from "#shell/net";
import { contentChanged } from "./changes.ts";
import { expectCollection, joinFilters } from "./content-list.ts";
import { type ContentObject, readContentObject } from "./content-object.ts";
import { expectObject, latestVersionPath, type ObjectRef, objectPath } from "./requests.ts";

/** How to find out whether a creation was carried out. */
interface Lookup<Data> {
  /** Address of a list that would hold the new entry. */
  path: string;
  /** Null unless the row is the new entry. `isRecent` tells whether a service time lies after the request was sent. */
  read(row: JsonRecord, isRecent: (time: unknown) => boolean): Data | null;
}

interface Creation<Data> {
  path: string;
  data: object;
  expected: Expected<Data>;
  lookup: Lookup<Data>;
}

interface Attempt {
  /** By the page's clock, in milliseconds. */
  sentAt: number;
  body: string;
}

/** Attempts that the service has neither confirmed nor refused, by their two paths. */
const unconfirmed = new Map<string, Attempt>();

/**
 * Posts something new without making it twice. If no confirmation arrives, it looks for the new entry at once, and
 * again before the request is repeated. A failure is shown in the notification bar.
 */
export async function createOnce<Data>({
  path,
  data,
  expected,
  lookup,
}: Creation<Data>): Promise<Result<Data>> {
  const key = `${path} ${lookup.path}`;
  const body = JSON.stringify(data);
  const settle = (result: Result<Data>) => {
    unconfirmed.delete(key);
    contentChanged();
    return result;
  };

  const earlier = unconfirmed.get(key);
  if (earlier) {
    const found = await findCreated(lookup, earlier);
    if (!found.ok) return fail(`It isn't known yet whether the earlier attempt succeeded. ${found.reason}`);
    if (found.data !== null)
      return settle(
        earlier.body === body
          ? success(found.data)
          : fail("The earlier attempt succeeded, with the values entered then."),
      );
  }

  const attempt = { sentAt: Date.now(), body };
  const result = await request(serviceRequest("post", path, { data, isAction: true }), expected, {
    quiet: true,
  });
  if (result.ok) return settle(result);
  if (isUnconfirmed(result)) {
    unconfirmed.set(key, attempt);
    const found = await findCreated(lookup, attempt);
    if (found.ok && found.data !== null) return settle(success(found.data));
  }
  notifyFailure(result);
  return result;
}

function fail(reason: string): Result<never> {
  notify("error", reason);
  return failure(reason);
}

/** The Date header counts whole seconds. */
const clockResolution = 1_000;

async function findCreated<Data>(
  { path, read }: Lookup<Data>,
  { sentAt }: Attempt,
): Promise<Result<Data | null>> {
  const result = await request(serviceRequest("get", path), expectCollection(readRecord), { quiet: true });
  if (!result.ok) return result;
  // The service's clock may differ from the page's.
  const clockOffset = Date.parse(result.headers.date ?? "") - Date.now() || 0;
  const isRecent = (time: unknown) => Date.parse(readText(time)) >= sentAt + clockOffset - clockResolution;
  return success(result.data.map((row) => read(row, isRecent)).find((entry) => entry !== null) ?? null);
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

export function createObject(
  category: string,
  type: string,
  members: JsonRecord,
): Promise<Result<ContentObject>> {
  const path = `/cms/instances/${category}/${type}`;
  return createOnce({ path, data: members, expected: expectObject, lookup: lookUpByName(path, members) });
}

/** Adds a version on top of the latest version of a file. */
export const createVersion = (file: ObjectRef, members: JsonRecord): Promise<Result<ContentObject>> =>
  createOnce({
    path: `${objectPath(file)}/nextVersion`,
    data: members,
    expected: expectObject,
    lookup: {
      path: latestVersionPath(file),
      read: (row, isRecent) =>
        row.id !== file.id && isRecent(row.update_time) ? readContentObject(row) : null,
    },
  });
