import { readRecord } from "#base/json";
import type { PerspectiveKey } from "#shell/config";
import { appContext } from "#shell/context";

/** Where the user is in the perspectives. */
interface Place {
  /** The open tabs. */
  tabs: Partial<Record<PerspectiveKey, number>>;
  /** The open folder of the library; "" for the root. */
  folderId: string;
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
