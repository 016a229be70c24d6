export { FontPlugin as default } from "./font-plugin.ts";
