import { ArrowSquareOutIcon } from "@phosphor-icons/react";
import type { ObjectAction } from "#perspectives/content/actions";
import { isContainer } from "#perspectives/content/objects";
import { useAppContext } from "#shell/context";
import { openTab } from "#shell/perspective";
import { libraryBrowser } from "./library-browser.ts";

/** Enters a folder or a case in the library's browser, also from the results of a search. */
export const openFolder: ObjectAction = {
  id: "openFolder",
  label: "Open",
  icon: ArrowSquareOutIcon,
  place: "row",
  opens: true,
  show: isContainer,
  async run({ id, category }) {
    const browse = useAppContext.getState().config.library.tabs.find(({ name }) => name === "library_browse");
    if (browse) openTab(browse.id);
    await libraryBrowser.open(id, category === "case" ? "case" : "folder");
  },
};
