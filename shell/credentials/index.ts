export { readCommunicationsSettings } from "./communications-settings.ts";
export * from "./demo-token-exchange.ts";
export { decryptText, encryptText } from "./salted-text.ts";
export * from "./service-credentials.ts";
export { tokenEndpoint, tokenGrant } from "./token-grant.ts";
