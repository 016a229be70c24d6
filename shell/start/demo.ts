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
    config: withScriptDigests(withAccountsOnly(appContext().config, demoAuthAccounts), demoAuthAccounts),
  });
  selectFirstPerspective();
}

function withScriptDigests(config: AppConfig, { Signature, Intelligence }: DemoAccounts): AppConfig {
  const { signature, bir } = config;
  const add = (listed: readonly string[], digest: unknown) =>
    typeof digest === "string" ? [...listed, digest] : [...listed];
  return {
    ...config,
    signature: {
      ...signature,
      signature_script_integrity: add(signature.signature_script_integrity, Signature?.ScriptIntegrity),
    },
    bir: { ...bir, bir_script_integrity: add(bir.bir_script_integrity, Intelligence?.ScriptIntegrity) },
  };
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
