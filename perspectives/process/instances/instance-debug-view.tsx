/*
 * Shows one instance out of an `Inspection`, which holds the state that the parts of this view
 * share. The bar on top names the instance and offers a reload and the adding of variables; below
 * it the diagram stands beside a column of failed steps, executions and variables. Changes go to
 * the service first and then come back through `inspection.reload`, so nothing is patched locally.
 * An instance that has ended stays readable, but its variables can't be added to or edited here.
 */
import { Button, IconButton, styled, Tooltip } from "@mui/material";
import { ArrowClockwiseIcon, PlusIcon } from "@phosphor-icons/react";
import { useEffect } from "react";
import { addVariables } from "#perspectives/process/services";
import { AddVariablesDialog } from "#perspectives/process/variables";
import { tokens } from "#shell/theme";
import { LoadStatus, OpenedBar, openDialog } from "#shell/widgets";
import { Executions } from "./executions.tsx";
import { FailedSteps } from "./failed-steps.tsx";
import type { Inspection } from "./inspection.ts";
import { InstanceDiagram } from "./instance-diagram.tsx";
import { InstanceState } from "./instance-state.tsx";
import { InstanceVariables } from "./instance-variables.tsx";

const { width, narrowBelow } = tokens;

const View = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  flex: 1,
  minWidth: 0,
  "& > .parts": {
    display: "flex",
    flex: 1,
    minHeight: 0,
    borderTop: `1px solid ${theme.vars.palette.line}`,
  },
  "& aside": {
    flex: "none",
    width: width.detail,
    padding: "4px 16px 16px",
    overflow: "auto",
    borderLeft: `1px solid ${theme.vars.palette.line}`,
    [`@media (width < ${narrowBelow}px)`]: { width: width.detailNarrow },
  },
  "& aside h2": { ...theme.typography.h3, margin: "12px 0 4px" },
  // On paper they follow each other.
  "@media print": {
    "& > .parts": { display: "block" },
    "& aside": { width: "auto", overflow: "visible", borderLeft: 0 },
  },
}));

interface InstanceDebugViewProps {
  /**
   * Its `reload` is handed on as a bare function, to the button and to the variables, so it has to
   * work without `this`.
   */
  inspection: Inspection;
  onClose(): void;
}

/** The debug view of one instance: diagram, executions or plan items, failed jobs and variables. */
export function InstanceDebugView({ inspection, onClose }: InstanceDebugViewProps) {
  // Selects the whole state, so each change of the inspection renders this view again.
  const { instance, variables, diagram, isLoading, isRead, failedJobs } = inspection.useState(
    (state) => state,
  );
  const { id, name, definitionName } = instance;
  const { family } = inspection;
  // An empty `endTime` stands for an instance that still runs.
  const hasEnded = instance.endTime !== "";
  // Reads anew whenever the view is mounted or gets another inspection. An inspection can outlive
  // the view, so what it holds may be old by then.
  useEffect(() => {
    inspection.reload();
  }, [inspection]);
  // Only the process family passes a title; for cases the property is left out altogether, not set
  // to undefined.
  const inject = () =>
    openDialog((close) => (
      <AddVariablesDialog
        instanceObj={instance}
        {...(family.wfService === "process" && { title: "Add variables for instance debug" })}
        send={(added, dialog) => dialog.closeIf(addVariables(family, id, added))}
        onExecuteSuccess={(added) => {
          // The dialog closes in either case, but only added variables are worth another read.
          close();
          if (added) inspection.reload();
        }}
      />
    ));
  // Executions and variables wait for `isRead`, with a skeleton in their place. The failed steps
  // and the diagram stand outside that condition and get their state at once.
  return (
    <View>
      <OpenedBar
        listName={`${family.title} Instances`}
        name={name || definitionName || id}
        tags={<InstanceState instance={instance} hasFailed={failedJobs.length > 0} />}
        onClose={onClose}
      >
        <Tooltip title="Reload">
          <IconButton aria-label="Reload" disabled={isLoading} onClick={inspection.reload}>
            <ArrowClockwiseIcon size={16} />
          </IconButton>
        </Tooltip>
        <Button startIcon={<PlusIcon size={16} />} disabled={hasEnded} onClick={inject}>
          Add variables
        </Button>
      </OpenedBar>
      <div className="parts">
        <InstanceDiagram diagram={diagram} isLoading={isLoading} />
        <aside data-region="details" aria-label="Debug">
          <FailedSteps inspection={inspection} />
          {isRead ? (
            <>
              <Executions inspection={inspection} />
              <h2>Variables</h2>
              <InstanceVariables
                family={family}
                instanceId={id}
                variables={variables}
                readOnly={hasEnded}
                onChanged={inspection.reload}
              />
            </>
          ) : (
            <LoadStatus load={{ status: "loading", reload: inspection.reload }} name="variables" skeleton />
          )}
        </aside>
      </div>
    </View>
  );
}
