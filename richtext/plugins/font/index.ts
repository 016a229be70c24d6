export { FontPlugin } from "./font-plugin.ts";
