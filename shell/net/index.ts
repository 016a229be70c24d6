export * from "./api-request.ts";
export * from "./call-log.ts";
export * from "./call-record.ts";
export * from "./run-request.ts";
export { serviceKey, splitAddress } from "./service-key.ts";
