export { HistoryPlugin } from "./history-plugin.ts";
