import { type InstallationSetting, installationSetting } from "./installation-settings.ts";

/** The page's own keys in local storage. */
export type StorageKey =
  | "lib-appclientid"
  | "lib-apptenantid"
  | "lib-appbaseurl"
  | "lib-appauthenticatorid"
  | "lib-apppartitionid"
  | "lib-appauthenticatorname"
  | "lib-apporgid"
  | "lib-appappid"
  | "lib-loginmode"
  | "lib-storagemode"
  | "lib-username"
  | "lib-configdata"
  | "lib-perspective"
  | "lib-hideModelerWarning"
  | "libApp_signPopup"
  | "preLoginSearch";

/**
 * What the developer saved wins over the installation, also when it was emptied. An empty result is replaced by the
 * fallback.
 */
export const readSetting = (key: InstallationSetting, storageKey: StorageKey, fallback: string): string =>
  (globalThis.localStorage?.getItem(storageKey) ?? installationSetting(key)) || fallback;
