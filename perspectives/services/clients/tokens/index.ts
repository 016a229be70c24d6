export * from "./service-requests.ts";
export * from "./token-getters.ts";
