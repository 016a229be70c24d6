export * from "./catalogue.ts";
export * from "./invokers.ts";
export { readErrorFragment, type ScriptError } from "./script-error.ts";
