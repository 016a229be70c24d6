/*
 * Shows one historic instance with tabs for its details, its diagram and its audit lists. The page
 * starts from the row that the list already has and replaces it with the full details once they
 * are loaded. Failed jobs and activity names come from separate requests, which are skipped where
 * they can't apply. The parent holds the open tab and decides what closing does.
 */
import { Box, styled } from "@mui/material";
import { formatDue, formatLogTime } from "#base/date";
import { success } from "#base/result";
import { Comments, InstanceState, LoadedDiagram } from "#perspectives/process/instances";
import {
  type FailedJob,
  getFailedAsyncJobs,
  getHistoricActivities,
  type HistoricInstance,
  readHistoricDetails,
  type ServiceFamily,
} from "#perspectives/process/services";
import { type Load, LoadStatus, OpenedBar, PropertyRows, TabbedView, useLoad } from "#shell/widgets";
import { auditTabs } from "./audit-list.tsx";
import { durationText } from "./history-columns.tsx";
import { InstanceVariablesView } from "./instance-variables-view.tsx";

/** Where the page can open. */
export const instanceTabs = { details: 0, diagram: 1, history: 2 };

interface HistoricInstancePageProps {
  family: ServiceFamily;
  /** As the list has it, with its comments. */
  row: HistoricInstance;
  /** One of `instanceTabs`, or the one after them. */
  tab: number;
  onOpenTab(tab: number): void;
  onClose(): void;
}

/** One instance of the history in place of the list: its details, its diagram, and what happened in it. */
export function HistoricInstancePage({ family, row, tab, onOpenTab, onClose }: HistoricInstancePageProps) {
  const { id } = row;
  const details = useLoad(id, (signal) => readHistoricDetails(family, id, { signal, isAction: true }));
  // The list's row fills the page until the details arrive. The comments are taken from the row
  // even then, because the list is what supplies them.
  const instance = { ...(details.data ?? row), comments: row.comments };
  // This is also part of the key of the next load. If the row says that the instance runs but the
  // details show an end time, the key changes from "42 true" to "42 false", and the failed jobs
  // give way to an empty list.
  const isRunning = instance.endTime === "";
  // The history doesn't know that a step has failed.
  const failedJobs = useLoad(`${id} ${isRunning}`, async (signal) =>
    isRunning ? getFailedAsyncJobs(family, id, signal) : success([]),
  );
  // The order of the tabs below must agree with instanceTabs: details at 0, diagram at 1, then the
  // two audit tabs at 2 and 3. A tab put in between would make the list's row actions open the
  // wrong one.
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar
        listName="Instances"
        name={row.name || id}
        tags={<InstanceState instance={instance} hasFailed={Boolean(failedJobs.data?.length)} />}
        onClose={onClose}
      />
      <TabbedView
        open={tab}
        onOpen={onOpenTab}
        tabs={[
          {
            label: "Details",
            content: (
              <HistoricInstanceDetails
                family={family}
                instance={instance}
                failedJobs={failedJobs.data ?? []}
                load={details}
              />
            ),
          },
          {
            label: "Diagram",
            bare: true,
            content: <LoadedDiagram family={family} instanceId={id} isHistoric />,
          },
          ...auditTabs(family, id),
        ]}
      />
    </Box>
  );
}

/**
 * The zero minimum lets a column become narrower than its content, so a long value can't push the
 * grid apart. Printed pages get a single column. The first heading of a section has 8 pixels above
 * it, later ones 20.
 */
const Columns = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 2fr) minmax(0, 3fr)",
  gap: 32,
  maxWidth: 1200,
  "@media print": { gridTemplateColumns: "minmax(0, 1fr)" },
  "& h2": { ...theme.typography.h3, margin: "8px 0 4px" },
  "& h2:not(:first-of-type)": { marginTop: 20 },
}));

interface HistoricInstanceDetailsProps {
  family: ServiceFamily;
  instance: HistoricInstance;
  failedJobs: readonly FailedJob[];
  /**
   * Passed along with the instance because the instance alone doesn't tell whether it is still the
   * list's row or the loaded details.
   */
  load: Load<HistoricInstance>;
}

function HistoricInstanceDetails({ family, instance, failedJobs, load }: HistoricInstanceDetailsProps) {
  const { id, startActivityId, endActivityId } = instance;
  // With neither id there is no shape to name, so no activities are requested. As part of the
  // load's key, the flag starts the request when the details bring an id that the row lacked.
  const hasActivities = startActivityId !== "" || endActivityId !== "";
  const activities = useLoad(`${id} ${hasActivities}`, async () =>
    hasActivities ? getHistoricActivities(id) : success([]),
  );
  // The id itself shows while the activities load, if they can't be loaded, or if the activity has
  // no name.
  const shapeName = (shapeId: string): string =>
    activities.data?.find(({ activityId }) => activityId === shapeId)?.activityName || shapeId;
  // The variables wait for the loaded details, though the properties beside them already show the
  // row's values. They can be edited only while the instance has no end time, and a refresh reads
  // the details again.
  return (
    <Columns>
      <section>
        <h2>Properties</h2>
        <PropertyRows
          values={{
            Model: instance.definitionName,
            Description: instance.definitionDescription,
            "Business key": instance.businessKey,
            Started: formatLogTime(instance.startTime),
            "Started by": instance.startUserId,
            "Started at": shapeName(startActivityId),
            Due: formatDue(instance.dueDate),
            Ended: formatLogTime(instance.endTime),
            "Ended at": shapeName(endActivityId),
            Duration: durationText(instance.durationInMillis),
            Reason: instance.deleteReason,
            Failed: failedJobs
              .map((job) => `${job.elementName || job.elementId}: ${job.exceptionMessage}`)
              .join("\n"),
            "Called by": instance.superProcessInstanceId,
            "Instance ID": instance.id,
            "Definition ID": instance.definitionId,
          }}
        />
        <h2>Comments</h2>
        <Comments comments={instance.comments} />
      </section>
      <section>
        <h2>Variables</h2>
        <LoadStatus load={load} name="details" skeleton />
        {load.data && (
          <InstanceVariablesView
            family={family}
            instanceId={instance.id}
            variables={instance.variables}
            editable={instance.endTime === ""}
            onRefresh={load.reload}
          />
        )}
      </section>
    </Columns>
  );
}
