export * from "./navigation.ts";
export * from "./perspective.ts";
export { shownTabs } from "./tabs.ts";
