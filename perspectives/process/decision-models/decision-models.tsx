import { ArrowSquareOutIcon, PlayIcon, PlusIcon, TreeStructureIcon } from "@phosphor-icons/react";
import { lazy, Suspense } from "react";
import { getDefaultDecisionModel } from "#modelers/decision";
import { DefaultDrdModel } from "#modelers/drd";
import {
  deleteAction,
  jsonAction,
  ModelPage,
  type ModelVersion,
  readModel,
} from "#perspectives/process/models";
import { appContext } from "#shell/context";
import { openDialog, type RowAction, type ToolbarAction } from "#shell/widgets";
import { decisionKind, decisionList, isDiagram } from "./decision-kind.ts";
import { openDecision, openStoredDecision, useOpenDecision } from "./open-decision.ts";
import { loadInputRows } from "./test-inputs.ts";

const ModelerPage = lazy(() => import("./modeler-page.tsx"));
const TestDialog = lazy(() => import("./test-dialog.tsx"));

const canSave = () => appContext().config.process.allow_decision_model_save !== false;

const addActions: ToolbarAction[] = [
  {
    id: "addNewDrd",
    label: "Add new diagram",
    icon: TreeStructureIcon,
    place: "toolbar",
    show: canSave,
    run: () => openDecision({ ...DefaultDrdModel.getdefaultModel() }, null),
  },
  {
    id: "addNew",
    label: "Add new decision table",
    icon: PlusIcon,
    place: "toolbar",
    tone: "main",
    show: canSave,
    run: () => openDecision({ ...getDefaultDecisionModel() }, null),
  },
];

const openAction: RowAction<ModelVersion> = {
  id: "modelerView",
  label: "Open",
  icon: ArrowSquareOutIcon,
  place: "row",
  opens: true,
  run: ({ id, version }) => openStoredDecision(id, version),
};

const testAction: RowAction<ModelVersion> = {
  id: "initiateModel",
  label: "Test",
  icon: PlayIcon,
  place: "row",
  async run({ id, key, name }) {
    const model = await readModel(decisionKind, id);
    if (!model) return;
    const inputs = await loadInputRows(model);
    const test = { name, inputs, decisionKey: decisionKind.keyOf(model) || key, isDRD: isDiagram(model) };
    openDialog((onClose) => <TestDialog {...test} onClose={onClose} />);
  },
};

/** The decision tables and diagrams of the tenant, or the one that is open. */
export default function DecisionModelerListDialog() {
  const decision = useOpenDecision();
  if (decision) {
    return (
      <Suspense>
        <ModelerPage decision={decision} />
      </Suspense>
    );
  }
  return (
    <ModelPage
      kind={decisionKind}
      list={decisionList}
      toolbarActions={addActions}
      versionActions={({ isLatest, onDeleted }) => [
        openAction,
        jsonAction(decisionKind),
        // The service executes a key, and so only its latest version.
        ...(isLatest ? [testAction] : []),
        deleteAction(decisionKind, "version", onDeleted),
      ]}
    />
  );
}
