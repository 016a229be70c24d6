export { type BuildSetting, buildSetting } from "./build-settings.ts";
export * from "./login-settings.ts";
export { readSetting, type StorageKey } from "./read-setting.ts";
export { type Region, regionAddress, regionOf, regions } from "./regions.ts";
