export * from "./address.ts";
export { download } from "./download.ts";
export * from "./files.ts";
export * from "./service.ts";
