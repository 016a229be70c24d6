import { create } from "zustand";

interface DetailsPanel {
  /** Id of the open tab; it stays while other objects are selected. */
  tab: string;
  /** The panel takes the room of the list, which keeps its names: for a form. */
  wide: boolean;
}

export const useDetailsPanel = create<DetailsPanel>(() => ({ tab: "properties", wide: false }));

/** Opens a tab, wide for a form that stands beside the list. */
export const openDetailsTab = (tab: string, wide = false): void => useDetailsPanel.setState({ tab, wide });
