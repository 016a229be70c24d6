import { useEffect } from "react";

const listeners = new Set<() => void>();

/** Says that objects changed. The requests of this folder say so themselves; call it after a request of your own. */
export const contentChanged = (): void => {
  for (const listener of listeners) listener();
};

/** Reloads what a screen shows whenever objects change, wherever that happened. */
export function useContentChange(reload: () => unknown): void {
  useEffect(() => {
    listeners.add(reload);
    return () => {
      listeners.delete(reload);
    };
  }, [reload]);
}
