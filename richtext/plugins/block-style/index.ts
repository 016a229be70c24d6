export { BlockStylePlugin as default } from "./block-style-plugin.ts";
