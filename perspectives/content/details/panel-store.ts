import { create } from "zustand";

interface DetailsPanel {
  /** Id of the open tab; it stays while other objects are selected. */
  tab: string;
  /** The panel takes the room of the list, which keeps its names: for a form. */
  wide: boolean;
  /** The open tab holds changes that aren't saved: leaving it asks first. */
  unsaved: boolean;
}

export const useDetailsPanel = create<DetailsPanel>(() => ({
  tab: "properties",
  wide: false,
  unsaved: false,
}));

/** Opens a tab, wide for a form that stands beside the list. */
export const openDetailsTab = (tab: string, wide = false): void =>
  useDetailsPanel.setState({ tab, wide, unsaved: false });

export const setWide = (wide: boolean): void => useDetailsPanel.setState({ wide });

/** A form tells here whether it holds changes. */
export const setUnsaved = (unsaved: boolean): void => useDetailsPanel.setState({ unsaved });
