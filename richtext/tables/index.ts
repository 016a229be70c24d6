export { TablePlugin, type TablePluginOptions } from "./table-plugin.ts";
