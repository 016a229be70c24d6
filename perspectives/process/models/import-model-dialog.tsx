import { useState } from "react";
import { readRecord } from "#base/json";
import { notify } from "#shell/context";
import { ImportJsonDialog } from "#shell/widgets";
import { deployEdited, ReplacementDialog } from "./deploy-edited.tsx";
import { type ModelKind, type ModelVersion, nameVersion } from "./model-kind.ts";
import { importTarget, type ModelList } from "./model-list.ts";

interface ImportModelDialogProps {
  kind: ModelKind;
  list: ModelList;
  onClose(): void;
}

/** Imports a pasted model. If its key belongs to a stored one, it asks first, and keeps the text meanwhile. */
export function ImportModelDialog({ kind, list, onClose }: ImportModelDialogProps) {
  const [question, setQuestion] = useState<{ latest: ModelVersion; answer(mayReplace: boolean): void }>();
  const mayReplace = (latest: ModelVersion) =>
    new Promise<boolean>((answer) => setQuestion({ latest, answer }));
  async function store(json: object): Promise<boolean> {
    const model = kind.import(readRecord(json));
    const stored = await deployEdited(kind, list, { id: null, ...importTarget }, model, mayReplace);
    if (stored?.ok) {
      notify("success", "The model is imported.");
      onClose();
    } else if (stored) notify("error", `The model could not be imported.|${stored.reason}`);
    return stored?.ok === true;
  }
  return (
    <>
      <ImportJsonDialog open onSave={store} onClose={onClose} />
      {question && (
        <ReplacementDialog
          latest={question.latest}
          onClose={(isConfirmed) => {
            setQuestion(undefined);
            question.answer(isConfirmed);
          }}
        >
          The key {question.latest.key} belongs to {nameVersion(question.latest)}.
        </ReplacementDialog>
      )}
    </>
  );
}
