import { create } from "zustand";
import { useCallLog } from "#shell/net";

interface History {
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
  value: T;
  /** `field` names what changes, so that quick edits of it can be undone at once. */
  change(value: T, field: string): void;
  undo: (() => void) | undefined;
  redo: (() => void) | undefined;
}

/** The edited version of a recorded call, with undo and redo. */
export function useEdits<T>(id: string, recorded: T): Edits<T> {
  const present = useHistories(({ histories }) => histories[id]);
  const history = present ?? { versions: [recorded], at: 0, field: "", time: 0 };
  const { versions, at } = history;
  const go = (to: number) => () => put(id, { ...history, at: to, field: "" });
  return {
    value: versions[at] as T,
    change(value, field) {
      const time = Date.now();
      const continues = at > 0 && field === history.field && time - history.time < oneEdit;
      const before = versions.slice(0, continues ? at : at + 1);
      put(id, { versions: [...before, value], at: before.length, field, time });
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

export function forgetEdits(id: string): void {
  const { [id]: _, ...histories } = useHistories.getState().histories;
  useHistories.setState({ histories });
}
