import { isTriggerable } from "#sandbox/models/engine";
import { keyOf } from "#sandbox/services/history";
import { type Family, inTermsOf, type Model } from "#sandbox/services/workflow-records";
import type { LocatedExecution, LocatedTask } from "./instance-queries.ts";
import type { Runtime } from "./runtime/runtime.ts";

export const modelView = (family: Family, { content, tenantId, contractId, family: _, ...about }: Model) =>
  inTermsOf(family, about);

export const taskView = ({ record: { instance }, execution, task }: LocatedTask) => ({
  suspended: instance.suspended,
  processInstanceId: instance.id,
  processDefinitionId: instance.processDefinitionId,
  processDefinitionKey: keyOf(instance),
  executionId: execution.id,
  activityId: execution.elementId,
  // Last: fields added after a spread make each row slow to read.
  ...task,
});

/** The root execution has no activity and no parent. */
export function executionView({ models }: Runtime, { record, execution }: LocatedExecution) {
  const { id, parentId, elementId } = execution;
  const model = models.get(record.modelId);
  const process = model && models.process(model);
  const place = process?.elements.get(elementId) ?? process?.flows.get(elementId);
  return {
    id,
    parentId,
    processInstanceId: record.instance.id,
    activityId: elementId || null,
    activityName: place?.name ?? null,
    suspended: record.instance.suspended,
    triggerable: isTriggerable(execution),
  };
}

/** A plan item of a running case, or its plan model, which has the id of the instance. */
export function planItemView(runtime: Runtime, located: LocatedExecution) {
  const { processInstanceId, activityId, activityName, ...common } = executionView(runtime, located);
  return {
    ...common,
    caseInstanceId: processInstanceId,
    elementId: activityId,
    name: activityName ?? "Whole case",
    state: located.execution.planItem?.state ?? "active",
    triggerable: common.triggerable && !common.suspended,
  };
}
