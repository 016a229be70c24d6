export type { ModelFileEventData } from "./client-messages.ts";
export type { RuntimeInstance } from "./dom.ts";
export { createFormHost, type FormHost, type FormHostOptions } from "./form-host.ts";
export type { ItemManagerHooks } from "./hooks.ts";
export { ItemManager } from "./item-manager.ts";
export type {
  ClientAPI,
  ClientMessage,
  ItemModel,
  ModelProblem,
  ProblemRequest,
  PropertyError,
  RuleDefinition,
  UndoEntry,
} from "./records.ts";
