export * from "./quarrow-actions.ts";
export * from "./requests.ts";
