export * from "./server.ts";
export * from "./service.ts";
export * from "./store.ts";
export * from "./tokens.ts";
