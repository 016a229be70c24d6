import { dirname, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { app } from "electron";
import { builtPages } from "#host/server";
import { runDesktopApp } from "./desktop/desktop-app.ts";
import { createElectronRuntime } from "./desktop/electron/electron-runtime.ts";
import { prepareHost } from "./prepare-host.ts";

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
const runtime = createElectronRuntime({
  preload: fileURLToPath(new URL("./preload.cjs", import.meta.url)),
  updateUrl: host.environment.updateUrl,
  log: host.log,
});

// The runtime gets ready only after this module has been evaluated, so this must not be awaited.
void runDesktopApp({
  ...host,
  runtime,
  commandLine: process.argv,
  isDefaultApp: process.defaultApp === true,
}).then((isRunning) => {
  if (!isRunning) app.quit();
});
