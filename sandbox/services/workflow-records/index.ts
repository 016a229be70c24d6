import type { Caller, Collection, Store } from "#sandbox/kernel";
import type { DiagramJson } from "#sandbox/models/bpmn";
import type { Instance } from "#sandbox/models/engine";

export * from "./family.ts";

/** To whom a record belongs. */
export type Owner = Pick<Caller, "tenantId" | "contractId">;

/** One version of a model. Storing it deploys it. */
export interface Model extends Owner {
  id: string;
  /** Absent for a process. Each family has its own keys. */
  family?: "case";
  key: string;
  name: string;
  version: number;
  category: string;
  /** Who sees it: the whole tenant, or the subscription alone. */
  deploymentSpace: "TENANT" | "SUBSCRIPTION";
  sourceType: string | null;
  /** "<key>:<version>:<number>" */
  processDefinitionId: string;
  deployTime: string;
  content: DiagramJson;
}

export interface RunningInstance {
  modelId: string;
  /** Whose rights its calls have. */
  starter: Caller;
  instance: Instance;
}

export const modelsIn = (store: Store): Collection<Model> => store.collection("workflow/models");

export const runningIn = (store: Store): Collection<RunningInstance> =>
  store.collection("workflow/instances");

/** A business model: a workflow that is stored first, and runs once it is published. */
export interface WorkflowDefinition extends Owner {
  id: string;
  key: string;
  name: string;
  category: string;
  deploymentSpace: Model["deploymentSpace"];
  triggerType: string;
  version: number;
  createTime: string;
  /** The deployed model; none before it is published. */
  modelId: string | null;
  definition: DiagramJson;
}

export const definitionsIn = (store: Store): Collection<WorkflowDefinition> =>
  store.collection("workflow/definitions");
