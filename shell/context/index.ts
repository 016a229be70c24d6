export * from "./app-context.ts";
export * from "./notifications.ts";
