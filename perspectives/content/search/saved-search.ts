import { type ContentObject, objectPath, readContentObject, sendChange } from "#content/objects";
import { storeContent } from "#content/upload";
import { notify } from "#shell/context";
import { request, serviceRequest } from "#shell/net";
import { finishedSearch, readSearchConfig, type SearchConfig } from "./query/index.ts";
import { runSearch } from "./results.ts";
import { shownSearch, showSearch } from "./search-store.ts";

/** By this description the files of saved searches are found. */
export const searchDescription = "Custom search for KZR Lumetry";

export const savedSearches = "/cms/instances/file/cms_file";

const misfit = "The selected file does not appear to be a valid search configuration";

async function parseSearch(content: Blob): Promise<SearchConfig | null> {
  try {
    return readSearchConfig(JSON.parse(await content.text()));
  } catch {
    return null;
  }
}

/** Opens a saved search and runs it. Where its file can't be read or holds something else, the present one stays. */
export async function openSavedSearch(id: string): Promise<void> {
  const answer = await request(serviceRequest("get", `${savedSearches}/${encodeURIComponent(id)}`));
  const file = readContentObject(answer.data);
  if (answer.message !== undefined || !file || file.download_url === "") return;
  const content = await request<Blob>(serviceRequest("get", file.download_url, { responseType: "blob" }));
  if (content.message !== undefined) return console.log(misfit);
  const config = await parseSearch(content.data);
  if (!config) {
    console.log(misfit);
    return notify("error", `${file.name} can't be opened.|${misfit}.`);
  }
  showSearch(config, file);
  await runSearch();
}

/** Saves the search of the builder: as the next version of a file, else in a new one. Says whether it worked. */
export async function saveSearch(name: string, target: ContentObject | null): Promise<boolean> {
  const config = finishedSearch(shownSearch());
  const fileName = `${name}.json`;
  const text = new Blob([JSON.stringify(config, null, 2)], { type: "application/json" });
  const content = await storeContent(text, fileName);
  if ("message" in content) {
    notify("error", `${name} could not be saved.|${content.message}`);
    return false;
  }
  const answer = await sendChange("post", target ? `${objectPath(target)}/nextVersion` : savedSearches, {
    name,
    description: searchDescription,
    renditions: [{ name: fileName, rendition_type: "primary", ...content }],
  });
  const file = answer.message === undefined ? readContentObject(answer.data) : null;
  if (!file) return false;
  showSearch(config, file);
  notify("success", `${name} is saved.`);
  return true;
}

/** The address that opens a saved search. */
export const searchLink = ({ id }: ContentObject): string =>
  `${window.location.origin}?action=searchload&searchid=${encodeURIComponent(id)}`;
