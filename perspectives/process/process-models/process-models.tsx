import { createModelList, deleteAction, jsonAction, ModelPage } from "#perspectives/process/models";
import { processKind } from "./process-kind.ts";

const list = createModelList(processKind);

/** The process models of the tenant. */
export default function ProcessModels() {
  return (
    <ModelPage
      kind={processKind}
      list={list}
      versionActions={(onDeleted) => [
        jsonAction(processKind),
        deleteAction(processKind, "version", onDeleted),
      ]}
      toolbarActions={[]}
    />
  );
}
