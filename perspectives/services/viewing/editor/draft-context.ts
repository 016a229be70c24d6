import { createContext, useContext } from "react";
import { type LayoutDraft, type LayoutEntry, readLayout } from "./layout-draft.ts";
import { putEntry } from "./layout-edits.ts";

interface DraftAccess {
  draft: LayoutDraft;
  /** Changes apply in order, so that one event can change both the entries and the slot that names one. */
  update(change: (draft: LayoutDraft) => LayoutDraft): void;
}

export const DraftContext = createContext<DraftAccess>({ draft: readLayout({}), update() {} });

export function useDraft() {
  const { draft, update } = useContext(DraftContext);
  const changeEntries = (change: (entries: LayoutEntry[]) => LayoutEntry[]) =>
    update((latest) => ({ ...latest, entries: change(latest.entries) }));
  return {
    draft,
    update,
    changeEntries,
    changeEntry: (entry: LayoutEntry, fields: object) =>
      changeEntries((entries) => putEntry(entries, { ...entry, ...fields })),
  };
}
