import type { AppConfig, PerspectiveTab } from "#shell/config";
import type { Perspective } from "./perspective.ts";

/** The tabs that a perspective shows: those of the configuration whose screens exist. */
export const shownTabs = (config: AppConfig, perspective: Perspective): PerspectiveTab[] =>
  config[perspective.id].tabs.filter((tab) => tab.visible && perspective.tabs.includes(tab.name));
