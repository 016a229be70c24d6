import { type ContentObject, readCollection, readContentObject } from "#content/objects";
import { request, serviceRequest } from "#shell/net";
import { useFolderNames } from "../library/folder-names.ts";

/** Learns the names of the folders that objects lie in, all at once. */
export async function learnFolders(objects: readonly ContentObject[]): Promise<void> {
  const known = useFolderNames.getState();
  const ids = new Set(objects.map(({ parent_folder_id }) => parent_folder_id));
  const unknown = [...ids].filter((id) => id !== "" && !(id in known));
  if (unknown.length === 0) return;
  const filter = `id=(${unknown.map((id) => `'${encodeURIComponent(id)}'`).join(",")})`;
  const path = `/cms/instances/any/cms_any?page=1&items-per-page=${unknown.length}&filter=${filter}`;
  const { data } = await request(serviceRequest("get", path), { quiet: true });
  const folders = readCollection(data, readContentObject);
  useFolderNames.setState(Object.fromEntries(folders.map(({ id, name }) => [id, name])));
}
