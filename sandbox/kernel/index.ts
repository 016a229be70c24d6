export { FolderInUse } from "./claim.ts";
export * from "./html.ts";
export * from "./loopback.ts";
export * from "./page.ts";
export * from "./server.ts";
export * from "./service.ts";
export * from "./store.ts";
export * from "./tokens.ts";
