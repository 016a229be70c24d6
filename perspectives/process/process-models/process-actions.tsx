import { BugIcon } from "@phosphor-icons/react";
import { readRecord } from "#base/json";
import { createTurns } from "#base/load";
import { defineWorkflowModeler } from "#modelers/workflow";
import { addModelAction, type ModelVersion, openModelAction, readModel } from "#perspectives/process/models";
import { appContext } from "#shell/context";
import type { RowAction, ToolbarAction } from "#shell/widgets";
import { onDemandDialog, openDialog } from "#shell/widgets";
import { openedModel, openModel } from "./open-model.ts";
import { processKind } from "./process-kind.ts";
import type { OpenModel } from "./stored-model.ts";

const DebugInstanceDialog = onDemandDialog(() => import("./debug-instance-dialog.tsx"));

export const debugInstanceAction: ToolbarAction = {
  id: "debugInstance",
  label: "Debug running instance",
  icon: BugIcon,
  place: "toolbar",
  show: () => appContext().config.process.allow_process_model_save !== false,
  run: () => openDialog((onClose) => <DebugInstanceDialog onClose={onClose} />),
};

export const addProcessAction = addModelAction(
  processKind,
  ({ process }) => process.allow_process_model_save !== false,
  newProcess,
  (json) => openModel(json, { id: null, deploymentSpace: "TENANT", sourceType: null, version: null }),
);

export const openAction = openModelAction((model) => open(model, "model"));

export const debugAction: RowAction<ModelVersion> = {
  id: "debugView",
  label: "Debug",
  icon: BugIcon,
  place: "row",
  run: (model) => open(model, "debug"),
};

const startOpening = createTurns();

async function open(model: ModelVersion, openIn: OpenModel["openIn"]): Promise<void> {
  const before = openedModel();
  const isLast = startOpening();
  const read = await readModel(processKind, model.id);
  // A new one that was opened meanwhile may have changes.
  if (read.ok && isLast() && openedModel() === before) openModel(read.data, model, { openIn });
}

/** The modeler supplies the default model. */
async function newProcess(key: string, name: string) {
  await defineWorkflowModeler();
  const { getDefaultWFJson } = globalThis as unknown as {
    getDefaultWFJson(key: string, name: string, namespace: string): string;
  };
  return readRecord(JSON.parse(getDefaultWFJson(key, name, "")));
}
