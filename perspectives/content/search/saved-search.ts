import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { createTurns } from "#base/load";
import type { ContentObject } from "#content/objects";
import { downloadJson, readLatestVersion, type SavedKind, saveJson } from "#content/saved-files";
import { notify } from "#shell/context";
import { finishedSearch, readSearchConfig } from "./query/index.ts";
import { replaceSearch } from "./results.ts";
import { shownSearch, showSearch } from "./search-store.ts";

export const savedSearches: SavedKind = {
  description: "Custom search for KZR Lumetry",
  names: { one: "search", many: "searches" },
  icon: MagnifyingGlassIcon,
};

const invalidFile = "The selected file does not appear to be a valid search configuration";

const startOpening = createTurns();

/**
 * Opens a saved search and runs it. False if its file can't be read or holds something else, or if another one was asked for
 * since; the current search stays.
 */
export async function openSavedSearch(id: string, signal?: AbortSignal): Promise<boolean> {
  const isLast = startOpening();
  const file = await readLatestVersion(id);
  if (!file.ok) return false;
  const content = await downloadJson(file.data.download_url);
  const config = content.ok ? readSearchConfig(content.data) : null;
  if (!config) {
    console.log(invalidFile);
    if (content.ok) notify("error", `${file.data.name} can't be opened.|${invalidFile}.`);
    return false;
  }
  if (!isLast() || signal?.aborted) return false;
  await replaceSearch(config, file.data);
  return true;
}

/** Saves the search of the builder: as the next version of a file, else in a new one. Says whether it worked. */
export async function saveSearch(
  name: string,
  target: ContentObject | null,
  signal: AbortSignal,
): Promise<boolean> {
  const search = shownSearch();
  const config = finishedSearch(search);
  const file = await saveJson(savedSearches, name, config, target, signal);
  // The dialog can be closed before the save has ended, and another search be shown then.
  if (file.ok && shownSearch() === search) showSearch(config, file.data);
  return file.ok;
}
