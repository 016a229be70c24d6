import { readRecord } from "#base/json";
import {
  checkModel,
  confirmReplacement,
  isLatestVersion,
  refuseEdits,
  reportRefusal,
} from "#perspectives/process/models";
import { toRuntimeModelJson } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { awaitForms, isAssigningForms, leaveModel, modelerSignal, shownModeler } from "./modeler.ts";
import { nameOf, openedModel } from "./open-model.ts";
import { deployProcess, processKind, validationPath } from "./process-kind.ts";

/** Stores and deploys the open model, and goes back to the list. */
export async function saveModel(): Promise<void> {
  const modeler = shownModeler();
  if (!modeler) return;
  if (isAssigningForms() && !(await refuseEdits(modeler, awaitForms))) return;
  // It can be closed while a form is read.
  if (shownModeler() !== modeler) return;
  const json = readRecord(modeler.processModelJSON);
  const model = openedModel();
  if (!model) return;
  // Closing the model discards its changes.
  const signal = model.isChanged ? modelerSignal() : undefined;
  const stored = await refuseEdits(modeler, async () => {
    if (model.isChanged || !(await isLatestVersion(processKind, processKind.keyOf(model.json), model.id)))
      return deployProcess(model, json, confirmReplacement, signal);
    notify("warning", `${nameOf(model)} has no changes to deploy.`);
  });
  if (!stored) return;
  if (!stored.ok)
    return reportRefusal(nameOf(model), stored, (validationErrors) =>
      modeler.showErrors({ validationErrors }),
    );
  notify("success", `${nameOf(model)} is deployed.`);
  // It was closed meanwhile, and another model may be open in its place.
  if (shownModeler() !== modeler) return;
  modeler.resetUndoRedo();
  leaveModel(model);
}

/** Validates the open model and shows the result. */
export async function validateModel(): Promise<void> {
  const modeler = shownModeler();
  if (!modeler) return;
  await checkModel(
    validationPath,
    toRuntimeModelJson(readRecord(modeler.processModelJSON)),
    (validationErrors) => modeler.showErrors({ validationErrors }),
  );
}
