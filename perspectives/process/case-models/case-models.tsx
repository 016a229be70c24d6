import {
  addModelAction,
  deleteModelAction,
  EditorPage,
  jsonAction,
  ModelPage,
  ModelPicker,
  type ModelVersion,
  openModelAction,
} from "#perspectives/process/models";
import { scriptAction, startAction } from "#perspectives/process/process-models";
import { caseFamily } from "#perspectives/process/services";
import { caseEditor, newCase } from "./case-editor.ts";
import { caseKind, caseList, editedCase } from "./case-kind.ts";

const addAction = addModelAction(caseKind, caseEditor.canSave, newCase, editedCase.openNew);

interface CaseModelerProps {
  /** Turns on select mode, in which the page is a picker inside another screen. */
  onSelect?(model: ModelVersion, isSelected: true): void;
}

/** The case models of the tenant, or the one that is open. */
export default function CaseModeler({ onSelect }: CaseModelerProps) {
  const model = editedCase.useModel();
  if (onSelect) return <ModelPicker kind={caseKind} onSelect={onSelect} />;
  if (model) return <EditorPage editor={caseEditor} model={model} />;
  return (
    <ModelPage
      kind={caseKind}
      list={caseList}
      toolbarActions={[scriptAction(caseFamily), addAction]}
      versionActions={({ isLatest, onDeleted }) => [
        openModelAction(editedCase.openStored),
        jsonAction(caseKind),
        startAction(caseFamily, caseKind, isLatest),
        deleteModelAction(caseKind, "version", onDeleted),
      ]}
    />
  );
}
