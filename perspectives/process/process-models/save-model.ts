import { readRecord } from "#base/json";
import { checkModel, confirmReplacement, findModel, refuseEdits } from "#perspectives/process/models";
import { toRuntimeModelJson, validationErrorsOf } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { awaitForms, isAssigningForms, leaveModel, modelerSignal, shownModeler } from "./modeler.ts";
import { nameOf, openedModel } from "./open-model.ts";
import { deployProcess, processKind, validationPath } from "./process-kind.ts";
import type { OpenModel } from "./stored-model.ts";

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
    if (!(await isLatestVersion(model))) return deployProcess(model, json, confirmReplacement, signal);
    notify("warning", `${nameOf(model)} has no changes to deploy.`);
  });
  if (!stored) return;
  if (!stored.ok) {
    const issues = validationErrorsOf(stored);
    if (issues.length) {
      modeler.showErrors({ validationErrors: issues });
      notify(
        "warning",
        "Only a valid model can be deployed.|To keep this one meanwhile, export it to a file.",
      );
    } else notify("error", `${nameOf(model)} could not be deployed.|${stored.reason}`);
    return;
  }
  notify("success", `${nameOf(model)} is deployed.`);
  // It was closed meanwhile, and another model may be open in its place.
  if (shownModeler() !== modeler) return;
  modeler.resetUndoRedo();
  leaveModel(model);
}

/** An unchanged older version can be deployed, which makes it the latest one again. */
async function isLatestVersion({ id, isChanged, json }: OpenModel): Promise<boolean> {
  if (isChanged || id === null) return false;
  const latest = await findModel(processKind, processKind.keyOf(json), true);
  return latest.ok && latest.data?.id === id;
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
