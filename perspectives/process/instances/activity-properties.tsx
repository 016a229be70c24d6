import { Box, Typography } from "@mui/material";
import { formatDateTimes } from "#base/date";
import { type JsonRecord, readList, readRecord } from "#base/json";
import type { HistoricActivity } from "#perspectives/process/services";
import { JsonViewer } from "#shell/json";
import { PropertyRows } from "#shell/widgets";

interface ActivityPropertiesProps {
  /** Null if the history has no record of the activity. */
  activity: HistoricActivity | null;
  activityId: string;
  /** The model, which has the activity's properties. */
  model: JsonRecord | null;
}

/** An activity's history record and, in debug mode, its properties. */
export function ActivityProperties({ activity, activityId, model }: ActivityPropertiesProps) {
  const settings = model && readSettings(model, activityId);
  return (
    <>
      {activity ? <Facts activity={activity} /> : <Typography sx={{ color: "faint" }}>Not found</Typography>}
      {settings && (
        <Box sx={{ maxHeight: 240, mt: 1, overflow: "auto" }}>
          <JsonViewer jsonValue={settings} />
        </Box>
      )}
    </>
  );
}

function Facts({ activity }: { activity: HistoricActivity }) {
  const values = {
    ID: activity.activityId,
    Type: activity.activityType,
    Assignee: activity.assignee,
    Started: formatDateTimes(activity.startTime, false),
    Ended: formatDateTimes(activity.endTime, false),
  };
  return <PropertyRows values={values} />;
}

/** The non-empty properties of an activity, at any depth of the model. */
function readSettings(shape: JsonRecord, activityId: string): JsonRecord | null {
  if (shape.resourceId === activityId)
    return Object.fromEntries(
      Object.entries(readRecord(shape.properties)).filter(([, value]) => value !== "" && value !== null),
    );
  for (const child of readList(shape.childShapes)) {
    const settings = readSettings(readRecord(child), activityId);
    if (settings) return settings;
  }
  return null;
}
