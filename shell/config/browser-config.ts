import { type LoginSettings, tenantKey } from "#shell/settings";
import type { AppConfig } from "./app-config.ts";

type Tenant = Pick<LoginSettings, "tenantId" | "baseUrl">;

const storageKey = "lib-configdata";

/** Another tenant's credentials and addresses would get what is sent from this one. */
const entryOf = (tenant: Tenant): string => `${storageKey} ${tenantKey(tenant)}`;

/**
 * The text of the configuration that this browser keeps for a tenant; null without one. Earlier versions kept one for all
 * and didn't note where it was saved, so it counts in each tenant until that has its own.
 */
export const readBrowserConfig = (tenant: Tenant): string | null =>
  localStorage.getItem(entryOf(tenant)) ?? localStorage.getItem(storageKey);

/** Returns the stored text. */
export function storeBrowserConfig(tenant: Tenant, config: AppConfig): string {
  const text = JSON.stringify(config, null, 2);
  localStorage.setItem(entryOf(tenant), text);
  return text;
}
