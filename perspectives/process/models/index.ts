export { deleteAction, jsonAction } from "./model-actions.tsx";
export { ModelBar } from "./model-bar.tsx";
export type { Conversion, ModelKind, ModelVersion } from "./model-kind.ts";
export { createModelList, revealModel } from "./model-list.ts";
export { ModelPage, ModelPicker } from "./model-page.tsx";
export {
  deleteVersions,
  findModel,
  findStoredModel,
  readAllVersions,
  readModel,
  readStoredJson,
  storeModel,
} from "./model-requests.ts";
