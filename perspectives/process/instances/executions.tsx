import { ButtonBase, styled, Typography } from "@mui/material";
import { LightningIcon, PlayIcon } from "@phosphor-icons/react";
import { useRef } from "react";
import { tokens } from "#shell/theme";
import { BusyButton, focusIfLost, useBusyKeys } from "#shell/widgets";
import { ActivityProperties } from "./activity-properties.tsx";
import { triggerVerbOf } from "./execution-tree.ts";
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
  "& .state": { marginLeft: 8, color: theme.vars.palette.soft },
  "& .line > .MuiButton-root": { marginRight: 8 },
  "& .facts": { padding: "4px 8px 8px" },
}));

const indentWidth = 16;

/**
 * The executions of a process or the plan items of a case. A click shows the history record. A plan item can be
 * triggered, and in debug mode an execution can be continued.
 */
export function Executions({ inspection }: { inspection: Inspection }) {
  const { executions, breakpoints, chosen, model } = inspection.useState((state) => state);
  const busy = useBusyKeys();
  const isCase = inspection.family.wfService === "case";
  const title = isCase ? "Plan items" : "Executions";
  const heading = useRef<HTMLHeadingElement>(null);
  async function advance(id: string, action: () => Promise<void>): Promise<void> {
    await busy.during(id, action);
    // The button goes with the state that it has ended.
    requestAnimationFrame(() => focusIfLost(heading.current));
  }
  return (
    <>
      <h2 ref={heading} tabIndex={-1}>
        {title}
      </h2>
      {executions.length === 0 && (
        <Typography sx={{ color: "faint" }}>No active {title.toLowerCase()}</Typography>
      )}
      <List aria-label={title}>
        {executions.map((execution) => {
          const { id, indent, activityId, activityName, state, triggerable } = execution;
          const isChosen = chosen?.executionId === id;
          return (
            <li key={id} style={{ marginLeft: indent * indentWidth }}>
              <div className="line">
                <ButtonBase
                  className="step"
                  aria-expanded={isChosen}
                  onClick={() => inspection.choose(isChosen ? null : execution)}
                >
                  <bdi>{activityName || activityId || id}</bdi>
                  {state && <span className="state">{state}</span>}
                </ButtonBase>
                {isCase && triggerable && (
                  <BusyButton
                    startIcon={<LightningIcon size={16} />}
                    busy={busy.has(id)}
                    onClick={() => advance(id, () => inspection.trigger(execution))}
                  >
                    {triggerVerbOf(execution)}
                  </BusyButton>
                )}
                {breakpoints.includes(id) && (
                  <BusyButton
                    startIcon={<PlayIcon size={16} />}
                    busy={busy.has(id)}
                    onClick={() => advance(id, () => inspection.resume(execution))}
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
