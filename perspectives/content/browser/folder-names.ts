import { create } from "zustand";
import { type ContentObject, readObjects } from "#content/objects";
import { notify } from "#shell/context";

/** Names of folders by id, for the path. An object tells only the ids of the folders above it. */
export const useFolderNames = create<Record<string, string>>(() => ({}));

const folders = new Map<string, ContentObject>();

/** A folder above one that was open, as it was read with the names. */
export const findFolder = (id: string): ContentObject | undefined => folders.get(id);

/** Reads the names of folders in one request, also known ones: they may have been renamed. */
export async function readFolderNames(ids: readonly string[]): Promise<void> {
  const read = await readObjects([...new Set(ids)].filter((id) => id !== ""));
  if (!read.ok) return notify("error", `The names of the folders could not be loaded.|${read.reason}`);
  for (const folder of read.data) folders.set(folder.id, folder);
  if (read.data.length > 0)
    useFolderNames.setState(Object.fromEntries(read.data.map(({ id, name }) => [id, name])));
}

/** Reads the names of those folders that aren't known yet. */
export function loadFolderNames(ids: readonly string[]): Promise<void> {
  const known = useFolderNames.getState();
  return readFolderNames(ids.filter((id) => !(id in known)));
}

/** Remembers the name of a folder and reads those of its ancestors. */
export function loadPathNames(folder: ContentObject): Promise<void> {
  folders.set(folder.id, folder);
  useFolderNames.setState({ [folder.id]: folder.name });
  return loadFolderNames(folder.ancestor_ids[0] ?? []);
}
