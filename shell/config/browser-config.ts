import { type LoginSettings, tenantKey } from "#shell/settings";
import type { AppConfig } from "./app-config.ts";

type Tenant = Pick<LoginSettings, "tenantId" | "baseUrl">;

const storageKey = "lib-configdata";

/**
 * The entry with the tenant's configuration. Its credentials and addresses would get what is sent from another tenant. That
 * of the first tenant has the plain name, as the one of all tenants had once.
 */
function entryOf(tenant: Tenant): string {
  const own = tenantKey(tenant);
  const first = localStorage.getItem("lib-configtenant") ?? own;
  localStorage.setItem("lib-configtenant", first);
  return first === own ? storageKey : `${storageKey} ${own}`;
}

/** The text of the configuration that this browser keeps for a tenant; null without one. */
export const readBrowserConfig = (tenant: Tenant): string | null => localStorage.getItem(entryOf(tenant));

/** Returns the stored text. */
export function storeBrowserConfig(tenant: Tenant, config: AppConfig): string {
  const text = JSON.stringify(config, null, 2);
  localStorage.setItem(entryOf(tenant), text);
  return text;
}
