import { create } from "zustand";
import { useCallLog } from "#shell/net";

interface History {
  /** The call is being edited. Otherwise it shows as it was recorded. */
  isOpen: boolean;
  /** Oldest first; the first one is what was recorded. */
  versions: readonly unknown[];
  /** Index of the version that shows; later ones were undone. */
  at: number;
  /** What the last edit changed, and when. */
  field: string;
  time: number;
}

/** Milliseconds within which edits of one field are undone together. */
const oneEdit = 700;

/** Edit histories by record ID. They are kept while other calls are selected. */
const useHistories = create<{ histories: Readonly<Record<string, History>> }>(() => ({ histories: {} }));

function put(id: string, history: History): void {
  const recorded = new Set(useCallLog.getState().records.map((record) => record.id));
  const kept = Object.entries(useHistories.getState().histories).filter(([key]) => recorded.has(key));
  useHistories.setState({ histories: { ...Object.fromEntries(kept), [id]: history } });
}

export interface Edits<T> {
  /** What shows. Nothing else runs or is copied. */
  value: T;
  isOpen: boolean;
  open(): void;
  /** `field` names what changes, so that quick edits of it can be undone at once. */
  change(value: T, field: string): void;
  undo: (() => void) | undefined;
  redo: (() => void) | undefined;
}

/** The edited version of a recorded call, with undo and redo. */
export function useEdits<T>(id: string, recorded: T): Edits<T> {
  const present = useHistories(({ histories }) => histories[id]);
  const history = present ?? { isOpen: false, versions: [recorded], at: 0, field: "", time: 0 };
  const { isOpen, versions, at } = history;
  const go = (to: number) => () => put(id, { ...history, isOpen: true, at: to, field: "" });
  return {
    value: versions[at] as T,
    isOpen,
    open: go(at),
    change(value, field) {
      const time = Date.now();
      const continues = at > 0 && field === history.field && time - history.time < oneEdit;
      const before = versions.slice(0, continues ? at : at + 1);
      put(id, { isOpen: true, versions: [...before, value], at: before.length, field, time });
    },
    undo: at > 0 ? go(at - 1) : undefined,
    redo: at < versions.length - 1 ? go(at + 1) : undefined,
  };
}

/** The latest version of a call, for event handlers that have just committed a field. */
export const latestEdit = <T>(id: string, recorded: T): T => {
  const history = useHistories.getState().histories[id];
  return history ? (history.versions[history.at] as T) : recorded;
};

export const isBeingEdited = (id: string): boolean => useHistories.getState().histories[id]?.isOpen === true;

export const onEdit = (listener: () => void): (() => void) => useHistories.subscribe(listener);

/** Whether it was changed, and neither run nor left since. */
export function hasUnsentEdits(id: string): boolean {
  const history = useHistories.getState().histories[id];
  return history?.isOpen === true && history.versions[history.at] !== history.versions[0];
}

/** Shows a call as it was recorded again. That is an edit too, so "Undo" brings back what was typed. */
export function leaveEdits(id: string): void {
  const history = useHistories.getState().histories[id];
  if (!history) return;
  const before = history.versions.slice(0, history.at + 1);
  const [recorded] = before;
  const versions = before.at(-1) === recorded ? before : [...before, recorded];
  put(id, { isOpen: false, versions, at: versions.length - 1, field: "", time: 0 });
}

export function forgetEdits(id: string): void {
  const { [id]: _, ...histories } = useHistories.getState().histories;
  useHistories.setState({ histories });
}
