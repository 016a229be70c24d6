export { TablePlugin as default, type TablePluginOptions } from "./table-plugin.ts";
