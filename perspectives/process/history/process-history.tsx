import { processFamily } from "#perspectives/process/services";
import { HistoryTabs } from "./history-tabs.tsx";

export default function ProcessHistory() {
  return <HistoryTabs family={processFamily} />;
}
