export { BlockPlugin } from "./block-plugin.ts";
