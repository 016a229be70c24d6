export * from "./comments.ts";
export * from "./family.ts";
export * from "./groups.ts";
export * from "./history.ts";
export {
  countEndedTasks,
  getHistoricActivities,
  getHistoricInstance,
  getHistoricTasks,
  readExecutionActivities,
  readHistoricDetails,
} from "./history-requests.ts";
export * from "./instance.ts";
export { readInstanceModel } from "./instance-model.ts";
export * from "./instance-requests.ts";
export { loadAndKeepNamespaces, loadModelNamespaces } from "./namespaces.ts";
export {
  changeTasks,
  fromImportedModelJson,
  fromRuntimeModelJson,
  importedModelJson,
  toRuntimeModelJson,
} from "./runtime-model.ts";
export { findStartForm } from "./start-form.ts";
export * from "./task.ts";
export * from "./task-requests.ts";
export * from "./temporary-run.ts";
export { validationErrorsOf } from "./validation-errors.ts";
