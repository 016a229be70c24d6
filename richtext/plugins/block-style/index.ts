export { BlockStylePlugin } from "./block-style-plugin.ts";
