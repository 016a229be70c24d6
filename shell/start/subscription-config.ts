import { isRecord, isSameJson, readJson } from "#base/json";
import { dataOr, type Failure, messageOf } from "#base/result";
import {
  type AppConfig,
  findInvalidValues,
  isConfiguration,
  mergeConfig,
  readBrowserConfig,
  storeBrowserConfig,
} from "#shell/config";
import { appContext, notify, updateAppContext } from "#shell/context";
import { applyConfig } from "./running-config.ts";
import { useStart } from "./start-store.ts";
import {
  type CombineConfigs,
  fileName,
  findSubscriptionFile,
  readSubscriptionFile,
  type SubscriptionFile,
} from "./subscription-file.ts";

/**
 * Chooses the configuration that the perspectives run with: the subscription's file, else this page's own copy,
 * else what the host gave. A layer that can't be read is skipped.
 */
export async function findSubscriptionConfig(): Promise<void> {
  useStart.setState({ browserConfig: readBrowserConfig(appContext()) });
  if (useStart.getState().ignoreSubConfig) {
    console.log("The ignoreSubCOnfig is set to true, ignoring any Subscription config file");
    return applySessionConfig();
  }
  updateAppContext({ configProblem: "" });
  const found = await findSubscriptionFile(true);
  if (!found.ok) reportUnread(found);
  const file = dataOr(found, null);
  if (!file) {
    console.log("No subscription config is stored");
    return applySessionConfig();
  }
  console.log("Got the subscription config, reading the file");
  if (!(await readSubscriptionConfig(file))) applySessionConfig();
}

/** True if the file's configuration was applied. */
async function readSubscriptionConfig({ id, downloadAddress }: SubscriptionFile): Promise<boolean> {
  const text = await readSubscriptionFile(downloadAddress);
  if (!text.ok) {
    console.log(`The ${fileName} cannot be downloaded, ignoring.`);
    reportUnread(text);
    return false;
  }
  // Only a file that was read may be replaced without a comparison.
  useStart.setState({ subscriptionFileId: id });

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

/** The file may be in order, so nobody is told to replace it, nor to enter again what it may hold. */
function reportUnread({ reason }: Failure): void {
  const problem = `The subscription's configuration, ${fileName} in the root folder, couldn't be read.`;
  updateAppContext({ configProblem: `${problem} It may have the settings that are missing here. ${reason}` });
  notify("warning", `${problem}|Some services may not work.|${reason}`);
}

function ignoreFile(reason: string, detail = ""): false {
  console.log(`The ${fileName} ${reason}, ignoring.`);
  notify(
    "warning",
    `The subscription's configuration is ignored.|The file ${fileName} ${reason}.|${detail}|Open App Config to replace it.`,
  );
  return false;
}

/** Takes the copy that this browser keeps for the tenant. */
function applySessionConfig(): void {
  console.log("Checking session config value");
  const text = readBrowserConfig(appContext());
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
    storeForBrowser(config);
  }
  applyConfig(config, "browser");
}

const storeForBrowser = (config: AppConfig): void =>
  useStart.setState({ browserConfig: storeBrowserConfig(appContext(), config) });

/**
 * Stores and applies this browser's configuration. The subscription's file wins at the next start. False if nothing was
 * stored.
 * @param combine joins it with the `latest` one, which another window has stored since this page has `read` its own. With
 * null, nothing is stored.
 */
export async function saveSessionConfig(own: AppConfig, combine: CombineConfigs): Promise<boolean> {
  const { config: running, baseConfig } = appContext();
  const text = readBrowserConfig(appContext());
  const latest = readJson(text);
  const isChanged = text !== useStart.getState().browserConfig && isRecord(latest);
  const config = isChanged ? await combine(mergeConfig(latest, baseConfig), running) : own;
  if (!config) return false;
  storeForBrowser(config);
  applyConfig(config, "browser");
  return true;
}
