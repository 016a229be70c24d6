export { HistoryPlugin as default } from "./history-plugin.ts";
