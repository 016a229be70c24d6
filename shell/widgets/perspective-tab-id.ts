import type { AppConfig, PerspectiveKey } from "#shell/config";

/**
 * The id of the tab that stands at a place among the visible ones. Where that tab is off it is the first one that
 * can be opened, and -1 without any.
 */
export function getPerspectiveTabId(
  index: number,
  config: Partial<AppConfig>,
  perspective: PerspectiveKey,
): number {
  const tabs = config[perspective]?.tabs;
  if (!tabs) {
    console.warn(`No tabs found for perspective ${perspective} in appConfig`);
    return -1;
  }
  const visible = tabs.filter((tab) => tab.visible);
  const chosen = visible[index];
  return (chosen?.enabled ? chosen : visible.find((tab) => tab.enabled))?.id ?? -1;
}
