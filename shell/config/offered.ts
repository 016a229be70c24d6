import type { AppConfig, PerspectiveKey, PerspectiveTab } from "./app-config.ts";
import { defaultConfig } from "./default-config.ts";

/**
 * The perspectives that can be opened, in the order of the configuration. The API Drawer's entry has no screen, nor
 * has one that only a stored document knows.
 */
export const usablePerspectives = (config: AppConfig): PerspectiveKey[] =>
  (Object.keys(config) as PerspectiveKey[]).filter(
    (key) => Object.hasOwn(defaultConfig, key) && key !== "debug" && config[key].enabled,
  );

/** The visible tabs of a perspective, without those that only a stored document knows. */
export const shownTabs = (config: AppConfig, perspective: PerspectiveKey): PerspectiveTab[] =>
  config[perspective].tabs.filter(
    (tab) => tab.visible && defaultConfig[perspective].tabs.some(({ name }) => name === tab.name),
  );

/** Whether any tab of a perspective can be opened. */
export const hasOpenableTab = (config: AppConfig, perspective: PerspectiveKey): boolean =>
  shownTabs(config, perspective).some(({ enabled }) => enabled);
