/*
 * Lists historic instances with filters above the table and actions on the rows. The filters live
 * in the list's scope, so a change to one goes through the list itself. Three of the row actions
 * hand the row to the parent with the number of the tab to open, while the fourth asks in a dialog
 * before it ends a running instance.
 */
import { ClockCounterClockwiseIcon, FlowArrowIcon, InfoIcon, StopIcon } from "@phosphor-icons/react";
import { ModelChoice, ScopeBar, ScopeField, TerminateDialog } from "#perspectives/process/instances";
import {
  type HistoricInstance,
  type ServiceFamily,
  sendInstanceAction,
} from "#perspectives/process/services";
import { notify } from "#shell/context";
import { LabelledSwitch, type List, ListTable, openDialog, type RowAction } from "#shell/widgets";
import { instanceTabs } from "./historic-instance-page.tsx";
import { historicInstanceColumns } from "./history-columns.tsx";
import type { HistoryScope } from "./history-queries.ts";

interface HistoricInstancesListProps {
  family: ServiceFamily;
  list: List<HistoricInstance, HistoryScope>;
  /** @param tab one of `instanceTabs` */
  onOpen(instance: HistoricInstance, tab: number): void;
}

/** The instances that the history knows, running ones included. */
export function HistoricInstancesList({ family, list, onOpen }: HistoricInstancesListProps) {
  const scope = list.useState((state) => state.scope);
  // Makes the change handler for one filter, with the value type that this filter has. The scope
  // is replaced as a whole, so the other filters must be copied: set("instanceId")("42") keeps the
  // chosen user and both switches.
  const set =
    <Key extends keyof HistoryScope>(key: Key) =>
    (value: HistoryScope[Key]) =>
      list.change({ scope: { ...scope, [key]: value } });
  // The three actions that open an instance differ in their tab alone.
  const opening = (tab: number) => ({
    place: "row" as const,
    run: (row: HistoricInstance) => onOpen(row, tab),
  });
  // The outcome goes back to the dialog, which gets it after the list has loaded again. The reload
  // also follows a refused request, since the instance may have ended in the meantime.
  async function terminate(id: string): Promise<boolean> {
    const isDone = await sendInstanceAction(family, id, "terminate", "UI action on instance: terminate");
    if (isDone) notify("success", `Sent action terminate to: ${id}`);
    await list.reload();
    return isDone;
  }
  const actions: RowAction<HistoricInstance>[] = [
    { id: "instanceView", label: "Details", icon: InfoIcon, opens: true, ...opening(instanceTabs.details) },
    { id: "diagramView", label: "Diagram", icon: FlowArrowIcon, ...opening(instanceTabs.diagram) },
    { id: "auditView", label: "History", icon: ClockCounterClockwiseIcon, ...opening(instanceTabs.history) },
    {
      id: "terminateInstance",
      label: "Terminate",
      icon: StopIcon,
      place: "row",
      tone: "danger",
      // An instance that has ended can't be terminated, and an empty end time means that it
      // hasn't.
      show: ({ endTime }) => endTime === "",
      // Nothing is sent at this point; the request goes out when the dialog calls onTerminate.
      run: (row) =>
        openDialog((onClose) => (
          <TerminateDialog
            instance={row}
            family={family}
            onTerminate={() => terminate(row.id)}
            onClose={onClose}
          />
        )),
    },
  ];
  // The switch for the current subscription does two things: it is part of the list's scope, and
  // it is passed to the model choice.
  return (
    <ListTable
      list={list}
      headCells={historicInstanceColumns(family)}
      actions={actions}
      names={{ one: "instance", many: "instances" }}
      icon={ClockCounterClockwiseIcon}
      toolbar={
        <ScopeBar>
          <ModelChoice
            family={family}
            currentOnly={scope.currentOnly}
            value={scope.definitionKey}
            onChange={set("definitionKey")}
          />
          <ScopeField label="Involved user" value={scope.involvedUser} onChange={set("involvedUser")} />
          <ScopeField label="Instance ID" value={scope.instanceId} onChange={set("instanceId")} />
          <LabelledSwitch
            value={scope.finishedOnly}
            setValue={set("finishedOnly")}
            labelText="Finished only"
          />
          <LabelledSwitch
            value={scope.currentOnly}
            setValue={set("currentOnly")}
            labelText="Current subscription only"
          />
        </ScopeBar>
      }
    />
  );
}
