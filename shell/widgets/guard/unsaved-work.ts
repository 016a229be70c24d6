import { create } from "zustand";

interface UnsavedWork {
  /** Ids of the editors on the screen that hold unsaved changes. The first one asks. */
  editors: readonly string[];
  /** The action that waits for the user's answer. */
  pending: (() => unknown) | null;
}

export const useUnsavedWork = create<UnsavedWork>(() => ({ editors: [], pending: null }));

export const hasUnsavedWork = (): boolean => useUnsavedWork.getState().editors.length > 0;

/**
 * Runs an action that takes editors off the screen: at once, or after the user has agreed to discard their changes.
 * Lists and the navigation call it themselves. Returns the action's result if it ran at once.
 */
export function confirmLeave<Value>(action: () => Value): Value | undefined {
  if (!hasUnsavedWork()) return action();
  useUnsavedWork.setState({ pending: action });
  return undefined;
}

/** Makes the browser ask before the window closes or reloads, until the returned function is called. */
export function guardWindow(): () => void {
  const abort = new AbortController();
  window.addEventListener("beforeunload", (event) => event.preventDefault(), abort);
  return () => abort.abort();
}

const removeEditor = (id: string): void =>
  useUnsavedWork.setState(({ editors, pending }) => {
    const others = editors.filter((editor) => editor !== id);
    return { editors: others, pending: others.length > 0 ? pending : null };
  });

/** Holds back `confirmLeave` and the closing of the window, until the returned function is called. */
export function addEditor(id: string): () => void {
  const releaseWindow = guardWindow();
  useUnsavedWork.setState(({ editors }) => ({ editors: [...editors, id] }));
  return () => {
    releaseWindow();
    removeEditor(id);
  };
}

export const cancelLeave = (): void => useUnsavedWork.setState({ pending: null });

/** Continues after an editor has discarded its changes: the next editor asks, or the pending action runs. */
export function continueLeave(id: string): void {
  const { pending } = useUnsavedWork.getState();
  removeEditor(id);
  if (pending) confirmLeave(pending);
}
