export { BlockPlugin as default } from "./block-plugin.ts";
