export { signInConfig, signInState } from "./sign-in-config.ts";
