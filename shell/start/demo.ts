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

/** All other perspectives need the developer's own sign-in. */
function withAccountsOnly(config: AppConfig, accounts: DemoAccounts): AppConfig {
  const usable = credentialsPlaces
    .filter(({ account }) => accounts[account])
    .map(({ perspective }) => perspective as string);
  const entries = Object.entries(config).map(([key, entry]) => [
    key,
    { ...entry, enabled: entry.enabled && usable.includes(key) },
  ]);
  return Object.fromEntries(entries);
}
