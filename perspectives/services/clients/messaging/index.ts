export * from "./jobs.ts";
export * from "./requests.ts";
