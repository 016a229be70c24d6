/*
 * Lets the user choose one of the waiting executions of an instance and triggers it after a
 * confirmation. The executions are loaded when the dialog opens and reduced to those that can be
 * triggered. The dialog closes only after a success; a withdrawn confirmation or a refusal leaves
 * it open.
 */
import { Typography } from "@mui/material";
import { useState } from "react";
import {
  type ProcessInstance,
  readNamedExecutions,
  type ServiceFamily,
  triggerExecution,
} from "#perspectives/process/services";
import { notify } from "#shell/context";
import { Choice, DialogFrame, LoadStatus, type RunningDialog, useLoad } from "#shell/widgets";
import { confirmTrigger } from "./confirm-trigger.ts";
import { findTriggerable, triggerVerbOf } from "./execution-tree.ts";

interface TriggerDialogProps {
  family: ServiceFamily;
  instance: ProcessInstance;
  onTriggered(): void;
  onClose(): void;
}

/** Triggers an execution that waits for an external event, or a plan item. */
export function TriggerDialog({ family, instance: { id, name }, onTriggered, onClose }: TriggerDialogProps) {
  const load = useLoad(id, (signal) => readNamedExecutions(family, id, signal));
  const executions = load.data;
  // Empty until the user chooses, which matches no execution.
  const [chosen, setChosen] = useState("");
  const waiting = findTriggerable(executions ?? []);
  const choices = waiting.map(({ id: val, activityName, activityId }) => ({
    val,
    label: activityName || activityId,
  }));
  // Falls back to the first one, both before a choice and when a reload no longer contains the
  // chosen one. With A and B waiting and B chosen, a reload that brings only A selects A.
  const execution = waiting.find((one) => one.id === chosen) ?? waiting[0];
  const step = family.wfService === "case" ? "Plan item" : "Step";
  const trigger = async (dialog: RunningDialog) => {
    // The order matters: without an execution nothing is asked, and the signal is checked last
    // because the dialog can be gone by the time the question is answered.
    if (!execution || !(await confirmTrigger(family, id, execution)) || dialog.signal.aborted)
      return dialog.stay();
    // A refusal often means that the steps are out of date.
    if (!(await triggerExecution(family, id, execution))) return dialog.stay(load.reload);
    notify("success", `Triggered ${execution.activityName || execution.activityId}.`);
    onTriggered();
    return dialog.close();
  };
  // That nothing waits is said only once the executions are loaded; before that, the main button
  // is merely disabled.
  return (
    <DialogFrame
      open
      width="small"
      title={`Trigger ${name || id}`}
      onClose={onClose}
      main={{ label: execution ? triggerVerbOf(execution) : "Trigger", run: trigger, disabled: !execution }}
    >
      <LoadStatus load={load} name={`${step.toLowerCase()}s`} />
      {executions && choices.length === 0 ? (
        <Typography>No {step.toLowerCase()} is waiting for a trigger.</Typography>
      ) : (
        <>
          <Typography sx={{ mb: 2 }}>{step} to continue:</Typography>
          <Choice aria-label={step} value={execution?.id ?? ""} choices={choices} onChange={setChosen} />
        </>
      )}
    </DialogFrame>
  );
}
