export * from "./service-scripts.ts";
