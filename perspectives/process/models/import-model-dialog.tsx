/*
 * Takes pasted JSON through adoption, the kind's own import and deployment, and reports the result
 * as a notice. Each step needs the result of the one before, and a failure at either end leaves
 * the dialog's closing to `closeIf(false)`.
 */
import { readRecord } from "#base/json";
import { notify } from "#shell/context";
import { type Ending, ImportJsonDialog, type RunningDialog } from "#shell/widgets";
import { confirmReplacement, deployEdited } from "./deploy-edited.tsx";
import type { ModelKind } from "./model-kind.ts";
import { importTarget, type ModelList } from "./model-list.ts";
import { adoptModel } from "./model-services.ts";

interface ImportModelDialogProps {
  kind: ModelKind;
  list: ModelList;
  onClose(): void;
}

/** Imports a pasted model. If it would replace stored ones, it asks first, and keeps the text meanwhile. */
export function ImportModelDialog({ kind, list, onClose }: ImportModelDialogProps) {
  async function store(json: object, { signal, closeIf }: RunningDialog): Promise<Ending> {
    const adopted = await adoptModel(kind, readRecord(json));
    if (!adopted.ok) {
      notify("error", `The model could not be imported.|${adopted.reason}`);
      return closeIf(false);
    }
    const model = kind.import(adopted.data.model);
    const { warnings } = adopted.data;
    // With a null id and no key, nothing counts as opened, so `deployEdited` asks about any stored
    // model that has the same key.
    const target = { id: null, ...importTarget };
    const stored = await deployEdited(kind, list, target, model, confirmReplacement, signal);
    if (stored?.ok)
      notify(warnings.length > 0 ? "warning" : "success", ["The model is imported.", ...warnings].join("|"));
    else if (stored) notify("error", `The model could not be imported.|${stored.reason}`);
    // A null result, from a declined question or an aborted dialog, shows no notice and also
    // passes false.
    return closeIf(stored?.ok === true);
  }
  return <ImportJsonDialog open onSave={store} onClose={onClose} />;
}
