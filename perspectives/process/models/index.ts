export { deleteAction, deletionAction, importTarget, jsonAction, showJsonAction } from "./model-actions.tsx";
export { ModelBar } from "./model-bar.tsx";
export { modelColumns } from "./model-columns.ts";
export type { ModelKind, ModelSource, ModelVersion } from "./model-kind.ts";
export { createModelList, revealModel } from "./model-list.ts";
export { ModelPage, ModelPicker } from "./model-page.tsx";
export { ModelProperties } from "./model-properties.tsx";
export {
  deleteVersions,
  findModel,
  findStoredModel,
  readAllVersions,
  readLatestModels,
  readModel,
  readStoredJson,
  storeModel,
} from "./model-requests.ts";
export { convertDocument, findIssues } from "./model-services.ts";
