import type { Execution, HistoricActivity } from "#perspectives/process/services";

export interface IndentedExecution extends Execution {
  /** How deep it stands in the executions above it. */
  indent: number;
}

/** The places where an instance stands, in the order of the service. The instance as a whole is none. */
export function indentExecutions(executions: readonly Execution[]): IndentedExecution[] {
  const indented: IndentedExecution[] = [];
  for (const execution of executions) {
    if (execution.parentId === "") continue;
    const above = indented.at(-1);
    indented.push({ ...execution, indent: above?.id === execution.parentId ? above.indent + 1 : 0 });
  }
  return indented;
}

/** The executions that can be triggered. Those that hold others never wait themselves. */
export const findTriggerable = (executions: readonly Execution[]): Execution[] =>
  executions.filter(
    ({ id, parentId, triggerable }) =>
      triggerable && parentId !== "" && !executions.some((other) => other.parentId === id),
  );

/** What the history tells of the step at which an execution stands: the last time that it came there. */
export function findActivity(
  activities: readonly HistoricActivity[],
  activityId: string,
): HistoricActivity | null {
  if (activityId === "") return activities[0] ?? null;
  const own = activities.findLast((activity) => activity.activityId === activityId);
  return own ?? (activities.length === 1 ? (activities[0] ?? null) : null);
}
