export * from "./comments.ts";
export {
  getHistoricActivities,
  getHistoricInstance,
  getHistoricTasks,
  readExecutionActivities,
} from "./history-requests.ts";
export * from "./instance.ts";
export * from "./instance-requests.ts";
export { pageQuery, readAll, readPage, sortQuery } from "./list-answer.ts";
export { buildQueryFilter, type FilterRules, nameFilter } from "./query-filter.ts";
export {
  fromImportedModelJson,
  fromRuntimeModelJson,
  importedModelJson,
  toRuntimeModelJson,
} from "./runtime-model.ts";
export * from "./temporary-run.ts";
export { validationErrorsOf } from "./validation-errors.ts";
export { toWorkflowVariables, type WorkflowVariable } from "./variable.ts";
