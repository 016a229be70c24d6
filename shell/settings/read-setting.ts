import { type InstallationSetting, installationSetting } from "./installation-settings.ts";

/**
 * What the developer saved last, in any window, wins over the installation, also when it was emptied. An empty result is
 * replaced by the fallback.
 */
export const readSetting = (key: InstallationSetting, storageKey: string, fallback: string): string =>
  (globalThis.localStorage?.getItem(storageKey) ?? installationSetting(key)) || fallback;
