import { CodeIcon, PlayIcon } from "@phosphor-icons/react";
import { mapResult } from "#base/result";
import { type ModelKind, type ModelVersion, readModel } from "#perspectives/process/models";
import type { ServiceFamily } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { onDemandDialog, openDialog, type RowAction, type ToolbarAction } from "#shell/widgets";
import { knownVariables } from "./known-variables.ts";

/*
 * The actions that run something, in the lists of process models and of case models.
 */

const TestRunDialog = onDemandDialog(() => import("./script-dialog.tsx"));
const StartDialog = onDemandDialog(() => import("./start-dialog.tsx"));

export const scriptAction = ({ wfService }: ServiceFamily): ToolbarAction => ({
  id: "debugScript",
  label: "Debug script",
  icon: CodeIcon,
  place: "toolbar",
  show: () => appContext().config[wfService].allow_debug_script !== false,
  run: () => openDialog((onClose) => <TestRunDialog onClose={onClose} />),
});

/** @param isLatest a key starts the latest version; an older one has to be named by its definition */
export const startAction = (
  family: ServiceFamily,
  kind: ModelKind,
  isLatest: boolean,
): RowAction<ModelVersion> => ({
  id: "initiateModel",
  label: "Start",
  icon: PlayIcon,
  place: "row",
  show: ({ definitionId }) => isLatest || definitionId !== "",
  run: ({ id, key, name, definitionId }) =>
    openDialog((onClose) => (
      <StartDialog
        family={family}
        name={name}
        definition={{ key, ...(!isLatest && { id: definitionId }) }}
        readVariables={async () => mapResult(await readModel(kind, id, { quiet: true }), knownVariables)}
        onClose={onClose}
      />
    )),
});
