/*
 * Brings up the app with everything it needs and stays until the host ends. It first tries to hand
 * over to a running app, then installs and builds, starts the sandbox unless a platform is given,
 * and starts the host with the settings from all of these. The parsed options and links are shared
 * by the functions below. The programs it starts are stopped when the host ends or a signal
 * arrives.
 */
import { existsSync } from "node:fs";
import { join, resolve } from "node:path";
import { buildChanged, findChanged } from "./build.mjs";
import { addressOf, ended, startProgram, stopPrograms } from "./children.mjs";
import { readOptions, runCommand, Stop, say } from "./command.mjs";
import { findDesktopRuntime } from "./desktop-runtime.mjs";
import { installPackages } from "./packages.mjs";
import { givenSettings, keptPassphrase, sandboxSettings } from "./platform.mjs";
import { findRunningApp, noteApp } from "./running-apps.mjs";

const { values: options, positionals: links } = await runCommand(() =>
  readOptions("npm start -- [options] [lumetry://link]", {
    "no-window": {
      type: "boolean",
      help: 'Opens no window, and prints "ready <app address> <platform address>".',
    },
    browser: {
      type: "boolean",
      help: "Opens the window in a browser even if the desktop runtime is installed.",
    },
    dev: { type: "boolean", help: "Serves the pages from their sources with hot reload, in a browser." },
    "no-build": { type: "boolean", help: "Uses the last build." },
    port: {
      type: "string",
      help: "Port of the app; 0 takes a free one. Default: PORT, or 5000 (macOS: 5013)",
    },
    "sandbox-port": { type: "string", default: "5100", help: "Port of the sandbox; 0 takes a free one." },
    data: { type: "string", default: ".data", help: "Folder for the data of the app and the sandbox." },
  }),
);

await runCommand(async () => {
  // With --dev the pages come from their sources, so only dist is needed.
  const products = options.dev ? ["dist"] : ["build", "dist"];
  // A function, since the answer is needed both before and after the build.
  const isOutdated = () => !options["no-build"] && findChanged(products).length > 0;
  // A running app needs its files until it ends.
  if (!options["no-window"] && existsSync("dist") && (await isRunning())) {
    return say(
      isOutdated()
        ? "An earlier version is running. Its window is in front now. Quit it and start again to update."
        : "Lumetry is running already. Its window is in front now.",
    );
  }
  const running = await findRunningApp();
  if (!running) installPackages();
  // While an app runs, only a missing folder is built: if dist exists and build doesn't, the list
  // is just build.
  if (!options["no-build"]) await buildChanged(products.filter((folder) => !running || !existsSync(folder)));
  if (running && isOutdated())
    say(
      `An earlier version is running at ${running}, so nothing was updated. Quit it and start again to update.`,
    );

  // The last one: a test that has started this ends.
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP", "disconnect"]) {
    // A listener replaces Node's default of ending on these signals, hence the explicit exit after
    // the children have stopped.
    process.once(signal, async () => {
      await stopPrograms();
      process.exit();
    });
  }
  // The test ended before this could notice.
  if (process.connected === false) process.exit();

  // Only now, because reading .env runs dist/host.js, which the build may have had to make first.
  const given = givenSettings();
  const platform = given.REACT_APP_BASE_URL ? undefined : await startSandbox();
  // Later entries win: a given setting replaces the first two, and --port replaces a given PORT.
  // The port is a string, so "0" is truthy and gets through. The sandbox's port is read from its
  // address, since --sandbox-port 0 lets it differ from the option.
  const host = startHost(
    ["no-window", "dev"].filter((name) => options[name]),
    {
      ELECTRON: String(!options["no-window"]),
      REACT_APP_PASSPHRASE: keptPassphrase(options.data),
      ...given,
      ...(platform && { DEFAULT_SETTINGS: JSON.stringify(sandboxSettings(new URL(platform).port)) }),
      ...(options.port && { PORT: options.port }),
    },
  );
  // Without an address nothing is noted or printed, and the host's exit code below becomes that of
  // this process.
  const address = await addressOf(host, "app");
  if (address) noteApp(address);
  if (address && options["no-window"]) {
    console.log(`ready ${address} ${platform ?? given.REACT_APP_BASE_URL}`);
  } else if (address) {
    say(`Lumetry runs at ${address}`);
  }

  const code = await ended(host);
  await stopPrograms();
  process.exit(code ?? 0);
});

/** Starts the host in the desktop runtime where that is installed, otherwise in Node with a browser as its window. */
function startHost(flagNames, env = process.env) {
  const flags = flagNames.map((name) => `--${name}`);
  // Each of these three options rules out the desktop runtime, even if it's installed.
  const runtime = options["no-window"] || options.dev || options.browser ? undefined : findDesktopRuntime();
  if (!runtime) {
    return startProgram(
      process.execPath,
      ["dist/host.js", "--data", join(options.data, "app"), ...flags, ...links],
      env,
    );
  }
  // Terminals of some editors set this variable, which would turn the runtime into plain Node.
  const { ELECTRON_RUN_AS_NODE: _, ...runtimeEnv } = env;
  const profile = `--user-data-dir=${resolve(options.data, "desktop")}`;
  return startProgram(runtime, [".", profile, ...flags, ...links], runtimeEnv);
}

/** Passes the links to a running app, which brings its window to the front. False if none runs. */
async function isRunning() {
  // Starts a second host just to ask: exit code 0 means that a running app took over.
  return (await ended(startHost(["hand-over"]))) === 0;
}

async function startSandbox() {
  const parameters = ["--port", options["sandbox-port"], "--data", join(options.data, "sandbox")];
  const address = await addressOf(
    startProgram(process.execPath, ["dist/sandbox.js", ...parameters]),
    "sandbox",
  );
  // Thrown before the host starts, which would have no platform to talk to.
  if (!address) throw new Stop("The sandbox didn't start. See the error above.");
  say(`The sandbox runs at ${address}`);
  return address;
}
