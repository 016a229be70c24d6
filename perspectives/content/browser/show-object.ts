import { type ContentObject, rootFolderId } from "#content/objects";
import { appContext } from "#shell/context";
import { openTab } from "#shell/perspective";
import { confirmLeave } from "#shell/widgets";
import { libraryBrowser } from "./library-browser.ts";

/** Switches to the browser's tab and navigates there, after one question about unsaved work. */
export const inBrowseTab = (navigate: () => unknown): unknown =>
  confirmLeave(() => {
    const browse = appContext().config.library.tabs.find(({ name }) => name === "library_browse");
    if (browse) openTab(browse.id);
    return navigate();
  });

/** Opens the folder of an object at the page that holds it, and selects it. */
export const showObject = (object: ContentObject): unknown =>
  inBrowseTab(() => libraryBrowser.open(object.parent_folder_id || rootFolderId, "any", object));
