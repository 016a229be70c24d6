export { builtPages } from "./built-pages.ts";
export { type CallbackServer, createCallbackServer } from "./callback-server.ts";
export type { CompanyNetwork, CompanyProxy } from "./company-proxy.ts";
export { configurationProblem } from "./configuration-file.ts";
export { developmentPages } from "./dev-pages.ts";
export { defaultPort, type HostEnvironment, readEnvironment } from "./environment.ts";
export { readEnvironmentFile } from "./environment-file.ts";
export { type PageSource, startLocalServer } from "./local-server.ts";
export { type Log, logConsole, openLog } from "./log.ts";
