import { setUrlLoaded, useNavigation } from "#shell/perspective";

/** The saved search that the address names; "" without one. */
export function linkedSearch(): string {
  const { deepLink, urlLoaded } = useNavigation.getState();
  return !urlLoaded && deepLink.action === "searchload" ? deepLink.searchId : "";
}

/** Like `linkedSearch`, but marks the link as followed. */
export function takeLinkedSearch(): string {
  const id = linkedSearch();
  if (id) setUrlLoaded();
  return id;
}
