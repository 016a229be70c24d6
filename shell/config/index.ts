export * from "./app-config.ts";
export { defaultConfig } from "./default-config.ts";
