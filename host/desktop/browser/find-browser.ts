import { existsSync, statSync } from "node:fs";
import { delimiter, join } from "node:path";
import linuxBrowsers from "./linux-browsers.json" with { type: "json" };

const macApps = ["Google Chrome", "Chromium", "Microsoft Edge", "Brave Browser"];

const windowsPrograms = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
  "Chromium\\Application\\chrome.exe",
];

/** An installed browser that can show the app's windows: CHROMIUM_PATH, else the first of the usual places. */
export function findBrowser(
  env: Record<string, string | undefined>,
  platform: NodeJS.Platform,
): string | undefined {
  const { CHROMIUM_PATH: path } = env;
  if (path && statSync(path, { throwIfNoEntry: false })?.isFile()) return path;
  if (path) console.warn(`CHROMIUM_PATH is "${path}", where there is no program. Using the default.`);
  return places(env, platform).find((path) => existsSync(path));
}

function places(env: Record<string, string | undefined>, platform: NodeJS.Platform): string[] {
  if (platform === "darwin") {
    const folders = ["/Applications", join(env.HOME ?? "", "Applications")];
    return macApps.flatMap((name) => folders.map((folder) => `${folder}/${name}.app/Contents/MacOS/${name}`));
  }
  if (platform === "win32") {
    const folders = [env.PROGRAMFILES, env["PROGRAMFILES(X86)"], env.LOCALAPPDATA];
    return folders.flatMap((folder) => (folder ? windowsPrograms.map((name) => join(folder, name)) : []));
  }
  const folders = (env.PATH ?? "").split(delimiter);
  return linuxBrowsers.flatMap((name) => folders.map((folder) => join(folder, name)));
}
