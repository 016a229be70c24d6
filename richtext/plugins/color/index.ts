export { ColorPlugin as default } from "./color-plugin.ts";
