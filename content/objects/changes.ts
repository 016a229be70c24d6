import { useEffect } from "react";

const listeners = new Set<() => void>();

/** Milliseconds between two reloads during a series of changes, such as the upload of many files. */
const reloadInterval = 300;

let isThrottled = false;
let isPending = false;

/** Reloads the open lists. The requests of this folder call it themselves; call it after a request of your own. */
export function contentChanged(): void {
  isPending = isThrottled;
  if (isThrottled) return;
  isThrottled = true;
  setTimeout(() => {
    isThrottled = false;
    if (isPending) contentChanged();
  }, reloadInterval);
  for (const listener of listeners) listener();
}

/** Objects that this page has deleted or recycled. */
const removedIds = new Set<string>();

export const markRemoved = (id: string, isRemoved: boolean): unknown =>
  isRemoved ? removedIds.add(id) : removedIds.delete(id);

/**
 * Reloads what a screen shows whenever objects change, wherever that happened.
 * @param ownerId the object that all of it belongs to: once that is removed, there is nothing to load
 */
export function useContentChange(reload: () => unknown, ownerId = ""): void {
  useEffect(() => {
    const listener = () => {
      if (!removedIds.has(ownerId)) reload();
    };
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  }, [reload, ownerId]);
}
