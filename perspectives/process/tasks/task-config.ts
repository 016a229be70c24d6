import { type JsonRecord, readRecord, readText } from "#base/json";
import type { FormChoice } from "#content/forms";
import type { WorkflowVariable } from "#content/variables";

/** The instance variable that configures the view of the instance's tasks. */
export const taskConfigName = "wf_task_config";

export interface TaskConfig {
  /** "capture_file" marks a capture task. */
  type: string;
  /** Name of the JSON variable that holds the form's data; "" if each field is a variable. */
  payload: string;
  /** A form reference. */
  form: string;
  /** Id of a communication that the task shows in the document editor. */
  communication: string;
}

/** The whole value of the configuration variable, with the keys that other programs keep there. */
export const storedTaskConfig = (variables: readonly WorkflowVariable[]): JsonRecord =>
  readRecord(variables.find(({ name }) => name === taskConfigName)?.value);

export const readTaskConfig = ({ type, payload, form, communication }: JsonRecord): TaskConfig => ({
  type: readText(type),
  payload: readText(payload),
  form: readText(form),
  communication: readText(communication),
});

/** The parts of a form reference, "<namespace>__<name>" or "<namespace>__<name>__<version>". */
export interface FormReference {
  namespace: string;
  name: string;
  /** "" for the latest. */
  version: string;
}

export function parseFormReference(text: string): FormReference {
  const [namespace = "", name = "", version = ""] = text.split("__");
  return { namespace, name, version };
}

export const formatFormReference = ({ namespace, name, version }: FormReference): string =>
  `${namespace}__${name}${version && `__${version}`}`;

/** How a model names the form of a user task. */
export interface FormId {
  id: string;
  /** "" for the latest. */
  versionId: string;
}

export const toFormChoice = (form: FormReference | FormId): FormChoice =>
  "id" in form
    ? { definitionId: form.id, versionId: form.versionId }
    : { namespace: form.namespace, name: form.name, versionLabel: form.version };

/** The form that a task shows, and where its data is kept. */
export interface FormBinding {
  /** Null if the task has none; its data is then edited as variables. */
  form: FormReference | FormId | null;
  /** See `TaskConfig`. */
  payload: string;
}

/** A form that the user asked for comes first, then that of the instance's configuration, then the model's. */
export function chooseForm(
  requested: string,
  config: Pick<TaskConfig, "form" | "payload">,
  model: FormBinding,
): FormBinding {
  const form = [requested, config.form].map(parseFormReference).find(({ name }) => name !== "");
  return form ? { form, payload: config.payload } : { ...model, payload: config.payload || model.payload };
}
