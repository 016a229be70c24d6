import {
  ArrowSquareOutIcon,
  BracketsCurlyIcon,
  ChatTextIcon,
  LightningIcon,
  PauseIcon,
  PlayIcon,
  PlusIcon,
  StopIcon,
} from "@phosphor-icons/react";
import {
  addVariables,
  type InstanceAction,
  type ProcessInstance,
  type ServiceFamily,
  sendInstanceAction,
} from "#perspectives/process/services";
import { AddVariablesDialog } from "#perspectives/process/variables";
import { notify } from "#shell/context";
import type { RowAction } from "#shell/widgets";
import { openDialog } from "#shell/widgets";
import { TerminateDialog } from "./terminate-dialog.tsx";
import { TriggerDialog } from "./trigger-dialog.tsx";

/** The callbacks of the actions. */
interface InstanceActionTargets {
  onView(instance: ProcessInstance): void;
  onVariables(): void;
  onComments(): void;
  /** The instance may have moved on, or ended. */
  onChanged(): unknown;
}

export const instanceActions = (
  family: ServiceFamily,
  { onView, onVariables, onComments, onChanged }: InstanceActionTargets,
): RowAction<ProcessInstance>[] => [
  { id: "instanceView", label: "View", icon: ArrowSquareOutIcon, place: "row", opens: true, run: onView },
  { id: "variablesView", label: "Variables", icon: BracketsCurlyIcon, place: "row", run: onVariables },
  {
    id: "variablesAdd",
    label: "Add variables",
    icon: PlusIcon,
    place: "row",
    run: (instance) =>
      openDialog((onClose) => (
        <AddVariablesDialog
          instanceObj={instance}
          send={(variables, dialog) => dialog.closeIf(addVariables(family, instance.id, variables))}
          onExecuteSuccess={(added) => {
            onClose();
            if (added) onChanged();
          }}
        />
      )),
  },
  {
    id: "activatePause",
    label: "Suspend",
    icon: PauseIcon,
    place: "row",
    show: ({ suspended }) => !suspended,
    run: (instance) => act(family, instance, "suspend", onChanged),
  },
  {
    id: "activatePause",
    label: "Activate",
    icon: PlayIcon,
    place: "row",
    show: ({ suspended }) => suspended,
    run: (instance) => act(family, instance, "activate", onChanged),
  },
  {
    id: "terminateInstance",
    label: "Terminate",
    icon: StopIcon,
    place: "row",
    tone: "danger",
    key: "Delete",
    run: (instance) =>
      openDialog((onClose) => (
        <TerminateDialog
          family={family}
          instance={instance}
          onTerminate={() => act(family, instance, "terminate", onChanged)}
          onClose={onClose}
        />
      )),
  },
  { id: "commentsView", label: "Comments", icon: ChatTextIcon, place: "menu", run: onComments },
  {
    id: family.wfService === "case" ? "triggerPlanItem" : "triggerExecution",
    label: "Trigger",
    icon: LightningIcon,
    place: "menu",
    run: (instance) =>
      openDialog((onClose) => (
        <TriggerDialog family={family} instance={instance} onTriggered={onChanged} onClose={onClose} />
      )),
  },
];

async function act(
  family: ServiceFamily,
  { id }: ProcessInstance,
  action: InstanceAction,
  onChanged: () => unknown,
): Promise<boolean> {
  const isDone = await sendInstanceAction(family, id, action, `UI action on instance: ${action}`);
  if (isDone) notify("success", `Sent action ${action} to: ${id}`);
  // A refused action often means that the list is out of date.
  await onChanged();
  return isDone;
}
