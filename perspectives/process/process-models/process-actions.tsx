import { ArrowSquareOutIcon, BugIcon, CodeIcon, PlayIcon, PlusIcon } from "@phosphor-icons/react";
import { lazy } from "react";
import { type ModelVersion, readModel } from "#perspectives/process/models";
import { appContext } from "#shell/context";
import type { RowAction, ToolbarAction } from "#shell/widgets";
import { openDialog } from "#shell/widgets";
import { knownVariables } from "./known-variables.ts";
import { openModel } from "./open-model.ts";
import { processKind } from "./process-kind.ts";
import type { OpenModel } from "./stored-model.ts";

const DebugInstanceDialog = lazy(() => import("./debug-instance-dialog.tsx"));
const NewModelDialog = lazy(() => import("./new-model-dialog.tsx"));
const ScriptDialog = lazy(() => import("./script-dialog.tsx"));
const StartDialog = lazy(() => import("./start-dialog.tsx"));

export const scriptAction: ToolbarAction = {
  id: "debugScript",
  label: "Debug script",
  icon: CodeIcon,
  place: "toolbar",
  show: () => appContext().config.process.allow_debug_script !== false,
  run: () => openDialog((onClose) => <ScriptDialog onClose={onClose} />),
};

export const debugInstanceAction: ToolbarAction = {
  id: "debugInstance",
  label: "Debug running instance",
  icon: BugIcon,
  place: "toolbar",
  show: () => appContext().config.process.allow_process_model_save !== false,
  run: () => openDialog((onClose) => <DebugInstanceDialog onClose={onClose} />),
};

export const addAction: ToolbarAction = {
  id: "addNew",
  label: "Add new",
  icon: PlusIcon,
  place: "toolbar",
  tone: "main",
  show: () => appContext().config.process.allow_process_model_save !== false,
  run: () => openDialog((onClose) => <NewModelDialog onClose={onClose} />),
};

export const openAction: RowAction<ModelVersion> = {
  id: "modelerView",
  label: "Open",
  icon: ArrowSquareOutIcon,
  place: "row",
  opens: true,
  run: (model) => open(model, "model"),
};

export const debugAction: RowAction<ModelVersion> = {
  id: "debugView",
  label: "Debug",
  icon: BugIcon,
  place: "row",
  run: (model) => open(model, "debug"),
};

async function open(model: ModelVersion, openIn: OpenModel["openIn"]): Promise<void> {
  const json = await readModel(processKind, model.id);
  if (json) openModel(json, model, { openIn });
}

/** @param isLatest a key starts the latest version; an older one has to be named by its definition */
export const startAction = (isLatest: boolean): RowAction<ModelVersion> => ({
  id: "initiateModel",
  label: "Start",
  icon: PlayIcon,
  place: "row",
  show: ({ processDefinitionId }) => isLatest || processDefinitionId !== "",
  async run({ id, key, name, processDefinitionId }) {
    const json = await readModel(processKind, id);
    if (!json) return;
    const definition = isLatest ? { processDefinitionKey: key } : { processDefinitionId };
    openDialog((onClose) => (
      <StartDialog name={name} definition={definition} variables={knownVariables(json)} onClose={onClose} />
    ));
  },
});
