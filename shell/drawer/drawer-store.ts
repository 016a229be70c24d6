import { create } from "zustand";

/** The strip is always there. It opens to a part of the window's height, then to the whole screen. */
export type DrawerSize = "strip" | "half" | "full";

export const useDrawer = create<{ size: DrawerSize }>(() => ({ size: "strip" }));

export const setDrawerSize = (size: DrawerSize): void => useDrawer.setState({ size });

export const toggleDrawer = (): void =>
  useDrawer.setState(({ size }) => ({ size: size === "strip" ? "half" : "strip" }));
