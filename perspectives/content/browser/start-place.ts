import { type ContentObject, readObject, rootFolderId } from "#content/objects";
import { openPanel, readPlace, setUrlLoaded, useNavigation } from "#shell/perspective";
import type { StartPlace } from "./browser.ts";

const automations = ["automationload", "automationrun"];

/** Actions of links that are for the library. */
const actions = [...automations, "signature"];

/**
 * Opens the panel that a link with an action asks for. The linked object of an automation is its file. Only files can be
 * signed.
 */
function openLinkedPanel(action: string, object: ContentObject): void {
  if (automations.includes(action))
    openPanel("automation", { automationId: object.id, run: action === "automationrun" });
  else if (object.category === "file") openPanel("signature", { object });
  if (action !== "automationrun") return;
  // Reloading the page must not ask for another run.
  const query = new URLSearchParams({ action: "automationload", id: object.id });
  window.history.replaceState(null, "", `?${query}`);
}

let followed = false;

/** Whether the address names an object that the library has yet to show. */
export function hasLinkedObject(): boolean {
  const { deepLink, urlLoaded } = useNavigation.getState();
  const { id, action } = deepLink;
  return !followed && id !== "" && (action === "" || (actions.includes(action) && !urlLoaded));
}

/**
 * Where the library starts: in the folder that the address names, in the folder with the object that it names, else in
 * the one that was open before a reload, or in the root. An address counts once; one that was meant for another
 * perspective doesn't count here.
 */
export async function findStartPlace(): Promise<StartPlace> {
  const { folderId } = readPlace();
  if (!hasLinkedObject()) return folderId ? { folderId, isRemembered: true } : { folderId: rootFolderId };
  followed = true;
  const { id, action } = useNavigation.getState().deepLink;

  console.log("Getting object");
  const found = await readObject(id);
  if (!found.ok) {
    console.log("Did not find the object");
    setUrlLoaded();
    return { folderId: rootFolderId };
  }
  const object = found.data;
  if (action !== "") openLinkedPanel(action, object);
  setUrlLoaded();
  if (object.category === "folder" && !automations.includes(action)) return { folderId: object.id };
  return { folderId: object.parent_folder_id || rootFolderId, wanted: object };
}
