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

/** Reloads what a screen shows whenever objects change, wherever that happened. */
export function useContentChange(reload: () => unknown): void {
  useEffect(() => {
    listeners.add(reload);
    return () => {
      listeners.delete(reload);
    };
  }, [reload]);
}
