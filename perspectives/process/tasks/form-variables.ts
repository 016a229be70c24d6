import { isoTime } from "#base/date";
import { exactNumber, isSameJson, type JsonRecord, readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import {
  addVariables,
  changeVariable,
  readInstanceVariables,
  type ServiceFamily,
} from "#perspectives/process/services";
import { mergeEdits } from "#shell/widgets";
import { taskConfigName } from "./task-config.ts";

/** What a form hands over. */
export interface FormResult {
  formData?: JsonRecord;
  problems?: readonly unknown[];
  /** Variable types by field, where the user has chosen them. */
  types?: Readonly<Record<string, string>>;
}

export interface FormVariableRow {
  name: string;
  value: unknown;
  /** done: written or unchanged; error: refused, or no value of the variable's type. */
  status: "done" | "error";
}

/** The variables of a task's instance, as a form reads and writes them. */
export class FormVariables {
  readonly #family: ServiceFamily;
  readonly #instanceId: string;
  /** As the service has them, so that a second submission writes only what is still missing. */
  readonly #stored: Map<string, WorkflowVariable>;
  /** The payload as the form last read or wrote it. */
  #payload: JsonRecord | undefined;

  constructor(family: ServiceFamily, instanceId: string, variables: readonly WorkflowVariable[]) {
    this.#family = family;
    this.#instanceId = instanceId;
    this.#stored = new Map(variables.map((variable) => [variable.name, variable]));
  }

  /** Writes a form's data into the variable `payload`, or without one into a variable for each field. */
  async submit({ formData, problems = [], types = {} }: FormResult, payload: string): Promise<Result<true>> {
    if (!formData) return failure("Form service did not return payload.");
    if (problems.length > 0) return failure("There are problems in the form validation, please fix them");
    if (payload !== "") return this.#submitPayload(payload, formData);
    const rows: FormVariableRow[] = [];
    // One after the other: a workflow engine refuses concurrent changes of one instance.
    for (const [name, value] of Object.entries(formData))
      rows.push(await this.#writeRow(name, value, types[name]));
    const refused = rows.filter(({ status }) => status === "error").map(({ name }) => name);
    return refused.length === 0 ? success(true) : failure(`Could not save ${refused.join(", ")}.`);
  }

  /** Creates a variable or changes it. */
  async write(name: string, type: string, value: unknown): Promise<boolean> {
    const existing = this.#stored.get(name);
    const variable = { encryption: false, ...existing, name, type, scope: "local", value };
    const isDone = existing
      ? await changeVariable(this.#instanceId, variable, this.#family)
      : await addVariables(this.#instanceId, [variable], this.#family);
    if (isDone) this.#stored.set(name, variable);
    return isDone;
  }

  /** Other tasks of the instance may have written into the same variable since the form was opened. */
  async #submitPayload(name: string, formData: JsonRecord): Promise<Result<true>> {
    const began = this.#payload ?? readRecord(this.#stored.get(name)?.value);
    const variables = await readInstanceVariables(this.#instanceId, { family: this.#family, quiet: true });
    if (!variables.ok) return variables;
    const latest = variables.data.find((variable) => variable.name === name);
    if (latest) this.#stored.set(name, latest);
    const edited = { ...began, ...formData };
    const { values } = mergeEdits(began, edited, readRecord(latest?.value));
    const isSame = isSameJson(values, latest?.value);
    const isDone = isSame || (await this.write(name, latest?.type ?? "json", values));
    if (!isDone) return failure(`Could not save form payload to variable ${name}`);
    this.#payload = edited;
    return success(true);
  }

  async #writeRow(name: string, value: unknown, chosenType?: string): Promise<FormVariableRow> {
    const existing = this.#stored.get(name);
    if (existing && existing.value === value) return { name, value, status: "done" };
    const type = existing?.type ?? chosenType ?? typeOfValue(value);
    const converted = convert(value, type);
    const isDone = converted !== undefined && (await this.write(name, type, converted));
    // A write without an answer may have arrived, so the stored value is no longer known.
    if (existing && !isDone) this.#stored.set(name, { ...existing, value: undefined });
    return { name, value, status: isDone ? "done" : "error" };
  }
}

/** The data that a form starts with, and the types that the variables give it. */
export function initialFormData(variables: readonly WorkflowVariable[], payload: string) {
  if (payload !== "")
    return { data: readRecord(variables.find(({ name }) => name === payload)?.value), types: {} };
  const shown = variables.filter(({ name }) => !isInternal(name));
  return {
    data: Object.fromEntries(shown.map(({ name, value }) => [name, value])),
    types: Object.fromEntries(shown.map(({ name, type }) => [name, type])),
  };
}

const isInternal = (name: string): boolean =>
  name === taskConfigName || name === "call_array" || name.startsWith("_tmp_");

/** The type of a new variable. */
export function typeOfValue(value: unknown): string {
  if (value instanceof Date) return "date";
  if (typeof value === "number") return "double";
  return typeof value === "object" && value !== null ? "json" : "string";
}

/** A value as a variable of a type takes it; undefined for a text that should be a number and isn't. */
function convert(value: unknown, type: string): unknown {
  if (value === null || value === undefined) return null;
  if (type === "date") return isoTime(value as string | number | Date) || null;
  if (!["integer", "long", "double"].includes(type)) return value;
  if (value === "") return null;
  if (!Number.isFinite(Number(value))) return undefined;
  return type === "long" ? exactNumber(value) : Number(value);
}
