import { appContext } from "#shell/context";
import { openTab } from "#shell/perspective";

/** Brings a tab of the library on screen, wherever the configuration has put it. */
export function openLibraryTab(name: "library_browse" | "library_search"): void {
  const tab = appContext().config.library.tabs.find((tab) => tab.name === name);
  if (tab) openTab(tab.id);
}
