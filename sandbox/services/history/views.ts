/*
 * Turns stored variables and process instances into the plain objects that callers receive. The
 * instance view derives the state and the definition key from other fields, and adds some members
 * only when they apply.
 */
import type { Variable } from "#sandbox/models/engine";
import type { HistoricInstance } from "./records.ts";

/** Variables as callers read them. Encrypted values stay in the process. */
export const variableView = ({ name, type, value, encryption }: Variable) => ({
  name,
  type,
  value: encryption ? null : value,
  encryption: encryption === true,
  scope: "local",
});

/** The fields that running and historic instances share. */
export const instanceView = (instance: HistoricInstance) => ({
  id: instance.id,
  name: instance.name,
  businessKey: instance.businessKey,
  suspended: instance.suspended,
  ...(instance.family && { state: stateOf(instance) }),
  processDefinitionId: instance.processDefinitionId,
  processDefinitionKey: keyOf(instance),
  processDefinitionName: instance.processDefinitionName,
  startTime: instance.startTime,
  startUserId: instance.startUserId,
  dueDate: instance.dueDate,
  ...(instance.endTime && { endTime: instance.endTime, durationInMillis: instance.durationInMillis }),
});

/** Only cases tell their state. */
function stateOf({ endTime, deleteReason, suspended }: HistoricInstance): string {
  // The end time is checked first, so an ended instance that is still marked suspended reads as
  // completed or terminated.
  if (endTime) return deleteReason ? "terminated" : "completed";
  return suspended ? "suspended" : "active";
}

/**
 * Takes the text before the first colon: "invoice:3:8f" gives "invoice", and an id without a colon
 * comes back whole.
 */
export const keyOf = ({ processDefinitionId }: Pick<HistoricInstance, "processDefinitionId">): string =>
  processDefinitionId.split(":", 1)[0] ?? "";
