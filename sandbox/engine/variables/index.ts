export * from "./variable.ts";
