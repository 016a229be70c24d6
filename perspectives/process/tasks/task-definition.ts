import { type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";
import { type Failure, mapResult, type Result, success } from "#base/result";
import { prepareForm } from "#content/forms";
import {
  getInstance,
  readInstanceModel,
  type ServiceFamily,
  type Task,
} from "#perspectives/process/services";
import { isOwnTask } from "./completion.ts";
import {
  chooseForm,
  type FormBinding,
  parseFormReference,
  readTaskConfig,
  storedTaskConfig,
  toFormChoice,
} from "./task-config.ts";

/** What the model says about a user task. */
export interface TaskDefinition extends FormBinding {
  outcomes: readonly string[];
  /** The developer has started the instance, and may therefore complete the task whoever has it. */
  isForInitiator: boolean;
  /** The key of the model, which is also the name of the form with which a process starts. */
  modelKey: string;
  /** Why the model couldn't be consulted. */
  problem?: string;
}

export const defaultDefinition: TaskDefinition = {
  outcomes: ["COMPLETE"],
  form: null,
  payload: "",
  isForInitiator: false,
  modelKey: "",
};

/** Reads a task's definition from the model that its instance runs. The caller reports a failure. */
export async function loadTaskDefinition(
  family: ServiceFamily,
  task: Task,
  signal?: AbortSignal,
): Promise<Result<TaskDefinition>> {
  const { instanceId, definitionId, activityId } = task;
  const reading = getInstance(family, instanceId, signal);
  // Where the list tells the version, its model and the task's form load while the instance is read.
  const listed = await readInstanceModel(family, { definitionId, definitionName: "" }, signal);
  if (listed.ok && listed.data) beginForm(task, findProperties(listed.data, activityId));
  const instance = await reading;
  if (!instance.ok) return withoutModel(instance);
  const found = listed.ok && !listed.data ? await readInstanceModel(family, instance.data, signal) : listed;
  if (!found.ok) return withoutModel(found);
  return mapResult(found, (model) => {
    if (!model) return { ...defaultDefinition, problem: "Model ID could not be found." };
    const properties = findProperties(model, activityId) ?? {};
    const isForInitiator =
      isOwnTask({ assignee: instance.data.startUserId }) && isOpenToInitiator(properties);
    const [modelKey = ""] = instance.data.definitionId.split(":");
    return { ...readTaskDefinition(properties), isForInitiator, modelKey };
  });
}

/** Unless the user asks for another form, the task will show this one. */
function beginForm({ variables }: Task, properties: JsonRecord = {}): void {
  const config = readTaskConfig(storedTaskConfig(variables));
  const { form } = chooseForm("", config, readTaskDefinition(properties));
  if (form) prepareForm(toFormChoice(form));
}

/** Who works on tasks need not be allowed to read models. */
const withoutModel = (failure: Failure & { status?: number }): Result<TaskDefinition> =>
  failure.status === 403 || failure.status === 404
    ? success({
        ...defaultDefinition,
        problem: `The task's own outcomes and form couldn't be read. ${failure.reason}`,
      })
    : failure;

function isOpenToInitiator(properties: JsonRecord): boolean {
  const { assignment } = readRecord(storedValue(properties.assignment));
  return String(readRecord(storedValue(assignment)).initiatorCanCompleteTask) === "true";
}

/** The properties of an activity at any depth of a model. Services name it by its author's id, if it has one. */
function findProperties(shape: JsonRecord, activityId: string): JsonRecord | undefined {
  const properties = readRecord(shape.properties);
  if (shape.resourceId === activityId || (activityId && properties.overrideid === activityId))
    return properties;
  return readList(shape.childShapes)
    .map((child) => findProperties(readRecord(child), activityId))
    .find(Boolean);
}

/** The service spells the form's properties in two ways. */
function readTaskDefinition(properties: JsonRecord): Omit<TaskDefinition, "isForInitiator" | "modelKey"> {
  const text = (name: string) => readText(properties[name.toLowerCase()]) || readText(properties[name]);
  const outcomes = text("possibleoutcomes")
    .split(",")
    .filter((outcome) => outcome.trim() !== "");
  const id = text("formkeydefinition");
  // Who types a form's key can see its namespace and name, but not its id. As in processes, a variable of the form's
  // own holds its data, since the designer gives fields of every form the same names.
  const reference = parseFormReference(id);
  const ownVariable = reference.name && `${reference.namespace}$${reference.name}`;
  const form = reference.name ? reference : { id, versionId: text("formVersionId") };
  return {
    outcomes: outcomes.length > 0 ? outcomes : defaultDefinition.outcomes,
    form: id === "" ? null : form,
    payload: id === "" ? "" : text("formDataVariableName") || ownVariable,
  };
}
