import { type ApiRequest, type ApiResult, type Method, request, serviceRequest } from "#shell/net";
import { contentChanged } from "./changes.ts";
import { type ContentObject, readContentObject } from "./content-object.ts";

/*
 * The requests that read and change single objects. A failure stands in the notification bar already: reads then give
 * null, and changes false. Every change makes the open lists load anew.
 */

/** Names an object to the service. */
export type ObjectRef = Pick<ContentObject, "category" | "type" | "id">;

export const rootFolderId = "subscription-root";

export const objectPath = ({ category, type, id }: ObjectRef): string =>
  `/cms/instances/${category}/${type}/${encodeURIComponent(id)}`;

type Options = Partial<Omit<ApiRequest, "method" | "url">>;

/** An object of a known kind, or of any. */
export async function readObject(
  id: string,
  kind: "folder" | "case" | "any" = "any",
  options: Options = {},
): Promise<ContentObject | null> {
  const path = objectPath({ category: kind, type: `cms_${kind}`, id });
  return readContentObject((await request(serviceRequest("get", path, options))).data);
}

/** Sends a change that the developer asked for. */
export async function sendChange(method: Method, path: string, data?: unknown): Promise<ApiResult> {
  const answer = await request(serviceRequest(method, path, { data, isAction: true }));
  if (answer.message === undefined) contentChanged();
  return answer;
}

const done = async (change: Promise<ApiResult>): Promise<boolean> => (await change).message === undefined;

/** The new object; null when the service refused it. */
export const createObject = async (category: string, type: string, members: Record<string, unknown>) =>
  readContentObject((await sendChange("post", `/cms/instances/${category}/${type}`, members)).data);

/** Changes the given members: `name`, `description`, `owner`, `properties`, `traits`. */
export const changeObject = (object: ObjectRef, changes: Record<string, unknown>) =>
  done(sendChange("patch", objectPath(object), changes));

const versionsPath = (object: ObjectRef, allVersions: boolean): string =>
  objectPath(object) + (allVersions ? "/all" : "");

/** Deletes an object for good: a folder with all that lies in it, of a file one version or all. */
export const deleteObject = (object: ObjectRef, allVersions = false) =>
  done(sendChange("delete", versionsPath(object, allVersions)));

/** Puts an object into the recycle bin. */
export const recycleObject = (object: ObjectRef, allVersions = false) =>
  done(sendChange("delete", `${versionsPath(object, allVersions)}?recycle=true`));

/** Deletes all that lies in a folder, for good. */
export const emptyFolder = (folder: ObjectRef) => done(sendChange("delete", `${objectPath(folder)}/items`));

/** Takes an object out of a folder that it is linked into; the object itself stays. */
export const unlinkObject = (object: ObjectRef, folderId: string) =>
  done(sendChange("delete", `${objectPath(object)}/links/${encodeURIComponent(folderId)}`));

export const linkObject = (object: ObjectRef, folderId: string) =>
  done(sendChange("post", `${objectPath(object)}/links`, { link: folderId }));

export const lockObject = (object: ObjectRef) => done(sendChange("put", `${objectPath(object)}/lock`, {}));

export const unlockObject = (object: ObjectRef) =>
  done(sendChange("delete", `${objectPath(object)}/lock`, {}));

/** Brings an object back from the recycle bin: a file with all its versions, a folder with its content. */
export const restoreObject = ({ id, category }: ObjectRef, whole: boolean) => {
  const option = { file: "?all-version=true", folder: "?recursive=true" }[category] ?? "";
  return done(sendChange("put", `/cms/deleted/${encodeURIComponent(id)}/restore${whole ? option : ""}`));
};
