import { create } from "zustand";
import { type ContentObject, readCollection, readContentObject } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

/** Names of folders by id, for the path. An object tells only the ids of the folders above it. */
export const useFolderNames = create<Record<string, string>>(() => ({}));

/** Learns the names on the way to a folder. Who walks down knows them already. */
export async function learnNames(folder: ContentObject): Promise<void> {
  useFolderNames.setState({ [folder.id]: folder.name });
  const known = useFolderNames.getState();
  const unknown = (folder.ancestor_ids[0] ?? []).filter((id) => !(id in known));
  if (unknown.length === 0) return;
  const ids = unknown.map((id) => `'${encodeURIComponent(id)}'`).join(",");
  const path = `/cms/instances/any/cms_any?page=1&items-per-page=${unknown.length}&filter=id=(${ids})`;
  const { data } = await request(serviceRequest("get", path), { quiet: true });
  const folders = readCollection(data, readContentObject);
  useFolderNames.setState(Object.fromEntries(folders.map(({ id, name }) => [id, name])));
}
