import { readRecord } from "#base/json";
import { checkModel, confirmReplacement } from "#perspectives/process/models";
import { toRuntimeModelJson, validationErrorsOf } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { leaveModel, shownModeler } from "./modeler.ts";
import { nameOf, openedModel } from "./open-model.ts";
import { deployProcess, validationPath } from "./process-kind.ts";

/** Stores and deploys the open model, and goes back to the list. */
export async function saveModel(): Promise<void> {
  const modeler = shownModeler();
  if (!modeler) return;
  const json = readRecord(modeler.processModelJSON);
  const model = openedModel();
  if (!model) return;
  // Edits made during the request would be lost.
  modeler.inert = true;
  const stored = await deployProcess(model, json, confirmReplacement);
  modeler.inert = false;
  if (!stored) return;
  if (!stored.ok) {
    const issues = validationErrorsOf(stored);
    if (issues.length) modeler.showErrors({ validationErrors: issues });
    else notify("error", `${nameOf(model)} could not be saved.|${stored.reason}`);
    return;
  }
  notify("success", `${nameOf(model)} is saved and deployed.`);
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
