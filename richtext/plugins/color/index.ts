export { ColorPlugin } from "./color-plugin.ts";
