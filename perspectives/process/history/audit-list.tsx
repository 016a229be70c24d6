/*
 * Builds the history tabs for the tasks and for the activities or plan items of a service family.
 * Each tab holds the same list component, which gets its query, columns and wording from the audit
 * type. Given an instance id, the list is limited to that instance; otherwise it covers all of
 * them and has a column to tell them apart. Open tasks can be taken over from their row, after
 * which the list loads again.
 */
import { ClockCounterClockwiseIcon, UserSwitchIcon } from "@phosphor-icons/react";
import { formatDue, formatLogTime } from "#base/date";
import { VariableTable } from "#content/variables";
import { type AuditRecord, assignTask, type ServiceFamily } from "#perspectives/process/services";
import { appContext, notify } from "#shell/context";
import type { ViewTab } from "#shell/widgets";
import { ListScreen, PropertyRows, type RowAction, useList } from "#shell/widgets";
import { auditColumns, durationText, workTimeText } from "./history-columns.tsx";
import { type AuditType, auditListOptions } from "./history-queries.ts";

/**
 * The tab label stands on the tab; the other two are the words that the list uses for its entries.
 */
const names: Record<AuditType, { tab: string; one: string; many: string }> = {
  task: { tab: "Tasks", one: "task", many: "tasks" },
  activity: { tab: "Activities", one: "activity", many: "activities" },
  planItem: { tab: "Plan Items", one: "plan item", many: "plan items" },
};

/** The tabs with the tasks and the steps of one instance, or of all. */
export const auditTabs = (family: ServiceFamily, instanceId?: string): ViewTab[] =>
  (["task", family.wfService === "case" ? "planItem" : "activity"] as const).map((auditType) => ({
    label: names[auditType].tab,
    bare: true,
    content: <HistoryAuditList family={family} auditType={auditType} instanceId={instanceId} />,
  }));

interface HistoryAuditListProps {
  family: ServiceFamily;
  auditType: AuditType;
  instanceId?: string;
}

function HistoryAuditList({ family, auditType, instanceId }: HistoryAuditListProps) {
  const list = useList<AuditRecord>(auditListOptions(family, auditType, instanceId));
  const { userId } = appContext();
  // Offered in the task list only, since activities and plan items aren't assigned here.
  const reassign: RowAction<AuditRecord> = {
    id: "assignTask",
    label: "Assign to me",
    icon: UserSwitchIcon,
    place: "row",
    // An empty end time marks a task that is still open. One that the user already has doesn't
    // offer the action.
    show: ({ endTime, assignee }) => endTime === "" && assignee !== userId,
    async run({ id, name }) {
      if (await assignTask(family, id, userId)) notify("success", `Assigned ${name} to you.`);
      // This runs after a failed assignment too, so that the row shows what the service now holds,
      // for instance another assignee.
      await list.reload();
    },
  };
  // The details need no request of their own: they are drawn from the record in the list. An
  // unnamed step takes its element id as title, and the variables get a tab only if there are
  // some.
  return (
    <ListScreen
      list={list}
      headCells={auditColumns(family, auditType, instanceId === undefined)}
      actions={auditType === "task" ? [reassign] : []}
      names={names[auditType]}
      icon={ClockCounterClockwiseIcon}
      details={(record) => ({
        icon: ClockCounterClockwiseIcon,
        title: record.name || record.elementId,
        tabs: [
          { label: "Properties", content: <AuditProperties record={record} /> },
          ...(record.variables.length > 0
            ? [{ label: "Variables", content: <VariableTable variables={record.variables} /> }]
            : []),
        ],
      })}
    />
  );
}

const AuditProperties = ({ record }: { record: AuditRecord }) => (
  <PropertyRows
    values={{
      Type: record.activityType,
      State: record.state,
      Assignee: record.assignee,
      Owner: record.owner,
      Started: formatLogTime(record.startTime),
      Claimed: formatLogTime(record.claimTime),
      Due: formatDue(record.dueDate),
      Ended: formatLogTime(record.endTime),
      Duration: durationText(record.durationInMillis),
      "Work time": workTimeText(record),
      Reason: record.deleteReason,
      "Element ID": record.elementId,
      "Instance ID": record.instanceId,
      "Definition ID": record.definitionId,
    }}
  />
);
