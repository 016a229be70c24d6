import { lazy, Suspense } from "react";
import { createModelList, deleteAction, jsonAction, ModelPage } from "#perspectives/process/models";
import { useOpenModel } from "./open-model.ts";
import { addAction, openAction, scriptAction, startAction } from "./process-actions.tsx";
import { processKind } from "./process-kind.ts";

const ModelerPage = lazy(() => import("./modeler-page.tsx"));

const list = createModelList(processKind);

/** The process models of the tenant, or the one that is open. */
export default function ProcessModels() {
  const model = useOpenModel();
  if (model) {
    return (
      <Suspense>
        <ModelerPage key={`${model.tenantId}@${model.baseUrl}`} model={model} />
      </Suspense>
    );
  }
  return (
    <ModelPage
      kind={processKind}
      list={list}
      toolbarActions={[scriptAction, addAction]}
      versionActions={({ isLatest, onDeleted }) => [
        openAction,
        jsonAction(processKind),
        startAction(isLatest),
        deleteAction(processKind, "version", onDeleted),
      ]}
    />
  );
}
