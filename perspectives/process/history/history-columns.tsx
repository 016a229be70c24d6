/*
 * Defines the columns of the history's tables, for audit records as well as for instances. Both
 * tables share the columns for the model and for the times, and add their own before and after.
 * Small presets say which columns can be sorted or filtered and with which operators, and the
 * renderers turn missing names, open ends and unknown durations into something readable.
 */
import { Box } from "@mui/material";
import { StopIcon } from "@phosphor-icons/react";
import { formatDateTimes, formatDuration } from "#base/date";
import { InstanceName, Suspended } from "#perspectives/process/instances";
import type { AuditRecord, HistoricInstance, ServiceFamily } from "#perspectives/process/services";
import type { HeadCell } from "#shell/widgets";
import { type AuditType, useHistoricInstances } from "./history-queries.ts";

/**
 * These presets are spread into the columns below. Free text can be matched in part, ids and types
 * only as a whole, and times only as later or earlier than a given one.
 */
const text = { filter: true, filterOperators: ["like", "eq"] };
const exact = { filter: true, filterOperators: ["eq"] };
const time = { date: true, sorting: true, filter: true, filterOperators: ["gt", "lt"] };

/**
 * Null means that no duration is known and gives an empty cell; a duration of 0 is still
 * formatted.
 */
export const durationText = (milliseconds: number | null): string =>
  milliseconds === null ? "" : formatDuration(milliseconds);

/** None for a task that was only claimed to complete it, which takes less than a second. */
export const workTimeText = ({ workTimeInMillis }: AuditRecord): string =>
  (workTimeInMillis ?? 0) < 1000 ? "" : durationText(workTimeInMillis);

/**
 * Typed for both kinds of record, so the renderers may use only fields that both have.
 */
const period: HeadCell<AuditRecord | HistoricInstance>[] = [
  { id: "startTime", label: "Started", ...time },
  { id: "endTime", label: "Ended", ...time, renderItem: (row) => <End record={row} /> },
  {
    id: "durationInMillis",
    label: "Duration",
    numeric: true,
    sorting: true,
    renderItem: (row) => durationText(row.durationInMillis),
  },
];

/** Takes no room, but goes with a copied list, which has no icons. */
const copiedOnly = {
  display: "inline-block",
  width: 1,
  height: "1em",
  marginRight: -1,
  overflow: "hidden",
  whiteSpace: "pre",
};

/** When something has ended, and whether before its time. */
function End({ record: { endTime, deleteReason } }: { record: AuditRecord | HistoricInstance }) {
  const time = formatDateTimes(endTime, false);
  // The mark needs both an end time and a reason. Without a reason the plain time shows, and for a
  // running instance the cell has no end to mark.
  if (endTime === "" || deleteReason === "") return time;
  return (
    <Box component="span" title={`Terminated: ${deleteReason}`} sx={{ color: "failed" }}>
      <StopIcon size={14} aria-hidden style={{ verticalAlign: -2, marginRight: 4 }} />
      <span style={copiedOnly}>Terminated </span>
      {time}
    </Box>
  );
}

/** A process's definition shows as its key and version, a case's as it is. */
function definitionColumn({ wfService, definitionId: id }: ServiceFamily, versionPrefix: string) {
  // The column's id comes from the family, since the services don't share one name for this field.
  // The renderer reads definitionId from the record whatever that id is.
  return {
    id,
    label: "Model",
    isName: true,
    // With the prefix "v. ", the id "order:3:77" becomes "order (v. 3)"; the part after the
    // version is dropped. An id without a colon has no version and shows unchanged.
    renderItem({ definitionId }: { definitionId: string }) {
      const [key, version] = definitionId.split(":");
      return wfService === "case" || version === undefined
        ? definitionId
        : `${key} (${versionPrefix}${version})`;
    },
  };
}

/**
 * The first column of each list must be the one with the name, because withInstance narrows it and
 * inserts the instance behind it.
 */
const auditLeadColumns: Record<AuditType, HeadCell<AuditRecord>[]> = {
  task: [
    { id: "name", label: "Name", sorting: true, ...text },
    { id: "assignee", label: "Assignee", ...text },
  ],
  activity: [
    {
      id: "activityName",
      label: "Name",
      sorting: true,
      ...exact,
      // The column's id is activityName, but the record holds the value as name, so a renderer is
      // needed even apart from the fallback.
      renderItem: (row) => row.name || row.elementId,
    },
    { id: "activityType", label: "Type", code: true, ...exact },
  ],
  planItem: [
    { id: "name", label: "Name", sorting: true, ...text, renderItem: (row) => row.name || row.elementId },
    { id: "state", label: "State", ...exact },
  ],
};

const workTime: HeadCell<AuditRecord> = {
  id: "workTimeInMillis",
  label: "Work time",
  numeric: true,
  secondary: true,
  renderItem: workTimeText,
};

const instanceColumn: HeadCell<AuditRecord> = {
  id: "instanceId",
  label: "Instance",
  isName: true,
  // The hook is handed over uncalled, as the source in which the name for this id is looked up.
  renderItem: ({ instanceId }) => <InstanceName found={useHistoricInstances} id={instanceId} />,
};

/** What has the same name in every instance is told apart by the instance, which takes the room from it. */
function withInstance([name, ...others]: HeadCell<AuditRecord>[]): HeadCell<AuditRecord>[] {
  // For tasks this gives name, instance, assignee. An empty list stays empty and doesn't get a
  // lone instance column.
  return name ? [{ ...name, maxWidth: 180 }, instanceColumn, ...others] : [];
}

/**
 * The instance column appears only where the records come from several instances; within a single
 * one it would repeat the same value in every row. Work time is added for tasks alone.
 */
export const auditColumns = (
  family: ServiceFamily,
  auditType: AuditType,
  ofAllInstances: boolean,
): HeadCell<AuditRecord>[] => [
  ...(ofAllInstances ? withInstance(auditLeadColumns[auditType]) : auditLeadColumns[auditType]),
  definitionColumn(family, "v. "),
  ...period,
  ...(auditType === "task" ? [workTime] : []),
];

/**
 * An instance without a name shows its id, so the name cell isn't left blank.
 */
export const historicInstanceColumns = (family: ServiceFamily): HeadCell<HistoricInstance>[] => [
  { id: "name", label: "Name", sorting: true, ...text, renderItem: ({ name, id }) => name || id },
  definitionColumn(family, "v."),
  ...period,
  { id: "startUserId", label: "Started by", secondary: true, ...exact },
  {
    id: "suspended",
    label: "Suspended",
    boolean: true,
    secondary: true,
    renderItem: ({ suspended }) => <Suspended value={suspended} />,
  },
];
