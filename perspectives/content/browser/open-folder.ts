import type { ObjectAction } from "#perspectives/content/actions";
import { libraryBrowser } from "./library-browser.ts";
import { inBrowseTab } from "./show-object.ts";

/** Opens a folder or a case in the browser tab, also from search results. */
export const openFolder: ObjectAction = {
  ...libraryBrowser.openAction,
  run: (object) => inBrowseTab(() => libraryBrowser.openAction.run(object)),
};
