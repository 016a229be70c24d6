export { HistoryPlugin, type HistoryPluginOptions } from "./history-plugin.ts";
