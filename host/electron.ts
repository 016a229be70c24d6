import { dirname, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { app } from "electron";
import { builtPages, logConsole } from "#host/server";
import { runDesktopApp } from "./desktop/desktop-app.ts";
import { createElectronRuntime } from "./desktop/electron/electron-runtime.ts";
import { prepareHost } from "./prepare-host.ts";

// `npm start` asks this before it starts a sandbox. Requesting the lock passes the command line to a running app.
if (process.argv.includes("--hand-over")) process.exit(app.requestSingleInstanceLock() ? 1 : 0);

/** Started from a checkout, the runtime gets the app's folder and its own switches before the link. */
const commandLine = process.defaultApp
  ? process.argv.filter((argument, index) => index !== 1 && !argument.startsWith("--"))
  : process.argv;

const uiFolder = fileURLToPath(new URL("../build", import.meta.url));

const host = await prepareHost({
  configurationFolder: app.isPackaged ? dirname(process.resourcesPath) : process.cwd(),
  logFolder: app.getPath("logs"),
  userDataFolder: app.getPath("userData"),
  appDataFolder: app.getPath("appData"),
  resourcesFolder: process.resourcesPath,
  scriptFolder: dirname(fileURLToPath(import.meta.url)),
  isPackaged: app.isPackaged,
  // An installed app serves nothing of the folder that it happens to be started in.
  pages: builtPages(app.isPackaged ? [uiFolder] : [resolve("build"), uiFolder]),
});
logConsole(host.log);
// `npm run package` builds its --update-url in; the setting UPDATE_URL overrides it.
host.environment.updateUrl ||= import.meta.env.UPDATE_URL ?? "";
const runtime = createElectronRuntime({
  preload: fileURLToPath(new URL("./preload.cjs", import.meta.url)),
  updateUrl: host.environment.updateUrl,
  network: host.environment.network,
  log: host.log,
});

// The runtime gets ready only after this module has been evaluated, so this must not be awaited.
void runDesktopApp({
  ...host,
  runtime,
  commandLine,
  isDefaultApp: process.defaultApp === true,
}).then((isRunning) => {
  if (!isRunning) app.quit();
});
