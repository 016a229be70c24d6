import { allOf, mapResult, type Result, success } from "#base/result";
import {
  type ContentObject,
  everyVersion,
  isContainer,
  isFile,
  objectPath,
  readAllRows,
  readContentObject,
} from "#content/objects";
import type { GoneFile } from "./unpublish.ts";

type Files = Promise<Result<ContentObject[]>>;

/** The files that go with an object. Of a file that is one version or all. */
export async function filesOf(object: ContentObject, allVersions: boolean, signal: AbortSignal): Files {
  if (isContainer(object)) return filesIn(object, signal);
  return hasMoreVersions(object) ? versionsOf(object, allVersions, signal) : success([object].filter(isFile));
}

/** Whether a file has versions besides this one, as far as its number tells. */
export const hasMoreVersions = ({ category, latest, version_no }: ContentObject): boolean =>
  category === "file" && !(latest && version_no === "1.0");

async function versionsOf(file: ContentObject, areAll: boolean, signal: AbortSignal): Files {
  const path = `${objectPath(file)}/versions?filter=${everyVersion}`;
  const versions = await readAllRows(path, readContentObject, signal);
  if (areAll) return versions;
  return mapResult(versions, (all) => {
    // What was drawn on another version with the same content stays.
    const isShared = all.some(({ id, download_url }) => id !== file.id && download_url === file.download_url);
    return [isShared ? { ...file, download_url: "" } : file];
  });
}

/** All versions of the files that lie in a folder or workspace, at any depth. Those that are only linked there stay. */
export async function filesIn({ id }: ContentObject, signal: AbortSignal): Files {
  const filter = `IN_TREE('${encodeURIComponent(id)}') and ${everyVersion}`;
  const path = `/cms/instances/file/cms_file?filter=${filter}`;
  const isInside = ({ parent_folder_id, ancestor_ids }: ContentObject) =>
    ancestor_ids.some((chain) => chain.at(-1) === parent_folder_id && chain.includes(id));
  return mapResult(await readAllRows(path, readContentObject, signal), (files) => files.filter(isInside));
}

/** The files of a type, or those that lie in its folders or workspaces. */
export async function filesOfType(category: string, type: string, signal: AbortSignal): Files {
  const path = `/cms/instances/${category}/${type}?filter=${everyVersion}`;
  const instances = await readAllRows(path, readContentObject, signal);
  if (!instances.ok || category === "file") return instances;
  const inside = await Promise.all(instances.data.filter(isContainer).map((one) => filesIn(one, signal)));
  return mapResult(allOf(inside), (lists) => lists.flat());
}

/**
 * The files that leave the recycle bin with an object. Not every service tells its earlier versions or contents, so that the
 * object stands for them.
 */
export async function filesOfBin(object: ContentObject, signal: AbortSignal): Promise<Result<GoneFile[]>> {
  if (!isContainer(object) && !hasMoreVersions(object)) return success([object].filter(isFile));
  const path = `/cms/deleted/${encodeURIComponent(object.id)}/all`;
  const all = await readAllRows(path, readContentObject, signal);
  if (all.ok) return success(all.data.filter(isFile));
  const name = `${isFile(object) ? "earlier versions of" : "what was in"} ${object.name}`;
  return success([{ ...object, name, hasUnknown: true }]);
}
