import { join } from "node:path";
import { parseArgs } from "node:util";
import { buildChanged } from "./build.mjs";
import { addressOf, ended, startProgram, stopPrograms } from "./children.mjs";
import { runCommand, Stop, say } from "./command.mjs";
import { installPackages } from "./packages.mjs";
import { givenSettings, keptPassphrase, sandboxSettings } from "./platform.mjs";

const { values: options, positionals: links } = parseArgs({
  options: {
    /** Serves the app without opening a window, and prints the line that scripts wait for. */
    "no-window": { type: "boolean", default: false },
    /** Takes the pages from their sources, and shows changes at once. */
    dev: { type: "boolean", default: false },
    /** Takes the last build as it is. */
    "no-build": { type: "boolean", default: false },
    /** Ports of the app and of the sandbox; 0 takes any free one. */
    port: { type: "string" },
    "sandbox-port": { type: "string", default: "5100" },
    /** Folder for all that the app and the sandbox keep. */
    data: { type: "string", default: ".data" },
  },
  allowPositionals: true,
});

const hostFolder = join(options.data, "app");

await runCommand(async () => {
  installPackages();
  if (!options["no-build"]) await buildChanged(options.dev ? ["dist"] : undefined);
  if (!options["no-window"] && (await isRunning())) {
    return say("Lumetry is running already. Its window is in front now.");
  }

  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    process.once(signal, async () => {
      await stopPrograms();
      process.exit();
    });
  }

  const given = givenSettings();
  const platform = given.REACT_APP_BASE_URL ? undefined : await startSandbox();
  const flags = ["no-window", "dev"].filter((name) => options[name]).map((name) => `--${name}`);
  const parameters = ["--data", hostFolder, ...flags, ...links];
  const host = startProgram("dist/host.js", parameters, {
    ELECTRON: String(!options["no-window"]),
    REACT_APP_PASSPHRASE: keptPassphrase(options.data),
    ...(platform && sandboxSettings(new URL(platform).port)),
    ...given,
    ...(options.port && { PORT: options.port }),
  });
  const address = await addressOf(host, "app");
  if (address && options["no-window"]) {
    console.log(`ready ${address} ${platform ?? given.REACT_APP_BASE_URL}`);
  } else if (address) {
    say(`Lumetry runs at ${address}`);
  }

  const code = await ended(host);
  await stopPrograms();
  process.exit(code ?? 0);
});

/** A running app receives the link, and its window comes to the front. */
async function isRunning() {
  return (await ended(startProgram("dist/host.js", ["--hand-over", "--data", hostFolder, ...links]))) === 0;
}

async function startSandbox() {
  const parameters = ["--port", options["sandbox-port"], "--data", join(options.data, "sandbox")];
  const address = await addressOf(startProgram("dist/sandbox.js", parameters), "sandbox");
  if (!address)
    throw new Stop("The sandbox didn't start, and without a platform the app has nothing to show.");
  say(`The sandbox stands in for the platform at ${address}`);
  return address;
}
