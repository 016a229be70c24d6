export * from "./api-request.ts";
export { recordCallArray } from "./call-array.ts";
export * from "./call-log.ts";
export * from "./call-record.ts";
export { collectErrorText, failureReason } from "./error-text.ts";
export * from "./run-request.ts";
export { restoreSecrets } from "./secrets.ts";
export { serviceKey, splitAddress } from "./service-key.ts";
export { send } from "./transport.ts";
