import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import {
  configurationProblem,
  createCallbackServer,
  defaultPort,
  type HostEnvironment,
  type Log,
  openLog,
  type PageSource,
  readEnvironment,
  readEnvironmentFile,
  startLocalServer,
} from "#host/server";
import { version } from "../package.json";
import errorPage from "./desktop/error.html?raw";

/** Where this copy of the app is installed and stores its data. */
export interface Installation {
  /** Holds the files .env and app.config.json. */
  configurationFolder: string;
  logFolder: string;
  userDataFolder: string;
  /** The system's folder for the data of all applications. */
  appDataFolder: string;
  resourcesFolder: string;
  /** Holds the script that was started. */
  scriptFolder: string;
  isPackaged: boolean;
  pages: PageSource;
}

export interface PreparedHost {
  version: string;
  environment: HostEnvironment;
  log: Log;
  logFolder: string;
  errorPage: string;
  /** Starts the local server and gives its port. */
  startServer(): Promise<number>;
  createCallbackServer(appOrigin: string): ReturnType<typeof createCallbackServer>;
}

/** Reads the settings and prepares what every way of running the app needs. */
export async function prepareHost(installation: Installation): Promise<PreparedHost> {
  const { configurationFolder, logFolder, pages } = installation;
  const log = openLog(logFolder);
  const file = readEnvironmentFile(join(configurationFolder, ".env"));
  const variables = { ...file.values, ...process.env };
  // `npm start` names the sandbox here.
  const defaults = JSON.parse(process.env.DEFAULT_SETTINGS ?? "{}");
  const environment = readEnvironment(variables, process.platform, defaults);
  const problems = [
    ...file.problems,
    ...environment.problems,
    await configurationProblem(configurationFolder),
  ];
  for (const problem of problems) if (problem) log.warn(problem);
  log.debug(`Settings in the environment file: ${Object.keys(file.values).join(", ") || "none"}`);
  for (const line of describeStart(installation, variables, environment.port)) log.info(line);

  return {
    version,
    environment,
    log,
    logFolder,
    errorPage: `data:text/html;charset=utf-8,${encodeURIComponent(errorPage)}`,
    async startServer() {
      try {
        const server = await startLocalServer({ environment, configurationFolder, pages, log });
        return server.port;
      } catch (error) {
        const problem = portProblems[(error as NodeJS.ErrnoException).code ?? ""];
        if (!problem) throw error;
        const { port } = environment;
        throw new Error(`Port ${port} ${problem} another port: write PORT=${port + 1} into the file .env.`);
      }
    },
    createCallbackServer: (appOrigin) => createCallbackServer(environment.callbackPort, appOrigin, log),
  };
}

const portProblems: Record<string, string> = {
  EADDRINUSE: "is in use. Stop the program that holds it, or choose",
  // Windows sets ports aside for virtual machines.
  EACCES: "can't be used here. Choose",
};

/** The log's first lines, which support needs to tell how and where the app runs. */
function describeStart(installation: Installation, variables: NodeJS.ProcessEnv, port: number): string[] {
  return [
    `Version: ${version}`,
    `User Data directory: ${installation.userDataFolder}`,
    `Current exe file: ${process.execPath}`,
    `Current log file: ${installation.logFolder}`,
    `Module directory: ${dirname(fileURLToPath(import.meta.url))}`,
    `Application data directory: ${installation.appDataFolder}`,
    `Working directory: ${process.cwd()}`,
    `Resources directory: ${installation.resourcesFolder}`,
    `Application is packaged: ${installation.isPackaged}`,
    `Env port setting: ${variables.PORT}`,
    `Default port setting: ${defaultPort(process.platform)}`,
    `Starting the server with port: ${port}`,
    `Env console setting: ${variables.CONSOLE}`,
    `Current directory: ${installation.scriptFolder}`,
  ];
}
