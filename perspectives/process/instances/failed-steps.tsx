import { styled } from "@mui/material";
import { ArrowClockwiseIcon } from "@phosphor-icons/react";
import { formatLogTime } from "#base/date";
import { tokens } from "#shell/theme";
import { BusyButton, useBusyKeys } from "#shell/widgets";
import type { Inspection } from "./inspection.ts";

const Step = styled("div")(({ theme }) => ({
  display: "grid",
  gridTemplateColumns: "minmax(0, 1fr) auto",
  gap: "2px 8px",
  alignItems: "start",
  margin: "4px 0",
  padding: "8px 8px 8px 12px",
  borderRadius: tokens.radius.control,
  background: theme.vars.palette.failedSoft,
  "& strong": { ...theme.typography.h3, color: theme.vars.palette.failed },
  "& p": { gridColumn: "1 / -1", margin: 0, overflowWrap: "anywhere", userSelect: "text" },
  "& small": { ...theme.typography.caption, gridColumn: 1, color: theme.vars.palette.soft },
  "& .MuiButton-root": { gridRow: "1 / 3", gridColumn: 2 },
}));

/** Jobs that have no retries left, each with a button to run it again. */
export function FailedSteps({ inspection }: { inspection: Inspection }) {
  const jobs = inspection.useState((state) => state.failedJobs);
  const busy = useBusyKeys();
  return (
    jobs.length > 0 && (
      <>
        <h2>Failed</h2>
        {jobs.map((job) => (
          <Step key={job.id}>
            <strong>{job.elementName || job.elementId}</strong>
            <small>{formatLogTime(job.createTime)}</small>
            <BusyButton
              startIcon={<ArrowClockwiseIcon size={16} />}
              busy={busy.has(job.id)}
              onClick={() => busy.during(job.id, () => inspection.retry(job))}
            >
              Try again
            </BusyButton>
            <p>{job.exceptionMessage}</p>
          </Step>
        ))}
      </>
    )
  );
}
