import { ArrowElbowLeftUpIcon } from "@phosphor-icons/react";
import type { ContentObject } from "#perspectives/content/objects";
import { appContext } from "#shell/context";
import { openTab } from "#shell/perspective";
import type { RowAction } from "#shell/widgets";
import { libraryBrowser } from "../library/library-browser.ts";

/** Goes from a result to the folder that it lies in. */
export const showInFolder: RowAction<ContentObject> = {
  id: "showInFolder",
  label: "Show in folder",
  icon: ArrowElbowLeftUpIcon,
  place: "row",
  show: ({ parent_folder_id }) => parent_folder_id !== "",
  async run(object) {
    const browse = appContext().config.library.tabs.find(({ name }) => name === "library_browse");
    if (browse) openTab(browse.id);
    await libraryBrowser.open(object.parent_folder_id, "any");
    libraryBrowser.list.select(object);
  },
};
