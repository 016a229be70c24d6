import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { parseArgs } from "node:util";
import {
  builtPages,
  configurationProblem,
  openLog,
  readEnvironment,
  readEnvironmentFile,
  startLocalServer,
} from "#host/server";

const { values: options } = parseArgs({
  options: {
    data: { type: "string", default: ".data" },
    "no-window": { type: "boolean", default: false },
  },
  allowPositionals: true,
});

const configurationFolder = process.cwd();
const log = openLog(resolve(options.data, "logs"));
const file = readEnvironmentFile(join(configurationFolder, ".env"));
const environment = readEnvironment({ ...file.values, ...process.env }, process.platform);
const problems = [...file.problems, ...environment.problems, await configurationProblem(configurationFolder)];
for (const problem of problems) if (problem) log.warn(problem);

const uiFolder = fileURLToPath(new URL("../build", import.meta.url));
try {
  const server = await startLocalServer({
    environment,
    configurationFolder,
    pages: builtPages([resolve("build"), uiFolder]),
    log,
  });
  console.log(`app http://localhost:${server.port}`);
} catch (error) {
  log.error((error as Error).message);
  process.exitCode = 1;
}
