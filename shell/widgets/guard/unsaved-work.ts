import { createContext } from "react";
import { create } from "zustand";

/** Identifies a part of the screen that can be replaced by itself, such as the details beside a list. */
export type EditorGroup = symbol;

/** The group of the editors below it. */
export const EditorGroupContext = createContext<EditorGroup | undefined>(undefined);

interface UnsavedWork {
  /** The editors on the screen that hold unsaved changes, or may. */
  editors: readonly { id: string; group?: EditorGroup }[];
  /** The action that waits for the user's answer, and the editor that asks. */
  pending: { action(): unknown; group?: EditorGroup; editorId: string } | null;
}

export const useUnsavedWork = create<UnsavedWork>(() => ({ editors: [], pending: null }));

const findEditor = (group?: EditorGroup) =>
  useUnsavedWork.getState().editors.find((editor) => group === undefined || editor.group === group);

export const hasUnsavedWork = (group: EditorGroup): boolean => findEditor(group) !== undefined;

/**
 * Runs an action that takes editors off the screen, all or those of one group: at once, or after the user has agreed to
 * discard their changes. Lists and the navigation call it themselves. Returns the action's result if it ran at once.
 */
export function confirmLeave<Value>(action: () => Value, group?: EditorGroup): Value | undefined {
  const editor = findEditor(group);
  if (!editor) return action();
  useUnsavedWork.setState({ pending: { action, group, editorId: editor.id } });
  return undefined;
}

const removeEditor = (id: string): void =>
  useUnsavedWork.setState(({ editors, pending }) => ({
    editors: editors.filter((editor) => editor.id !== id),
    pending: pending?.editorId === id ? null : pending,
  }));

/** Holds back `confirmLeave` until the returned function is called. */
export function addEditor(id: string, group?: EditorGroup): () => void {
  useUnsavedWork.setState(({ editors }) => ({ editors: [...editors, { id, group }] }));
  return () => removeEditor(id);
}

export const cancelLeave = (): void => useUnsavedWork.setState({ pending: null });

/** Continues after an editor has discarded its changes: the next editor asks, or the pending action runs. */
export function continueLeave(id: string): void {
  const { pending } = useUnsavedWork.getState();
  removeEditor(id);
  if (pending) confirmLeave(pending.action, pending.group);
}
