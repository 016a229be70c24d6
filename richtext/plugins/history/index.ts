export { HistoryPlugin as default, type HistoryPluginOptions } from "./history-plugin.ts";
