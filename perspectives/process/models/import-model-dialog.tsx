import { readRecord } from "#base/json";
import { notify } from "#shell/context";
import { type Ending, ImportJsonDialog, type RunningDialog } from "#shell/widgets";
import { confirmReplacement, deployEdited } from "./deploy-edited.tsx";
import type { ModelKind } from "./model-kind.ts";
import { importTarget, type ModelList } from "./model-list.ts";

interface ImportModelDialogProps {
  kind: ModelKind;
  list: ModelList;
  onClose(): void;
}

/** Imports a pasted model. If it would replace stored ones, it asks first, and keeps the text meanwhile. */
export function ImportModelDialog({ kind, list, onClose }: ImportModelDialogProps) {
  async function store(json: object, { signal, closeIf }: RunningDialog): Promise<Ending> {
    const model = kind.import(readRecord(json));
    const target = { id: null, ...importTarget };
    const stored = await deployEdited(kind, list, target, model, confirmReplacement, signal);
    if (stored?.ok) notify("success", "The model is imported.");
    else if (stored) notify("error", `The model could not be imported.|${stored.reason}`);
    return closeIf(stored?.ok === true);
  }
  return <ImportJsonDialog open onSave={store} onClose={onClose} />;
}
