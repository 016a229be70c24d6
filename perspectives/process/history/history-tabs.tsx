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

interface OpenedInstance {
  row: HistoricInstance;
  tab: number;
}

/** The tab at which each history was left. */
const lastTabs = new Map<string, number>();

/** The ended instance that each history shows. It stays open while other screens are shown. */
const lastOpened = new Map<string, OpenedInstance>();

/** The history of processes or of cases, or one instance that was opened from it. */
export function HistoryTabs({ family, instanceId }: HistoryTabsProps) {
  const place = `${family.wfService} ${instanceId}`;
  const [tab, setTab] = useState(lastTabs.get(place) ?? 0);
  const [opened, setOpened] = useState(lastOpened.get(place));
  const list = useList<HistoricInstance, HistoryScope>(historicListOptions(family));
  const open = (instance?: OpenedInstance) => {
    // The comments on a running one, which come with its row, may be others by then.
    if (instance?.row.endTime) lastOpened.set(place, instance);
    else lastOpened.delete(place);
    setOpened(instance);
  };
  if (opened) {
    return (
      <HistoricInstancePage
        family={family}
        {...opened}
        onOpenTab={(tab) => open({ ...opened, tab })}
        onClose={() => open()}
      />
    );
  }
  const tabs = auditTabs(family, instanceId);
  if (instanceId === undefined) {
    tabs.push({
      label: "Instances",
      bare: true,
      content: (
        <HistoricInstancesList family={family} list={list} onOpen={(row, tab) => open({ row, tab })} />
      ),
    });
  }
  const openTab = (index: number) => {
    lastTabs.set(place, index);
    setTab(index);
  };
  return <TabbedView tabs={tabs} open={tab} onOpen={openTab} />;
}
