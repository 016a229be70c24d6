export { confirmNewer } from "./confirm-deletion.ts";
export {
  confirmReplacement,
  deployEdited,
  isLatestVersion,
  type MayReplace,
  type Replaced,
  refuseReplacement,
  reportRefusal,
} from "./deploy-edited.tsx";
export { createEditedModel } from "./edited-model.ts";
export { type Editor, EditorPage, type Modeler, type MountOptions } from "./editor-page.tsx";
export {
  addModelAction,
  deleteModelAction,
  deletionAction,
  jsonAction,
  openModelAction,
  showJsonAction,
} from "./model-actions.tsx";
export { ModelBar } from "./model-bar.tsx";
export { modelColumns } from "./model-columns.ts";
export { type ModelKind, type ModelSource, type ModelVersion, nameVersion } from "./model-kind.ts";
export { createModelList, deployModel, importTarget } from "./model-list.ts";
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
} from "./model-requests.ts";
export { checkModel, convertDocument } from "./model-services.ts";
export { findKey, listModels } from "./referenced-models.ts";
export { refuseEdits } from "./refuse-edits.ts";
