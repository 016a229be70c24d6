export type { ModelFileEventData } from "./client/client-messages.ts";
export type { RuntimeInstance } from "./client/dom.ts";
export { createFormHost, type FormHost, type FormHostOptions } from "./form-host.ts";
export type { ItemManagerHooks, ValueChange } from "./hooks.ts";
export { ItemManager } from "./item-manager.ts";
export type {
  ClientAPI,
  ClientMessage,
  ItemModel,
  ModelProblem,
  ProblemRequest,
  PropertyError,
  RowContext,
  RuleDefinition,
  UndoEntry,
} from "./records.ts";
