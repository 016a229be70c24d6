import type { Call, Caller, Store } from "#sandbox/kernel";
import type { Execution, UserTask } from "#sandbox/models/engine";
import { type Family, familyOf, type RunningInstance } from "#sandbox/services/workflow-records";
import { missing } from "./reading.ts";
import type { Runtime } from "./runtime/runtime.ts";

/** What the routes of one family work on. */
export interface RouteContext {
  runtime: Runtime;
  store: Store;
  family: Family;
}

export const instancesPath = ({ root, name }: Family): string => `${root}/${name}-instances`;

/** An execution with its instance. */
export interface LocatedExecution {
  record: RunningInstance;
  execution: Execution;
}

/** The running instances that a caller sees, only those of the own subscription if the query says so. */
export function instancesOf({ runtime, family }: RouteContext, { caller, query }: Call): RunningInstance[] {
  const isNarrow = query.get("filterByCurrentSubscription") === "true";
  return [...runtime.running.values()].filter(
    ({ starter, instance }) =>
      familyOf(instance) === family.name &&
      starter.tenantId === caller.tenantId &&
      (!isNarrow || starter.contractId === caller.contractId),
  );
}

export function findInstance(
  { runtime, family }: RouteContext,
  { tenantId }: Caller,
  id = "",
): RunningInstance {
  const record = runtime.running.get(id);
  if (record?.starter.tenantId === tenantId && familyOf(record.instance) === family.name) return record;
  throw missing(`running ${family.name} instance`, id);
}

/** The executions of the instances that a caller sees, parents first. */
export const executionsOf = (context: RouteContext, call: Call): LocatedExecution[] =>
  instancesOf(context, call).flatMap((record) =>
    record.instance.executions.map((execution) => ({ record, execution })),
  );

export type LocatedTask = LocatedExecution & { task: UserTask };

/** The open user tasks of an instance. */
export const openTasksOf = (record: RunningInstance): LocatedTask[] =>
  record.instance.executions.flatMap((execution) =>
    execution.task && execution.wait?.for === "person" ? [{ record, execution, task: execution.task }] : [],
  );
