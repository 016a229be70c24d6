import type { Execution, HistoricActivity } from "#perspectives/process/services";

export interface IndentedExecution extends Execution {
  /** Its depth in the execution tree. */
  indent: number;
}

/** An instance's executions, each directly below the one that holds it, without the root. */
export const indentExecutions = (executions: readonly Execution[]): IndentedExecution[] =>
  indentPlanItems(executions.filter(({ parentId }) => parentId !== ""));

/** The plan items of a case, each directly below its stage. */
export function indentPlanItems(planItems: readonly Execution[]): IndentedExecution[] {
  const withItems = (item: Execution, indent: number): IndentedExecution[] => [
    { ...item, indent },
    ...planItems
      .filter(({ parentId }) => parentId === item.id)
      .flatMap((inner) => withItems(inner, indent + 1)),
  ];
  const ids = new Set(planItems.map(({ id }) => id));
  return planItems.filter(({ parentId }) => !ids.has(parentId)).flatMap((item) => withItems(item, 0));
}

/** The executions that can be triggered: only leaves wait. A case or its stage is triggered to complete it. */
export const findTriggerable = (executions: readonly Execution[]): Execution[] =>
  executions.filter(
    ({ id, parentId, triggerable, state }) =>
      triggerable &&
      (state !== "" || (parentId !== "" && !executions.some((other) => other.parentId === id))),
  );

const triggerVerbs: Record<string, string> = { enabled: "Start", active: "Complete" };

/** What a trigger does to a plan item. */
export const triggerVerbOf = ({ state }: Execution): string => triggerVerbs[state] ?? "Trigger";

/** The latest history record of an execution's current activity. */
export function findActivity(
  activities: readonly HistoricActivity[],
  activityId: string,
): HistoricActivity | null {
  if (activityId === "") return activities[0] ?? null;
  const own = activities.findLast((activity) => activity.activityId === activityId);
  return own ?? (activities.length === 1 ? (activities[0] ?? null) : null);
}
