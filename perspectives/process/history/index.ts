export { HistoryTabs } from "./history-tabs.tsx";
export { ObjectLogRow } from "./object-log-row.tsx";
