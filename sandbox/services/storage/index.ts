export * from "./address.ts";
export * from "./files.ts";
export * from "./service.ts";
