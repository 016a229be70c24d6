import { readList, readRecord } from "#base/json";
import { dataOr } from "#base/result";
import { type AppConfig, findInvalidValues, isConfiguration, mergeConfig } from "#shell/config";
import { appContext, notify } from "#shell/context";
import { expectFile, expectJson, request, serviceRequest } from "#shell/net";
import { buildSetting } from "#shell/settings";
import { runWith } from "./running-config.ts";
import { useStart } from "./start-store.ts";

const fileName = buildSetting("REACT_APP_CONFIG_FILE");

/** The app has to start, also where the content service keeps a call waiting. */
const patience = 20_000;

interface StoredFile {
  id: string;
  _links?: { "urn:quennel:linkrel:download-media"?: { href: string } };
}

/**
 * Settles the configuration that the perspectives run with: the subscription's file, else this page's own copy,
 * else what the host gave. A layer that can't be read is passed over.
 */
export async function findSubscriptionConfig(): Promise<void> {
  if (useStart.getState().ignoreSubConfig) {
    console.log("The ignoreSubCOnfig is set to true, ignoring any Subscription config file");
    return applySessionConfig();
  }
  const filter = `latest eq 'true' and name eq '${fileName}'`;
  const path = `/cms/instances/folder/cms_folder/subscription-root/items?include-total=true&filter=${filter}`;
  const answer = await request(
    serviceRequest("get", path, { timeout: patience }),
    expectJson(({ _embedded }) => readList(readRecord(_embedded).collection) as StoredFile[]),
  );
  const [file] = dataOr(answer, []);
  if (!file) {
    console.log("No subscription config is stored");
    return applySessionConfig();
  }
  useStart.setState({ subscriptionFileId: file.id });
  console.log("Got the subscription config, reading the file");
  const address = file._links?.["urn:quennel:linkrel:download-media"]?.href ?? "";
  if (!(await readSubscriptionConfig(address))) applySessionConfig();
}

/** Says whether the file's configuration is now in force. */
async function readSubscriptionConfig(downloadAddress: string): Promise<boolean> {
  if (!downloadAddress) return pass("cannot be downloaded");
  const answer = await request(
    serviceRequest("get", downloadAddress, { responseType: "blob", timeout: patience }),
    expectFile(),
  );
  if (!answer.ok) return pass("cannot be downloaded");

  let document: unknown;
  try {
    document = JSON.parse(await answer.data.text());
  } catch (error) {
    return pass("does not appear to be a valid JSON file", (error as Error).message);
  }
  if (!isConfiguration(document)) return pass("does not appear to be a valid configuration file");

  const { baseConfig } = appContext();
  const config = mergeConfig(document, baseConfig);
  if (differs(config, document)) {
    console.warn(
      "Found an older config file in the subscription, please update it!! (go to App Config and select APPLY TO CURRENT SUBSCRIPTION)",
    );
  }
  const invalid = findInvalidValues(document, baseConfig);
  if (invalid.length) {
    notify("warning", `Parts of the subscription's configuration can't be used.|${invalid.join("|")}`);
  }
  runWith(config, "subscription");
  return true;
}

function pass(reason: string, detail = ""): false {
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
  const config = mergeConfig(document, appContext().baseConfig);
  if (differs(config, document)) {
    console.log("Found an older app.config data in localStorage, updating it");
    localStorage.setItem("lib-configdata", JSON.stringify(config, null, 2));
  }
  runWith(config, "browser");
}

/** The developer's own configuration, in force at once. The subscription's file wins at the next start. */
export function saveSessionConfig(config: AppConfig): void {
  localStorage.setItem("lib-configdata", JSON.stringify(config, null, 2));
  runWith(config, "browser");
}

const differs = (one: unknown, other: unknown) => JSON.stringify(one) !== JSON.stringify(other);
