import { Problem } from "#sandbox/models/expressions";
import type { StepContext } from "../execution/step-context.ts";
import { isRecord } from "../model/properties.ts";
import { authenticationOf } from "./authentication.ts";
import type { Behavior } from "./behavior.ts";
import { candidates, createTask } from "./user-task.ts";

/** The settings that an operation reads, by the service's property. Others must not be evaluated. */
const settingsByOperation = new Map<string, Record<string, string>>([
  ["CLASSIFY", { Project: "project" }],
  ["CLASSIFY_EXTRACT", { Project: "project", ReturnOcrOutput: "includeocrdata" }],
  ["EXTRACT", { Project: "project", ReturnOcrOutput: "includeocrdata" }],
  ["IMAGE_ENHANCEMENT", { Profile: "imageprofile" }],
  ["EXPORT_BATCH", {}],
]);

/** The settings that send an export to another system. */
const exportDestinations = ["exporttype", "exportprofile", "ftpconnection", "verozuviconnection"];

/** The variable by which the app chooses the view of an instance's tasks. */
const taskConfigName = "wf_task_config";

/** Calls the capture service. It answers at once, so a triggerable step has nothing to wait for. */
export const captureTask: Behavior = {
  enter(visit) {
    const operation = visit.text("operation");
    if (operation === "CREATE_TASK") {
      createValidationTask(visit);
      return;
    }
    if (operation === "EXPORT_BATCH") refuseDestinations(visit);
    const settings = settingsByOperation.get(operation);
    visit.order({
      type: "capture",
      operation,
      properties: Object.entries(settings ?? {}).map(([name, key]) => ({ name, value: visit.filled(key) })),
      requestItems: settings ? visit.value("requestitems") : null,
      authentication: authenticationOf(visit),
    });
  },
  resume(visit, { value }) {
    const { response, variables = {} } = Object(value);
    for (const [name, variable] of Object.entries(variables)) visit.set(name, variable);
    visit.keep(response ?? null);
    visit.done();
  },
  /** Otherwise the later tasks of the process would be shown as capture tasks too. */
  completed(visit) {
    const { type: _, ...others } = taskConfigOf(visit);
    if (Object.keys(others).length) visit.set(taskConfigName, others);
    else visit.run.unset(visit.execution, taskConfigName);
  },
};

function refuseDestinations(visit: StepContext): void {
  const key = exportDestinations.find((key) => visit.filled(key));
  if (key)
    throw new Problem(`The sandbox exports only to its own files, not by the ${key} ${visit.filled(key)}`);
}

/** A user task on the step's document. The app finds that in variables of the process, so there can be only one. */
function createValidationTask(visit: StepContext): void {
  if (visit.isOn("sendnotification"))
    throw new Problem("The sandbox sends no notification of a capture task");
  const [fileId, ...others] = fileIdsOf(visit.value("requestitems"));
  if (!fileId) throw new Problem("The step has no request items");
  if (others.length || Number(visit.run.variable(visit.execution, "nrOfInstances")?.value) > 1)
    throw new Problem("The sandbox creates a capture task only for a batch of one file");
  const routing = visit.text("routingkind");
  const isRouted = routing === "owner" || routing === "users";
  const users = isRouted ? candidates(visit, visit.text("routetousers")) : [];
  if (isRouted && !users.length) throw new Problem("The capture task is routed to no user");
  const assignee = users.length === 1 ? (users[0] ?? null) : null;
  visit.set("fileId", fileId);
  visit.set(taskConfigName, { ...taskConfigOf(visit), type: "capture_file" });
  createTask(visit, { assignee, candidateUsers: assignee ? [] : users, candidateGroups: [] });
}

function taskConfigOf({ run, execution }: StepContext): Record<string, unknown> {
  const config = run.variable(execution, taskConfigName)?.value;
  return isRecord(config) ? config : {};
}

/** Of a list of request items, a single one, or a file id. */
const fileIdsOf = (requestItems: unknown): unknown[] =>
  [requestItems]
    .flat()
    .flatMap((item) => (isRecord(item) ? (item.files ?? []) : item))
    .map((file) => (isRecord(file) ? file.value : file));
