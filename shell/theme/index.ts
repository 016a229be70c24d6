export { theme } from "./theme.ts";
export * as tokens from "./tokens.ts";
