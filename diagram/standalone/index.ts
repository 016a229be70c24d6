export { createByUrl, init } from "./create-by-url.ts";
export { PageStart } from "./page-start.ts";
export { Cookie, resizeFix } from "./page-utilities.ts";
export { _loadPlugins } from "./plugin-configuration.ts";
