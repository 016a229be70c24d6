export {
  type CallFilter,
  filterMigrationCalls,
  latestCalls,
  type MigrationCall,
  ServiceList,
} from "./call-log.ts";
export { type ItemList, type MigrationItem, parentKey } from "./items.ts";
export { Migration } from "./migration.ts";
export { type Environment, tokenRequest } from "./requests.ts";
export {
  defaultOptions,
  exportMigrationState,
  importMigrationState,
  isFinished,
  isSimulated,
  type MigrationOptions,
  type MigrationState,
  newState,
  type StatusLine,
  type WriteConnection,
} from "./state.ts";
