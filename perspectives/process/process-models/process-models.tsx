import { Suspense, useEffect } from "react";
import { sweepLeftovers } from "#perspectives/process/debugger";
import {
  deleteModelAction,
  jsonAction,
  ModelPage,
  ModelPicker,
  type ModelVersion,
} from "#perspectives/process/models";
import { processFamily } from "#perspectives/process/services";
import { onDemand } from "#shell/widgets";
import { useOpenModel } from "./open-model.ts";
import { addProcessAction, debugAction, debugInstanceAction, openAction } from "./process-actions.tsx";
import { processKind, processList } from "./process-kind.ts";
import { scriptAction, startAction } from "./run-actions.tsx";
import { placeKey } from "./stored-model.ts";

const ModelerPage = onDemand(() => import("./modeler-page.tsx"));

interface WorkflowModelerProps {
  /** Turns on select mode, in which the page is a picker inside another screen. */
  onSelect?(model: ModelVersion, isSelected: true): void;
}

/** The process models of the tenant, or the one that is open. */
export default function WorkflowModeler({ onSelect }: WorkflowModelerProps) {
  const model = useOpenModel();
  useEffect(() => {
    sweepLeftovers().then((count) => (count > 0 ? processList.reload() : undefined));
  }, []);
  if (onSelect) return <ModelPicker kind={processKind} onSelect={onSelect} />;
  if (model) {
    return (
      <Suspense>
        <ModelerPage key={placeKey(model)} model={model} />
      </Suspense>
    );
  }
  return (
    <ModelPage
      kind={processKind}
      list={processList}
      toolbarActions={[scriptAction(processFamily), debugInstanceAction, addProcessAction]}
      versionActions={({ isLatest, onDeleted }) => [
        openAction,
        debugAction,
        jsonAction(processKind),
        startAction(processFamily, processKind, isLatest),
        deleteModelAction(processKind, "version", onDeleted),
      ]}
    />
  );
}
