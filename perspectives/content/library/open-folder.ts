import type { ObjectAction } from "#perspectives/content/actions";
import { appContext } from "#shell/context";
import { openTab } from "#shell/perspective";
import { libraryBrowser } from "./library-browser.ts";

/** Enters a folder or a case in the library's browser, also from the results of a search. */
export const openFolder: ObjectAction = {
  ...libraryBrowser.openAction,
  async run(object) {
    const browse = appContext().config.library.tabs.find(({ name }) => name === "library_browse");
    if (browse) openTab(browse.id);
    await libraryBrowser.openAction.run(object);
  },
};
