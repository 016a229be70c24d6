import { appContext } from "#shell/context";
import { openTab, setUrlLoaded, useNavigation } from "#shell/perspective";

/** Brings the search on screen. */
export function openSearchTab(): void {
  const tab = appContext().config.library.tabs.find(({ name }) => name === "library_search");
  if (tab) openTab(tab.id);
}

/** The saved search that the address names; "" without one. */
function linkedSearch(): string {
  const { deepLink, urlLoaded } = useNavigation.getState();
  return !urlLoaded && deepLink.action === "searchload" ? deepLink.searchId : "";
}

/** Goes to the search when the address names one. */
export function openLinkedSearch(): void {
  if (linkedSearch()) openSearchTab();
}

/** Like `linkedSearch`, but marks the link as followed. */
export function takeLinkedSearch(): string {
  const id = linkedSearch();
  if (id) setUrlLoaded();
  return id;
}
