export { createByUrl, init } from "./create-by-url.ts";
export { PageStart } from "./page-start.ts";
export { adjustGradient, adjustLightness, Cookie, getParamFromUrl, resizeFix } from "./page-utilities.ts";
export { _loadPlugins } from "./plugin-configuration.ts";
