import { type ContentObject, rootFolderId } from "#content/objects";
import { appContext } from "#shell/context";
import { openTab } from "#shell/perspective";
import { libraryBrowser } from "./library-browser.ts";

export function openBrowseTab(): void {
  const browse = appContext().config.library.tabs.find(({ name }) => name === "library_browse");
  if (browse) openTab(browse.id);
}

/** Goes to an object: to the page of its folder that holds it, with its details beside the list. */
export async function showObject(object: ContentObject): Promise<void> {
  openBrowseTab();
  await libraryBrowser.open(object.parent_folder_id || rootFolderId, "any", object);
}
