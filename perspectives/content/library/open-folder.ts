import type { ObjectAction } from "#perspectives/content/actions";
import { libraryBrowser } from "./library-browser.ts";
import { inBrowseTab } from "./show-object.ts";

/** Enters a folder or a case in the library's browser, also from the results of a search. */
export const openFolder: ObjectAction = {
  ...libraryBrowser.openAction,
  run: (object) => inBrowseTab(() => libraryBrowser.openAction.run(object)),
};
