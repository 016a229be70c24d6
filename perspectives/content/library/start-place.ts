import { readObject, rootFolderId } from "#perspectives/content/objects";
import { openPanel, setUrlLoaded, useNavigation } from "#shell/perspective";
import type { StartPlace } from "./browser.ts";

const automations = ["automationload", "automationrun"];

/** Panels that a link opens for its object, once the folder is there. */
const panels: Record<string, string> = {
  automationload: "automation",
  automationrun: "automation",
  signature: "signature",
};

/**
 * Where the library starts: in the folder that the address names, in the folder with the object that it names, else in
 * the root. An address counts once; one that was meant for another perspective doesn't count here.
 */
export async function findStartPlace(): Promise<StartPlace> {
  const { deepLink, urlLoaded } = useNavigation.getState();
  const { id, action } = deepLink;
  const isMeant = id !== "" && (action === "" || (action in panels && !urlLoaded));
  if (!isMeant || followed) return { folderId: rootFolderId };
  followed = true;

  console.log("Getting object");
  const object = await readObject(id);
  if (!object) {
    console.log("Did not find the object");
    setUrlLoaded();
    return { folderId: rootFolderId };
  }
  const panel = panels[action];
  if (panel) {
    openPanel(panel, { object, run: action === "automationrun" });
    setUrlLoaded();
  }
  if (object.category === "folder" && !automations.includes(action)) return { folderId: object.id };
  return { folderId: object.parent_folder_id || rootFolderId, wanted: object };
}

let followed = false;
