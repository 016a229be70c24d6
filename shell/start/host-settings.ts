import { messageOf } from "#base/result";
import {
  type AppConfig,
  defaultConfig,
  findInvalidValues,
  isConfiguration,
  mergeConfig,
} from "#shell/config";
import { notify, updateAppContext } from "#shell/context";
import type { HostSettings } from "#shell/desktop";
import { useStart } from "./start-store.ts";

/** Asks the host how it runs and for its configuration file. Each start of the page does so once. */
export async function readHostSettings(): Promise<void> {
  let settings: HostSettings;
  try {
    const answer = await fetch("/electron");
    settings = await answer.json();
  } catch {
    console.log("The host was not reachable, assuming that the app does not run in the desktop host");
    return;
  }
  console.log("Host settings", settings);
  useStart.setState({ ignoreSubConfig: settings.ignoreSubConfig === true });
  updateAppContext({
    debug: settings.debug === true,
    useProxy: settings.useProxy !== false,
    ...(settings.customConfig && readCustomConfig(settings.customConfig)),
  });
}

/** The installation's file is the base of all later layers. With a library entry it is also the configuration. */
function readCustomConfig(text: string): { baseConfig?: AppConfig; config?: AppConfig } {
  let document: unknown;
  try {
    document = JSON.parse(text);
  } catch (error) {
    console.log("The app.config.json is not a proper JSON, ignoring");
    notify("warning", `app.config.json isn't valid JSON, so it is ignored.|${messageOf(error)}`);
    return {};
  }
  const invalid = findInvalidValues(document, defaultConfig);
  if (invalid.length) {
    notify(
      "warning",
      `Parts of app.config.json can't be used, so the defaults apply to them.|${invalid.join("|")}`,
    );
  }
  const baseConfig = mergeConfig(document, defaultConfig);
  if (!isConfiguration(document)) {
    notify(
      "warning",
      'app.config.json has no entry "library", so it only completes other configurations.|Add "library": {} to apply it.',
    );
    return { baseConfig };
  }
  useStart.setState({ configSource: "installation" });
  return { baseConfig, config: baseConfig };
}
