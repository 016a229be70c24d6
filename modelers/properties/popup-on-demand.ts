/*
 * Defers the import of the popups to a loader, which then picks one by its type. For an unknown
 * type that loader rejects; `popupOnDemand` itself doesn't throw.
 */
import { repeatableImport } from "#base/load";
import type { EditorVariant, PopupEdit } from "#modelers/frame";
import { dialogOnDemand } from "#modelers/kit";

export const loadPopups = repeatableImport(() => import("./popups.ts"));

/** Edits a type in its popup. All popups are loaded together. */
export const popupOnDemand = (type: string, variant: EditorVariant): PopupEdit => ({
  place: "popup",
  popup: dialogOnDemand(async () => {
    const { popupsOf } = await loadPopups();
    const found = popupsOf(variant).find((popup) => popup.type === type);
    if (!found) throw new Error(`There is no popup for "${type}".`);
    return found.popup;
  }),
});
