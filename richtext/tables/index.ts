export { TablePlugin as default } from "./table-plugin.ts";
