import { dataOr } from "#base/result";
import {
  type ContentObject,
  createObject,
  createVersion,
  expectCollection,
  fetchObject,
  latestVersionPath,
  readContentObject,
} from "#content/objects";
import { storeContent } from "#content/upload";
import { notify } from "#shell/context";
import { expectFile, request, serviceRequest } from "#shell/net";
import { finishedSearch, readSearchConfig, type SearchConfig } from "./query/index.ts";
import { runSearch } from "./results.ts";
import { shownSearch, showSearch } from "./search-store.ts";

/** By this description the files of saved searches are found. */
export const searchDescription = "Custom search for KZR Lumetry";

export const savedSearches = "/cms/instances/file/cms_file";

const invalidFile = "The selected file does not appear to be a valid search configuration";

async function parseSearch(content: Blob): Promise<SearchConfig | null> {
  try {
    return readSearchConfig(JSON.parse(await content.text()));
  } catch {
    return null;
  }
}

/** A link names the version that was current when it was copied; it leads to the latest one. */
async function readLatestVersion(id: string): Promise<ContentObject | null> {
  const file = dataOr(await fetchObject(`${savedSearches}/${encodeURIComponent(id)}`), null);
  if (!file || file.latest) return file;
  const latest = await request(
    serviceRequest("get", latestVersionPath(file)),
    expectCollection(readContentObject),
  );
  return latest.ok ? (latest.data[0] ?? file) : null;
}

/** Opens a saved search and runs it. False if its file can't be read or holds something else; the current search stays. */
export async function openSavedSearch(id: string): Promise<boolean> {
  const file = await readLatestVersion(id);
  if (!file) return false;
  const content = file.download_url
    ? await request(serviceRequest("get", file.download_url, { responseType: "blob" }), expectFile())
    : null;
  const config = content?.ok ? await parseSearch(content.data) : null;
  if (!config) {
    console.log(invalidFile);
    if (content?.ok !== false) notify("error", `${file.name} can't be opened.|${invalidFile}.`);
    return false;
  }
  showSearch(config, file);
  await runSearch();
  return true;
}

/** Saves the search of the builder: as the next version of a file, else in a new one. Says whether it worked. */
export async function saveSearch(name: string, target: ContentObject | null): Promise<boolean> {
  const config = finishedSearch(shownSearch());
  const fileName = `${name}.json`;
  const text = new Blob([JSON.stringify(config, null, 2)], { type: "application/json" });
  const content = await storeContent(text, fileName);
  if (!content.ok) {
    notify("error", `${name} could not be saved.|${content.reason}`);
    return false;
  }
  const members = {
    name,
    description: searchDescription,
    renditions: [{ name: fileName, rendition_type: "primary", ...content.data }],
  };
  const file = await (target ? createVersion(target, members) : createObject("file", "cms_file", members));
  if (!file.ok) return false;
  showSearch(config, file.data);
  notify("success", `${name} is saved.`);
  return true;
}

/** The address that opens a saved search. */
export const searchLink = ({ id }: ContentObject): string =>
  `${window.location.origin}?action=searchload&searchid=${encodeURIComponent(id)}`;
