/*
 * Finds the model an instance was started from, gives each visited element one mark, and has the
 * diagram drawn with these marks. The order of the steps decides which mark wins: failed over
 * current, and current over passed.
 */
import { type Answer, HttpError, type Store } from "#sandbox/kernel";
import { drawDiagram, type Mark } from "#sandbox/models/picture";
import { modelsIn } from "#sandbox/services/workflow-records";
import { historyIn } from "./records.ts";

/** The diagram of an instance as PNG, with its path and current steps highlighted. */
export async function drawInstance(store: Store, id: string): Promise<Answer> {
  const { instances, activities, planItems } = historyIn(store);
  const instance = instances.get(id);
  const model = modelsIn(store).get(instance?.modelId ?? "");
  if (!instance || !model) {
    throw new HttpError(404, `There is no diagram of the instance ${id}`, { errorCode: "NOT_FOUND" });
  }
  const marks = new Map<string, Mark>();
  for (const { processInstanceId, activityId, endTime } of activities.values()) {
    if (processInstanceId !== id) continue;
    // An element can be visited more than once, as in a loop. An open visit sets its mark
    // unconditionally and a closed one only fills a gap, so the order of the records doesn't
    // matter.
    if (!endTime) marks.set(activityId, "current");
    else if (!marks.has(activityId)) marks.set(activityId, "passed");
  }
  for (const { processInstanceId, elementId, state } of planItems.values()) {
    if (processInstanceId !== id) continue;
    if (state === "active") marks.set(elementId, "current");
    else if (state === "completed" && !marks.has(elementId)) marks.set(elementId, "passed");
  }
  // This comes last because a step waiting for a retry may already be marked as current.
  for (const activityId of instance.failedActivityIds) marks.set(activityId, "failed");
  const body = await drawDiagram(model.content, marks);
  return { status: 200, headers: { "content-type": "image/png" }, body };
}
