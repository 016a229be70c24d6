import { readJson, readRecord } from "#base/json";
import { type InstallationSetting, installationSetting } from "./installation-settings.ts";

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

const storageKeys: Record<keyof LoginSettings, string> = {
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

/** In session storage: the settings of this window. It has some once it signs in. */
const windowKey = "lib-windowsettings";

/** By storage key; null where those of the installation count. */
type Saved = Partial<Record<string, string | null>>;

/** Until a window has settings of its own, those count that any window has saved last. */
function saved(): Saved {
  const own = globalThis.sessionStorage?.getItem(windowKey);
  if (own) return readRecord(readJson(own)) as Saved;
  const last = (key: string) => globalThis.localStorage?.getItem(key) ?? null;
  return Object.fromEntries(Object.values(storageKeys).map((key) => [key, last(key)]));
}

/** Others may save theirs before this window signs in. */
const atLoad = saved();

/** From now on, what other windows save doesn't count here, so that a reload stays with the tenant. */
export function keepLoginSettings(): void {
  if (!sessionStorage.getItem(windowKey)) sessionStorage.setItem(windowKey, JSON.stringify(atLoad));
}

const read = (field: keyof LoginSettings, key: InstallationSetting, fallback = "") =>
  (saved()[storageKeys[field]] ?? installationSetting(key)) || fallback;

/** Names a tenant in the browser's storage. */
export const tenantKey = ({ tenantId, baseUrl }: Pick<LoginSettings, "tenantId" | "baseUrl">): string =>
  `${tenantId}@${baseUrl}`;

/** The settings that count in this window. */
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

/** Stores settings for this window, and for those that open from now on. */
export function storeLoginSettings(settings: Partial<LoginSettings>): void {
  const own = saved();
  for (const [field, value] of Object.entries(settings)) {
    const key = storageKeys[field as keyof LoginSettings];
    own[key] = value;
    localStorage.setItem(key, value);
  }
  sessionStorage.setItem(windowKey, JSON.stringify(own));
}
