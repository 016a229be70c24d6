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

type Files = Promise<Result<ContentObject[]>>;

/** The files that go with an object. Of a file that is one version or all. */
export async function filesOf(object: ContentObject, allVersions: boolean, signal: AbortSignal): Files {
  if (isContainer(object)) return filesIn(object, signal);
  return isFile(object) ? versionsOf(object, allVersions, signal) : success([]);
}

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

/** The same of an object in the recycle bin, or itself where the service doesn't tell what lies there with it. */
export async function filesOfBin(object: ContentObject, signal: AbortSignal): Files {
  const path = `/cms/deleted/${encodeURIComponent(object.id)}/all`;
  const all = await readAllRows(path, readContentObject, signal);
  const known = all.ok || !("status" in all) || all.status !== 404 ? all : success([object]);
  return mapResult(known, (objects) => objects.filter(isFile));
}
