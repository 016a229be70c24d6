import { ButtonBase, styled, Typography } from "@mui/material";
import { PlayIcon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";
import { BusyButton, useBusyKeys } from "#shell/widgets";
import { ActivityProperties } from "./activity-properties.tsx";
import type { Inspection } from "./inspection.ts";

const List = styled("ul")(({ theme }) => ({
  listStyle: "none",
  margin: "0 -8px",
  padding: 0,
  "& .line": { display: "flex", alignItems: "center", gap: 8, minHeight: tokens.height.listRow },
  "& .step": {
    ...theme.typography.body2,
    flex: 1,
    justifyContent: "flex-start",
    minWidth: 0,
    minHeight: tokens.height.listRow,
    padding: "0 8px",
    borderRadius: tokens.radius.control,
    textAlign: "left",
  },
  "& .step:hover": { background: theme.vars.palette.hover },
  "& .step[aria-expanded=true]": { background: theme.vars.palette.hereSoft },
  "& .facts": { padding: "4px 8px 8px" },
}));

const indentWidth = 16;

/** The instance's executions. A click shows the activity; in debug mode, an execution can be continued. */
export function Executions({ inspection }: { inspection: Inspection }) {
  const { executions, breakpoints, chosen, model } = inspection.useState((state) => state);
  const busy = useBusyKeys();
  return (
    <>
      <h2>Executions</h2>
      {executions.length === 0 && <Typography sx={{ color: "faint" }}>No active executions</Typography>}
      <List aria-label="Executions">
        {executions.map((execution) => {
          const { id, indent, activityId, activityName } = execution;
          const isChosen = chosen?.executionId === id;
          return (
            <li key={id} style={{ marginLeft: indent * indentWidth }}>
              <div className="line">
                <ButtonBase
                  className="step"
                  aria-expanded={isChosen}
                  onClick={() => inspection.choose(isChosen ? null : execution)}
                >
                  {activityName || activityId || id}
                </ButtonBase>
                {breakpoints.includes(id) && (
                  <BusyButton
                    startIcon={<PlayIcon size={16} />}
                    busy={busy.has(id)}
                    onClick={() => busy.during(id, () => inspection.resume(execution))}
                  >
                    Continue
                  </BusyButton>
                )}
              </div>
              {isChosen && (
                <div className="facts">
                  <ActivityProperties activity={chosen.activity} activityId={activityId} model={model} />
                </div>
              )}
            </li>
          );
        })}
      </List>
    </>
  );
}
