import { isSameJson } from "#base/json";
import { dataOr, messageOf } from "#base/result";
import { type AppConfig, findInvalidValues, isConfiguration, mergeConfig } from "#shell/config";
import { appContext, notify } from "#shell/context";
import { applyConfig } from "./running-config.ts";
import { useStart } from "./start-store.ts";
import { fileName, findSubscriptionFile, readSubscriptionFile } from "./subscription-file.ts";

/**
 * Chooses the configuration that the perspectives run with: the subscription's file, else this page's own copy,
 * else what the host gave. A layer that can't be read is skipped.
 */
export async function findSubscriptionConfig(): Promise<void> {
  if (useStart.getState().ignoreSubConfig) {
    console.log("The ignoreSubCOnfig is set to true, ignoring any Subscription config file");
    return applySessionConfig();
  }
  const file = dataOr(await findSubscriptionFile(), null);
  if (!file) {
    console.log("No subscription config is stored");
    return applySessionConfig();
  }
  useStart.setState({ subscriptionFileId: file.id });
  console.log("Got the subscription config, reading the file");
  if (!(await readSubscriptionConfig(file.downloadAddress))) applySessionConfig();
}

/** True if the file's configuration was applied. */
async function readSubscriptionConfig(downloadAddress: string): Promise<boolean> {
  const text = await readSubscriptionFile(downloadAddress);
  if (!text.ok) return ignoreFile("cannot be downloaded");

  let document: unknown;
  try {
    document = JSON.parse(text.data);
  } catch (error) {
    return ignoreFile("does not appear to be a valid JSON file", messageOf(error));
  }
  if (!isConfiguration(document)) return ignoreFile("does not appear to be a valid configuration file");

  const config = mergeConfig(document, appContext().baseConfig);
  if (!isSameJson(config, document)) {
    console.warn(
      "Found an older config file in the subscription, please update it!! (go to App Config and select APPLY TO CURRENT SUBSCRIPTION)",
    );
  }
  reportInvalidValues("the subscription's configuration", document);
  useStart.setState({ subscriptionConfig: config });
  applyConfig(config, "subscription");
  return true;
}

function reportInvalidValues(source: string, document: unknown): void {
  const invalid = findInvalidValues(document, appContext().baseConfig);
  if (invalid.length) notify("warning", `Parts of ${source} can't be used.|${invalid.join("|")}`);
}

function ignoreFile(reason: string, detail = ""): false {
  console.log(`The ${fileName} ${reason}, ignoring.`);
  notify(
    "warning",
    `The subscription's configuration is ignored.|The file ${fileName} ${reason}.|${detail}|Open App Config to replace it.`,
  );
  return false;
}

/** Takes the copy that the login settings keep in this browser. */
function applySessionConfig(): void {
  console.log("Checking session config value");
  const text = localStorage.getItem("lib-configdata");
  if (text === null) return;
  let document: unknown;
  try {
    document = JSON.parse(text);
  } catch {
    console.log("Session config data is not a proper JSON, ignoring");
    return;
  }
  reportInvalidValues("this browser's configuration", document);
  const config = mergeConfig(document, appContext().baseConfig);
  if (!isSameJson(config, document)) {
    console.log("Found an older app.config data in localStorage, updating it");
    localStorage.setItem("lib-configdata", JSON.stringify(config, null, 2));
  }
  applyConfig(config, "browser");
}

/** Stores and applies this browser's configuration. The subscription's file wins at the next start. */
export function saveSessionConfig(config: AppConfig): void {
  localStorage.setItem("lib-configdata", JSON.stringify(config, null, 2));
  applyConfig(config, "browser");
}
