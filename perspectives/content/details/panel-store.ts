import { create } from "zustand";
import { confirmLeave } from "#shell/widgets";

interface DetailsPanel {
  /** Id of the open tab; it stays while other objects are selected. */
  tab: string;
  /** The panel is widened for a form, and the list shows only names. */
  wide: boolean;
}

export const useDetailsPanel = create<DetailsPanel>(() => ({ tab: "properties", wide: false }));

/** Opens a tab, wide for a form. Unsaved changes in the current tab are asked about first. */
export function openDetailsTab(tab: string, wide = false): void {
  const current = useDetailsPanel.getState();
  if (tab !== current.tab || wide !== current.wide)
    confirmLeave(() => useDetailsPanel.setState({ tab, wide }));
}

/** Narrows the panel without asking: its form has been saved or is gone. */
export const endEditing = (): void => useDetailsPanel.setState({ wide: false });
