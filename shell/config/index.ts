export * from "./app-config.ts";
export { readBrowserConfig, storeBrowserConfig } from "./browser-config.ts";
export { defaultConfig, perspectiveKeys } from "./default-config.ts";
export * from "./merge-config.ts";
export { hasOpenableTab, shownTabs, usablePerspectives } from "./offered.ts";
