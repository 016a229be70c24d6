export * from "./signin.ts";
