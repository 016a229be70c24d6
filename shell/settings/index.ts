export { installationSetting } from "./installation-settings.ts";
export * from "./login-settings.ts";
export { readSetting } from "./read-setting.ts";
export { regionAddress, regionOf, regions } from "./regions.ts";
