import { isTriggerable } from "#sandbox/models/engine";
import type { Model } from "#sandbox/services/workflow-records";
import type { Runtime } from "./runtime/runtime.ts";
import type { Standing, StandingTask } from "./standings.ts";

export const modelView = ({ content, tenantId, contractId, ...about }: Model) => about;

export const taskView = ({ record: { instance }, execution, task }: StandingTask) => ({
  ...task,
  suspended: instance.suspended,
  processInstanceId: instance.id,
  processDefinitionId: instance.processDefinitionId,
  executionId: execution.id,
  activityId: execution.elementId,
});

/** The whole process stands nowhere, and has no parent. */
export function executionView({ models }: Runtime, { record, execution }: Standing) {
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
