export { type BuildSetting, buildSetting } from "./build-settings.ts";
export { readSetting, type StorageKey } from "./read-setting.ts";
