import { keepPlace, leaveLink, readPlace } from "#shell/perspective";
import { createBrowser } from "./browser.ts";
import { findStartPlace } from "./start-place.ts";

/** The browser of the library's first tab. It stays where it is while other screens are open. */
export const libraryBrowser = createBrowser({
  findStart: findStartPlace,
  onEnter({ id, parent_folder_id }) {
    const folderId = parent_folder_id && id;
    // A link's own folder is the first one.
    if (![undefined, folderId].includes(readPlace().folderId)) leaveLink();
    keepPlace({ folderId });
  },
});
