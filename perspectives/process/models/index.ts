export { deleteAction, jsonAction } from "./model-actions.tsx";
export type { ModelKind, ModelVersion, Outcome } from "./model-kind.ts";
export { createModelList, type ModelList } from "./model-list.ts";
export { ModelPage } from "./model-page.tsx";
export { readModel, storeModel } from "./model-requests.ts";
