import { dirname, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { parseArgs } from "node:util";
import { createBrowserRuntime, findBrowser, handOver, runDesktopApp } from "#host/desktop";
import { builtPages, developmentPages, readEnvironmentFile } from "#host/server";
import { type PreparedHost, prepareHost } from "./prepare-host.ts";

const { values: options, positionals } = parseArgs({
  options: {
    /** Folder for the log and the browser's profile. */
    data: { type: "string", default: ".data/app" },
    /** Only serves the app. */
    "no-window": { type: "boolean", default: false },
    /** Serves the pages from their sources. */
    dev: { type: "boolean", default: false },
    /** Only passes the command line on to the running app; fails when none runs. */
    "hand-over": { type: "boolean", default: false },
    /** Only prints the values of the file .env as JSON. */
    "print-settings": { type: "boolean", default: false },
  },
  allowPositionals: true,
});
const folder = resolve(options.data);
const commandLine = ["lumetry", ...positionals];

if (options["hand-over"]) {
  process.exit((await handOver(folder, commandLine)) ? 0 : 1);
}

if (options["print-settings"]) {
  console.log(JSON.stringify(readEnvironmentFile(".env").values));
  process.exit();
}

/** Runs on a termination signal. */
let stop = (): void => process.exit();
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.once(signal, () => stop());

const host = await prepareHost({
  configurationFolder: process.cwd(),
  logFolder: resolve(folder, "logs"),
  userDataFolder: folder,
  appDataFolder: dirname(folder),
  resourcesFolder: resolve("build"),
  scriptFolder: dirname(fileURLToPath(import.meta.url)),
  isPackaged: false,
  pages: options.dev
    ? await developmentPages()
    : builtPages([resolve("build"), fileURLToPath(new URL("../build", import.meta.url))]),
});
const browserPath = findBrowser(process.env, process.platform);
const hasDisplay = process.platform !== "linux" || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;

if (options["no-window"]) {
  await serve(host);
} else if (!hasDisplay) {
  await serve(host, "There is no display here, so no window opens. Open the address in any browser.");
} else if (!browserPath) {
  await serve(
    host,
    // Safari can't open the sandbox's sign-in page: older systems don't know names below localhost.
    "No Chromium-based browser was found to show the window. Open the address in Chrome, Edge or Firefox.",
  );
} else {
  const runtime = createBrowserRuntime({ browserPath, folder, log: host.log, onQuit: () => process.exit() });
  stop = runtime.quit;
  const isRunning = await runDesktopApp({
    ...host,
    runtime,
    commandLine,
    isDefaultApp: true,
    startServer: async () => announce(await host.startServer()),
  });
  if (!isRunning) process.exit();
}

async function serve({ startServer, log }: PreparedHost, remark?: string): Promise<void> {
  try {
    announce(await startServer());
    if (remark) console.error(remark);
  } catch (error) {
    log.error((error as Error).message);
    process.exit(1);
  }
}

/** Scripts wait for this line. */
function announce(port: number): number {
  console.log(`app http://localhost:${port}`);
  return port;
}
