import { keepPlace } from "#shell/perspective";
import { createBrowser } from "./browser.ts";
import { findStartPlace } from "./start-place.ts";

/** The browser of the library's first tab. It stays where it is while other screens are open. */
export const libraryBrowser = createBrowser({
  findStart: findStartPlace,
  onEnter: ({ id, parent_folder_id }) => keepPlace({ folderId: parent_folder_id && id }),
});
