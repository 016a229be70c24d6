import type { AppConfig } from "#shell/config";
import { appContext, type DemoAccounts, updateAppContext } from "#shell/context";
import { credentialsPlaces } from "#shell/credentials";
import { readHostSettings } from "./host-settings.ts";
import { selectFirstPerspective } from "./start-up.ts";

/** Starts without a sign-in, on the accounts of a demo. */
export async function startDemo(demoAuthAccounts: DemoAccounts): Promise<void> {
  await readHostSettings();
  const userName = demoAuthAccounts.Communications?.UserName ?? "Demo";
  updateAppContext({
    isDemoEnv: true,
    demoAuthAccounts,
    userName,
    email: userName,
    config: withAccountsOnly(appContext().config, demoAuthAccounts),
  });
  selectFirstPerspective();
}

/** All other perspectives need the developer's own sign-in. The API Drawer stays. */
function withAccountsOnly(config: AppConfig, accounts: DemoAccounts): AppConfig {
  const served = credentialsPlaces.filter(({ account }) => accounts[account]);
  const usable = ["debug", ...served.map(({ perspective }) => perspective)];
  const entries = Object.entries(config).map(([key, entry]) => [
    key,
    { ...entry, enabled: entry.enabled && usable.includes(key) },
  ]);
  return Object.fromEntries(entries);
}
