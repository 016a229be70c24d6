import { join } from "node:path";
import { parseArgs } from "node:util";
import { buildChanged } from "./build.mjs";
import { addressOf, ended, startProgram, stopPrograms } from "./children.mjs";
import { installPackages } from "./packages.mjs";
import { givenSettings, keptPassphrase, sandboxSettings } from "./platform.mjs";
import { runCommand, say } from "./words.mjs";

const { values: options, positionals: links } = parseArgs({
  options: {
    /** Serves the app without opening a window, and prints the line that scripts wait for. */
    "no-window": { type: "boolean", default: false },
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

await runCommand(async () => {
  installPackages();
  if (!options["no-build"]) await buildChanged();

  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    process.once(signal, async () => {
      await stopPrograms();
      process.exit();
    });
  }

  const given = givenSettings();
  const platform = given.REACT_APP_BASE_URL ? undefined : await startSandbox();
  const host = startProgram("dist/host.js", hostParameters(), {
    REACT_APP_PASSPHRASE: keptPassphrase(options.data),
    ...(platform && sandboxSettings(new URL(platform).port)),
    ...given,
    ...(options.port && { PORT: options.port }),
  });
  const address = await addressOf(host, "app");
  if (options["no-window"]) console.log(`ready ${address} ${platform ?? given.REACT_APP_BASE_URL}`);
  else say(`Lumetry runs at ${address}`);

  const code = await ended(host);
  await stopPrograms();
  process.exit(code ?? 0);
});

async function startSandbox() {
  const parameters = ["--port", options["sandbox-port"], "--data", join(options.data, "sandbox")];
  const address = await addressOf(startProgram("dist/sandbox.js", parameters), "sandbox");
  say(`The sandbox stands in for the platform at ${address}`);
  return address;
}

function hostParameters() {
  return [...(options["no-window"] ? ["--no-window"] : []), "--data", join(options.data, "app"), ...links];
}
