export * from "./app-context.ts";
export * from "./notifications.ts";
export * from "./page-list.ts";
