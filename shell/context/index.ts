export { hasAgreedTo, keepAgreement } from "./agreements.ts";
export * from "./app-context.ts";
export { copyText } from "./clipboard.ts";
export * from "./notifications.ts";
export * from "./page-list.ts";
