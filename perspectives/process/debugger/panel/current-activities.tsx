import { ButtonBase, styled } from "@mui/material";
import { ClockIcon } from "@phosphor-icons/react";
import { useStore } from "zustand";
import {
  activityName,
  type DebugActivity,
  type StepKind,
  stepKindOf,
} from "#perspectives/process/debugger/run";
import { tokens } from "#shell/theme";
import { BusyButton } from "#shell/widgets";
import type { DebugSession } from "../debug-session.ts";
import { statusIcons } from "../marks/statuses.ts";

const List = styled("ul")(({ theme }) => ({
  margin: "8px 0 0",
  padding: 0,
  listStyle: "none",
  border: `1px solid ${theme.vars.palette.line}`,
  borderRadius: tokens.radius.control,
  background: theme.vars.palette.surface,
  "& li": { display: "flex", alignItems: "center", gap: 8, minHeight: 44, padding: "4px 8px 4px 10px" },
  "& li + li": { borderTop: `1px solid ${theme.vars.palette.line}` },
  "& li[aria-current=true]": { boxShadow: `inset 3px 0 ${theme.vars.palette.here}` },
  "& li > svg": { flex: "none" },
  "& .name": { flex: 1, display: "block", font: "inherit", textAlign: "left", overflowWrap: "anywhere" },
  "& .name:focus-visible": { outline: `2px solid ${theme.vars.palette.here}` },
  "& small": { ...theme.typography.caption, display: "block", color: theme.vars.palette.soft },
}));

const stepLabels: Record<StepKind, string> = {
  run: "Run",
  next: "Next",
  check: "Check again",
  task: "Open task",
};

/** The elements at which the run stands, each with its next step. */
export function CurrentActivities({ session }: { session: DebugSession }) {
  const { current, passed, busyKey, isRunning } = useStore(session.run.store);
  const selectedId = useStore(session.choice, (choice) => choice.selectedId);
  return (
    <List aria-label="Current elements">
      {current.length === 0 && (
        <li>{passed.length > 0 ? "The run has ended." : "The model has no start event."}</li>
      )}
      {current.map((activity, place) => {
        const { key, resourceId } = activity;
        const kind = stepKindOf(activity);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: whoever presses twice means the step that has come to the same place.
          <li key={place} aria-current={resourceId === selectedId}>
            <ActivityIcon activity={activity} />
            <ButtonBase className="name" onClick={() => session.centreActivity(resourceId)}>
              {activityName(activity)}
              <small>{statusLabel(activity)}</small>
            </ButtonBase>
            {kind && (
              <BusyButton
                busy={key === busyKey}
                disabled={isRunning || busyKey !== ""}
                className="step"
                onClick={() => session.run.step(key)}
              >
                {stepLabels[kind]}
              </BusyButton>
            )}
          </li>
        );
      })}
    </List>
  );
}

function statusLabel({ libAppStatus, isOrphan, inputs }: DebugActivity): string {
  if (isOrphan) return "no longer in the model";
  const arrived = inputs && ` (${inputs.filter(({ status }) => status).length} of ${inputs.length} done)`;
  return (libAppStatus ?? "") + (arrived ?? "");
}

function ActivityIcon({ activity: { libAppStatus } }: { activity: DebugActivity }) {
  const icon = libAppStatus && statusIcons[libAppStatus];
  if (!icon) return <ClockIcon size={20} />;
  return (
    <svg width={20} height={20} viewBox="0 0 24 24" aria-hidden="true">
      <path {...icon} fillRule="evenodd" />
    </svg>
  );
}
