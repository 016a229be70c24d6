import { type Result, success } from "#base/result";
import {
  type ApiRequest,
  type ApiResult,
  type Expected,
  expectAnything,
  expectConfirmation,
  expectJson,
  expectStatus,
  isUnconfirmed,
  type Method,
  notifyFailure,
  type RequestOptions,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { contentChanged, markRemoved } from "./changes.ts";
import { expectCollection, joinFilters } from "./content-list.ts";
import { type ContentObject, readContentObject } from "./content-object.ts";

/*
 * Requests that read and change single objects. A failure is shown in the notification bar, so most changes only return
 * whether they succeeded. Every change reloads the open lists.
 */

/** What the service needs to address an object. */
export type ObjectRef = Pick<ContentObject, "category" | "type" | "id">;

export const rootFolderId = "subscription-root";

export const objectPath = ({ category, type, id }: ObjectRef): string =>
  `/cms/instances/${category}/${type}/${encodeURIComponent(id)}`;

/** Address of a list that holds only the latest version of a file. */
export const latestVersionPath = (file: ObjectRef): string =>
  `${objectPath(file)}/versions?page=1&items-per-page=1&filter=latest eq 'true'`;

/** Lists all versions of files. Without it the service may list the latest ones alone. */
export const everyVersion = "(latest eq 'false' or latest eq 'true')";

type Options = Partial<Omit<ApiRequest, "method" | "url">> & Pick<RequestOptions, "quiet">;

export const expectObject = expectJson(readContentObject);

/** Reads the object at a path with all its values; a list row may lack some. */
export const fetchObject = (path: string, { quiet, ...options }: Options = {}) =>
  request(serviceRequest("get", path, options), expectObject, { quiet });

/** An object of a known kind, or of any. */
export const readObject = (id: string, kind: "folder" | "case" | "any" = "any", options: Options = {}) =>
  fetchObject(objectPath({ category: kind, type: `cms_${kind}`, id }), options);

export const idFilter = (ids: readonly string[]): string =>
  `id=(${ids.map((id) => `'${encodeURIComponent(id)}'`).join(",")})`;

/** Objects by their ids; `condition` narrows or widens the filter. The caller reports a failure. */
export async function readObjects(
  ids: readonly string[],
  condition = "",
  signal?: AbortSignal,
): Promise<Result<ContentObject[]>> {
  if (ids.length === 0) return success([]);
  const filter = joinFilters(idFilter(ids), condition);
  const path = `/cms/instances/any/cms_any?page=1&items-per-page=${ids.length}&filter=${filter}`;
  return request(serviceRequest("get", path, { signal }), expectCollection(readContentObject), {
    quiet: true,
  });
}

/** Whether the content may differ from what the lists show: the change was made, or somebody else has deleted its object. */
const isStale = (result: ApiResult): boolean => result.ok || isUnconfirmed(result) || result.status === 404;

/** Sends a change that the user asked for. */
export async function changeContent<Data>(
  method: Method,
  path: string,
  data: unknown,
  expected: Expected<Data>,
): Promise<ApiResult<Data>> {
  const result = await request(serviceRequest(method, path, { data, isAction: true }), expected);
  if (isStale(result)) contentChanged();
  return result;
}

/** Whether a change was made, and the status of a failed one. */
export interface Outcome {
  ok: boolean;
  status?: number;
}

/**
 * Sends a change after which nothing is left at `path`.
 * @param statuses those that the service confirms it with; by default any, with a body if it is 200
 */
export const removeContent = async (path: string, ...statuses: number[]): Promise<boolean> =>
  (await takeAway("delete", path, statuses.length > 0 ? expectStatus(...statuses) : undefined)).ok;

async function takeAway(method: Method, path: string, expected?: Expected<true>): Promise<Outcome> {
  const result = await removeOnce({
    request: serviceRequest(method, path, { isAction: true }),
    expected,
    quiet: true,
  });
  const isEmpty = "status" in result && result.status === 200 && result.data === "";
  const isDone = result.ok || (isEmpty && (await isGone(path)));
  if (!isDone && "status" in result) notifyFailure(result);
  contentChanged();
  return isDone ? { ok: true } : result;
}

/** Looks whether a removal was made, since an empty answer may come from a gateway. */
async function isGone(path: string): Promise<boolean> {
  const removed = path.replace(/(\/all)?(\?.*)?$/, "");
  const found = await request(serviceRequest("get", removed), expectAnything, { quiet: true });
  return found.status === 404;
}

let saves = 0;

/** How many objects and versions this page has created or edited. */
export const saveCount = (): number => saves;

/** The object after a change. The service may confirm that with no more than the id; the rest is read then. */
export async function readChanged(
  result: Result<ContentObject>,
  { category, type }: Omit<ObjectRef, "id">,
): Promise<Result<ContentObject>> {
  if (result.ok) saves++;
  if (!result.ok || result.data.category !== "") return result;
  const object = { ...result.data, category, type };
  const whole = await fetchObject(objectPath(object), { quiet: true });
  return success(whole.ok ? whole.data : object);
}

/** Changes the given members: `name`, `description`, `owner`, `properties`, `traits`. */
export const changeObject = async (object: ObjectRef, changes: Record<string, unknown>) =>
  readChanged(await changeContent("patch", objectPath(object), changes, expectObject), object);

const versionsPath = (object: ObjectRef, allVersions: boolean): string =>
  objectPath(object) + (allVersions ? "/all" : "");

/** Deletes an object for good: a folder with its contents, of a file one version or all. */
export const deleteObject = (object: ObjectRef, allVersions = false) =>
  removeObject(object, versionsPath(object, allVersions));

/** Puts an object into the recycle bin. */
export const recycleObject = (object: ObjectRef, allVersions = false) =>
  removeObject(object, `${versionsPath(object, allVersions)}?recycle=true`);

async function removeObject({ id }: ObjectRef, path: string): Promise<boolean> {
  markRemoved(id, true);
  const isRemoved = await removeContent(path);
  if (!isRemoved) markRemoved(id, false);
  return isRemoved;
}

/** Deletes all that lies in a folder, for good. */
export const emptyFolder = (folder: ObjectRef) => removeContent(`${objectPath(folder)}/items`, 200, 202, 204);

/** Takes an object out of a folder that it is linked into; the object itself stays. */
export const unlinkObject = (object: ObjectRef, folderId: string) =>
  removeContent(`${objectPath(object)}/links/${encodeURIComponent(folderId)}`);

export const linkObject = (object: ObjectRef, folderId: string): Promise<Outcome> =>
  changeContent("post", `${objectPath(object)}/links`, { link: folderId }, expectConfirmation);

const setLock = (method: Method) => (object: ObjectRef) =>
  changeContent(method, `${objectPath(object)}/lock`, {}, expectStatus(200, 204));

export const lockObject = setLock("put");

export const unlockObject = setLock("delete");

/** Brings an object back from the recycle bin: a file with all its versions, a folder with its content. */
export const restoreObject = ({ id, category }: ObjectRef, whole: boolean): Promise<Outcome> => {
  const option = { file: "?all-version=true", folder: "?recursive=true" }[category] ?? "";
  markRemoved(id, false);
  const path = `/cms/deleted/${encodeURIComponent(id)}/restore${whole ? option : ""}`;
  return takeAway("put", path, expectStatus(200, 201, 204));
};
