/*
 * Defines actions that open an object's properties, lock or unlock it, and send it to the search
 * index. Opening is just a switch to the details tab, whereas locking and unlocking first resolve
 * which version is meant and then change that one. `off` takes a refusal check that Edit and Lock
 * share, and `show` decides which of Lock and Unlock a file gets.
 */
import {
  ArrowsClockwiseIcon,
  InfoIcon,
  LockSimpleIcon,
  LockSimpleOpenIcon,
  PencilSimpleIcon,
} from "@phosphor-icons/react";
import {
  type ContentObject,
  isFile,
  lockObject,
  objectPath,
  readMeantVersion,
  unlockObject,
} from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { openDetailsTab } from "#perspectives/content/details";
import { notify } from "#shell/context";
import { expectStatus, request, serviceRequest } from "#shell/net";
import { editRefusal } from "./edit-refusal.ts";

export const infoAction: ObjectAction = {
  id: "viewInfo",
  label: "Properties",
  icon: InfoIcon,
  place: "row",
  opens: true,
  run: () => openDetailsTab("properties"),
};

export const editObjectAction: ObjectAction = {
  id: "editObject",
  label: "Edit",
  icon: PencilSimpleIcon,
  place: "details",
  off: editRefusal,
  run: () => openDetailsTab("properties", true),
};

/**
 * Wraps a change so that it gets the version `readMeantVersion` returns instead of the listed row.
 * If none comes back, nothing is changed.
 */
const toLatestVersion = (change: typeof lockObject) => async (object: ContentObject) => {
  const version = await readMeantVersion(object);
  if (version) await change(version);
};

export const lockAction: ObjectAction = {
  id: "lock",
  label: "Lock",
  icon: LockSimpleIcon,
  place: "details",
  // Unlock tests the same field for the opposite, so a file shows exactly one of the two.
  show: (object) => isFile(object) && object.lock_owner === null,
  off: editRefusal,
  run: toLatestVersion(lockObject),
};

export const unlockAction: ObjectAction = {
  id: "unlock",
  label: "Unlock",
  icon: LockSimpleOpenIcon,
  place: "details",
  // Whether someone may release another's lock is the service's decision.
  show: (object) => isFile(object) && object.lock_owner !== null,
  run: toLatestVersion(unlockObject),
};

/** Reindexes an object, and a folder with its contents. */
export const reindexAction: ObjectAction = {
  id: "search",
  label: "Reindex",
  icon: ArrowsClockwiseIcon,
  place: "details",
  async run(object) {
    // A folder's path ends in `/search-index?recursive=true`, any other object's in
    // `/search-index`.
    const path = `${objectPath(object)}/search-index${object.category === "folder" ? "?recursive=true" : ""}`;
    const { ok } = await request(
      serviceRequest("post", path, { data: {}, isAction: true }),
      expectStatus(200, 201, 202, 204),
    );
    if (ok) notify("success", `Successfully sent the ${object.category} to reindex`);
  },
};
