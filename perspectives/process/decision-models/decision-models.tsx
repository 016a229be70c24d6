/*
 * Switches between the list of decision models and the editor, depending on whether the shared
 * store holds a model. The actions that add or open one only fill that store; the component reads
 * it through a hook and so shows the editor in place of the list. Testing leaves the store alone
 * and opens a dialog.
 */
import { PlayIcon, PlusIcon, TreeStructureIcon } from "@phosphor-icons/react";
import { getDefaultDecisionModel } from "#modelers/decision";
import { DefaultDrdModel } from "#modelers/drd";
import {
  deleteModelAction,
  EditorPage,
  jsonAction,
  ModelPage,
  type ModelVersion,
  openModelAction,
} from "#perspectives/process/models";
import { appContext } from "#shell/context";
import { onDemandDialog, openDialog, type RowAction, type ToolbarAction } from "#shell/widgets";
import { decisionKind, decisionList, editedDecision } from "./decision-kind.ts";
import { decisionEditor } from "./modelers.ts";

/**
 * The dynamic import keeps the dialog's code out of this module's own load.
 */
const TestDialog = onDemandDialog(() => import("./test-dialog.tsx"));

/**
 * A function, so that the configuration is read at each call and not once when the module loads.
 */
const canSave = () => decisionEditor.canSave(appContext().config);

const addActions: ToolbarAction[] = [
  {
    id: "addNewDrd",
    label: "Add new diagram",
    icon: TreeStructureIcon,
    place: "toolbar",
    show: canSave,
    // The spread makes a shallow copy: replacing a top-level field leaves the default model as it
    // was, but nested objects are still shared with it.
    run: () => editedDecision.openNew({ ...DefaultDrdModel.getdefaultModel() }),
  },
  {
    id: "addNew",
    label: "Add new decision table",
    icon: PlusIcon,
    place: "toolbar",
    tone: "main",
    show: canSave,
    run: () => editedDecision.openNew({ ...getDefaultDecisionModel() }),
  },
];

const testAction: RowAction<ModelVersion> = {
  id: "initiateModel",
  label: "Test",
  icon: PlayIcon,
  place: "row",
  run: (decision) => openDialog((onClose) => <TestDialog decision={decision} onClose={onClose} />),
};

/** The decision tables and diagrams of the tenant, or the one that is open. */
export default function DecisionModelerListDialog() {
  const decision = editedDecision.useModel();
  if (decision) return <EditorPage editor={decisionEditor} model={decision} />;
  return (
    <ModelPage
      kind={decisionKind}
      list={decisionList}
      toolbarActions={addActions}
      versionActions={({ isLatest, onDeleted }) => [
        openModelAction(editedDecision.openStored),
        jsonAction(decisionKind),
        // The service executes a key, and so only its latest version.
        ...(isLatest ? [testAction] : []),
        deleteModelAction(decisionKind, "version", onDeleted),
      ]}
    />
  );
}
