import { join } from "node:path";
import {
  configurationProblem,
  createCallbackServer,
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

/** Where this copy of the app keeps its things. */
export interface HostPlaces {
  /** Holds the files .env and app.config.json. */
  configurationFolder: string;
  logFolder: string;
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

/** Reads the settings and makes ready what every way of running the app needs. */
export async function prepareHost(places: HostPlaces): Promise<PreparedHost> {
  const { configurationFolder, logFolder, pages } = places;
  const log = openLog(logFolder);
  const file = readEnvironmentFile(join(configurationFolder, ".env"));
  const environment = readEnvironment({ ...file.values, ...process.env }, process.platform);
  const problems = [
    ...file.problems,
    ...environment.problems,
    await configurationProblem(configurationFolder),
  ];
  for (const problem of problems) if (problem) log.warn(problem);
  log.info(`Lumetry ${version}, configuration in ${configurationFolder}, log in ${logFolder}`);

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
        if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
        const { port } = environment;
        throw new Error(
          `Port ${port} is in use. Stop the program that holds it, or choose another port: write PORT=${port + 1} into the file .env.`,
        );
      }
    },
    createCallbackServer: (appOrigin) => createCallbackServer(environment.callbackPort, appOrigin, log),
  };
}
