import type { Call, Caller } from "#sandbox/kernel";
import type { Execution, UserTask } from "#sandbox/models/engine";
import type { RunningInstance } from "#sandbox/services/workflow-records";
import { missing } from "./reading.ts";
import type { Runtime } from "./runtime/runtime.ts";

/** An execution with its instance. */
export interface LocatedExecution {
  record: RunningInstance;
  execution: Execution;
}

/** The running instances that a caller sees, only those of the own subscription if the query says so. */
export function instancesOf({ running }: Runtime, { caller, query }: Call): RunningInstance[] {
  const isNarrow = query.get("filterByCurrentSubscription") === "true";
  return [...running.values()].filter(
    ({ starter }) =>
      starter.tenantId === caller.tenantId && (!isNarrow || starter.contractId === caller.contractId),
  );
}

export function findInstance({ running }: Runtime, { tenantId }: Caller, id = ""): RunningInstance {
  const record = running.get(id);
  if (record?.starter.tenantId === tenantId) return record;
  throw missing("running process instance", id);
}

/** The executions of the instances that a caller sees, parents first. */
export const executionsOf = (runtime: Runtime, call: Call): LocatedExecution[] =>
  instancesOf(runtime, call).flatMap((record) =>
    record.instance.executions.map((execution) => ({ record, execution })),
  );

export type LocatedTask = LocatedExecution & { task: UserTask };

/** The open user tasks of an instance. */
export const openTasksOf = (record: RunningInstance): LocatedTask[] =>
  record.instance.executions.flatMap((execution) =>
    execution.task && execution.wait?.for === "person" ? [{ record, execution, task: execution.task }] : [],
  );
