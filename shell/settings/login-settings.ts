import { readJson, readRecord } from "#base/json";
import { type InstallationSetting, installationSetting } from "./installation-settings.ts";
import type { StorageKey } from "./read-setting.ts";

export type LoginMode = "popup" | "redirect";
/** Where the app keeps its tokens. */
export type StorageMode = "local" | "session";

/** What the developer enters to sign in to a tenant. */
export interface LoginSettings {
  baseUrl: string;
  tenantId: string;
  clientId: string;
  userName: string;
  partitionId: string;
  organizationId: string;
  applicationId: string;
  authenticatorId: string;
  authenticatorName: string;
  /** Empty when a settings file leaves it open; then the default counts. */
  loginMode: LoginMode | "";
  storageMode: StorageMode | "";
}

const storageKeys: Record<keyof LoginSettings, StorageKey> = {
  baseUrl: "lib-appbaseurl",
  tenantId: "lib-apptenantid",
  clientId: "lib-appclientid",
  userName: "lib-username",
  partitionId: "lib-apppartitionid",
  organizationId: "lib-apporgid",
  applicationId: "lib-appappid",
  authenticatorId: "lib-appauthenticatorid",
  authenticatorName: "lib-appauthenticatorname",
  loginMode: "lib-loginmode",
  storageMode: "lib-storagemode",
};

/** In session storage: the settings that this window has signed in with. */
const windowKey = "lib-windowsettings";

/** What is saved, by storage key; null where the installation's settings count. */
type Saved = Record<string, string | null>;

const savedLast = (): Saved =>
  Object.fromEntries(
    Object.values(storageKeys).map((key) => [key, globalThis.localStorage?.getItem(key) ?? null]),
  );

function saved(): Saved {
  const own = globalThis.sessionStorage?.getItem(windowKey);
  return own ? (readRecord(readJson(own)) as Saved) : savedLast();
}

const atLoad = saved();

/** A reload must not lead to the tenant that another window has been opened for since. */
export const keepWindowSettings = (): void => {
  if (!sessionStorage.getItem(windowKey)) sessionStorage.setItem(windowKey, JSON.stringify(atLoad));
};

const read = (field: keyof LoginSettings, key: InstallationSetting, fallback = "") =>
  (saved()[storageKeys[field]] ?? installationSetting(key)) || fallback;

/** The effective settings: those of this window, else the ones saved last, else those of the installation. */
export const readLoginSettings = (): LoginSettings & { loginMode: LoginMode; storageMode: StorageMode } => ({
  baseUrl: read("baseUrl", "REACT_APP_BASE_URL"),
  tenantId: read("tenantId", "REACT_APP_TENANT_ID"),
  clientId: read("clientId", "REACT_APP_CLIENT_ID"),
  userName: read("userName", "REACT_APP_USERNAME"),
  partitionId: saved()[storageKeys.partitionId] ?? "",
  organizationId: read("organizationId", "REACT_APP_ORGANIZATION_ID"),
  applicationId: read("applicationId", "REACT_APP_APPLICATION_ID"),
  authenticatorId: read("authenticatorId", "REACT_APP_AUTH_HANDLER"),
  authenticatorName: read("authenticatorName", "REACT_APP_AUTH_NAME"),
  loginMode: read("loginMode", "REACT_APP_LOGIN_MODE", "redirect") === "popup" ? "popup" : "redirect",
  storageMode: read("storageMode", "REACT_APP_STORAGE_MODE", "session") === "local" ? "local" : "session",
});

export function storeLoginSettings(settings: Partial<LoginSettings>): void {
  for (const [field, value] of Object.entries(settings)) {
    localStorage.setItem(storageKeys[field as keyof LoginSettings], value);
    atLoad[storageKeys[field as keyof LoginSettings]] = value;
  }
  sessionStorage.setItem(windowKey, JSON.stringify(atLoad));
}
