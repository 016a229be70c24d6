export { readCommunicationsSettings } from "./communications-settings.ts";
export * from "./demo-token-exchange.ts";
export * from "./service-credentials.ts";
