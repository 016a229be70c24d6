import { useState } from "react";
import type { HistoricInstance, ServiceFamily } from "#perspectives/process/services";
import { TabbedView, useList } from "#shell/widgets";
import { auditTabs } from "./audit-list.tsx";
import { HistoricInstancePage } from "./historic-instance-page.tsx";
import { HistoricInstancesList } from "./historic-instances-list.tsx";
import { type HistoryScope, historicListOptions } from "./history-queries.ts";

interface HistoryTabsProps {
  family: ServiceFamily;
  /** Shows the history of this instance alone. */
  instanceId?: string;
}

/** The tab at which each history was left. */
const lastTabs = new Map<string, number>();

/** The history of processes or of cases, or one instance that was opened from it. */
export function HistoryTabs({ family, instanceId }: HistoryTabsProps) {
  const place = `${family.wfService} ${instanceId}`;
  const [tab, setTab] = useState(lastTabs.get(place) ?? 0);
  const [opened, setOpened] = useState<{ row: HistoricInstance; firstTab: number } | null>(null);
  const list = useList<HistoricInstance, HistoryScope>(historicListOptions(family));
  if (opened) return <HistoricInstancePage family={family} {...opened} onClose={() => setOpened(null)} />;
  const tabs = auditTabs(family, instanceId);
  if (instanceId === undefined) {
    tabs.push({
      label: "Instances",
      bare: true,
      content: (
        <HistoricInstancesList
          family={family}
          list={list}
          onOpen={(row, firstTab) => setOpened({ row, firstTab })}
        />
      ),
    });
  }
  const openTab = (index: number) => {
    lastTabs.set(place, index);
    setTab(index);
  };
  return <TabbedView tabs={tabs} open={tab} onOpen={openTab} />;
}
