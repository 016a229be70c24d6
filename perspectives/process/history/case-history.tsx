/*
 * Shows the shared history tabs for the case service family.
 */
import { caseFamily } from "#perspectives/process/services";
import { HistoryTabs } from "./history-tabs.tsx";

export default function CaseHistory() {
  return <HistoryTabs family={caseFamily} />;
}
