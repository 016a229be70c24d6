export * from "./service-requests.ts";
export { forgetServiceToken } from "./service-tokens.ts";
export * from "./token-getters.ts";
