import { createContext } from "react";
import { create } from "zustand";

/** Identifies a part of the screen that can be replaced by itself, such as the details beside a list. */
export type EditorGroup = symbol;

/** The group of the editors below it. */
export const EditorGroupContext = createContext<EditorGroup | undefined>(undefined);

interface UnsavedWork {
  /** The editors on the screen that hold unsaved changes, or may. */
  editors: readonly { id: string; group?: EditorGroup }[];
  /** The last action that would take some of them off the screen. It runs once none of those holds changes any more. */
  pending: { action(): unknown; group?: EditorGroup } | null;
  /** How many saves are running. Nobody is asked about changes that are just being saved. */
  saves: number;
}

const useUnsavedWork = create<UnsavedWork>(() => ({ editors: [], pending: null, saves: 0 }));

const findEditor = (group?: EditorGroup) =>
  useUnsavedWork.getState().editors.find((editor) => group === undefined || editor.group === group);

export const hasUnsavedWork = (group: EditorGroup): boolean => findEditor(group) !== undefined;

const isAsked = ({ pending, saves }: UnsavedWork, id: string): boolean =>
  pending !== null && saves === 0 && findEditor(pending.group)?.id === id;

/** Whether an action waits for the user's answer about this editor. */
export const useIsAsked = (id: string): boolean => useUnsavedWork((work) => isAsked(work, id));

/**
 * Runs an action that takes editors off the screen, all or those of one group: at once, or after their changes have been
 * saved or the user has agreed to discard them. Whatever leaves the whole screen also waits for saves that no editor there
 * tells of. Lists and the navigation call it themselves. Returns the action's result if it ran at once.
 */
export function confirmLeave<Value>(action: () => Value, group?: EditorGroup): Value | undefined {
  const isSaving = group === undefined && useUnsavedWork.getState().saves > 0;
  if (!findEditor(group) && !isSaving) return action();
  useUnsavedWork.setState({ pending: { action, group } });
  return undefined;
}

export const cancelLeave = (): void => useUnsavedWork.setState({ pending: null });

/** Runs the pending action if nothing holds it back any more. */
function continueLeave(): void {
  const { pending, saves } = useUnsavedWork.getState();
  if (!pending || saves > 0 || findEditor(pending.group)) return;
  cancelLeave();
  pending.action();
}

/**
 * Holds back `confirmLeave` until the returned function is called. If the user is being asked about the editor then, nobody
 * has agreed to leave, so the screen stays.
 */
export function addEditor(id: string, group?: EditorGroup): () => void {
  useUnsavedWork.setState(({ editors }) => ({ editors: [...editors, { id, group }] }));
  return () => {
    if (isAsked(useUnsavedWork.getState(), id)) cancelLeave();
    releaseEditor(id);
  };
}

/** For an editor without changes, or whose changes the user has agreed to discard. */
export function releaseEditor(id: string): void {
  useUnsavedWork.setState(({ editors }) => ({ editors: editors.filter((editor) => editor.id !== id) }));
  continueLeave();
}

/** Milliseconds after which the user is asked although the save is still running: it may never end. */
const longestWait = 10_000;

/** Runs work that saves changes. Whoever leaves the screen meanwhile waits for it, without a question. */
export function whileSaving<Value>(work: () => Promise<Value>): Promise<Value> {
  const count = (change: number) => useUnsavedWork.setState(({ saves }) => ({ saves: saves + change }));
  // The editor takes note of the outcome first.
  const end = () =>
    setTimeout(() => {
      count(-1);
      continueLeave();
    });
  count(1);
  const saved = work();
  const waited = new Promise((resolve) => setTimeout(resolve, longestWait));
  void Promise.race([saved, waited]).then(end, end);
  return saved;
}
