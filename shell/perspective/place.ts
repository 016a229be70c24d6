import { readRecord } from "#base/json";
import type { PerspectiveKey } from "#shell/config";
import { appContext } from "#shell/context";

/** Where the user is in the perspectives. */
interface Place {
  perspective: PerspectiveKey | null;
  /** The open tabs. */
  tabs: Partial<Record<PerspectiveKey, number>>;
  /** The open folder of the library; "" for the root. */
  folderId: string;
  /** The search of the library, as it is saved. */
  search: unknown;
}

/**
 * The place kept with the page's entry in the browser's history, so that a reload leads there again, and so does coming
 * back from another page. Each window has its own. In another tenant it doesn't count.
 */
export function readPlace(): Partial<Place> {
  const { tenantId, ...place } = readRecord(readRecord(window.history.state).place);
  return tenantId === appContext().tenantId ? place : {};
}

export function keepPlace(changes: Partial<Place>): void {
  const place = { ...readPlace(), ...changes, tenantId: appContext().tenantId };
  window.history.replaceState({ ...readRecord(window.history.state), place }, "");
}

/** Takes the link that led here out of the address once the user moves on, so that a reload doesn't lead back to it. */
export function leaveLink(): void {
  const { pathname, search, hash } = window.location;
  const query = new URLSearchParams(search);
  const keys = ["action", "id", "searchid"].filter((key) => query.has(key));
  if (keys.length === 0) return;
  for (const key of keys) query.delete(key);
  window.history.replaceState(window.history.state, "", `${pathname}${query.size ? `?${query}` : ""}${hash}`);
}
