import { isoTime } from "#base/date";
import {
  ExactNumber,
  exactNumber,
  hasSameMembers,
  type JsonRecord,
  readList,
  readRecord,
  readText,
} from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { withDefaults } from "#content/forms";
import { visibleValue, type WorkflowVariable } from "#content/variables";
import { readInstanceVariables, type ServiceFamily, writeVariable } from "#perspectives/process/services";
import { askToConfirm, saveChanges } from "#shell/widgets";
import { taskConfigName } from "./task-config.ts";

/** What a form hands over. */
export interface FormResult {
  formData?: JsonRecord;
  /** What `formData` was before anybody entered something. */
  initialData?: JsonRecord;
  problems?: readonly unknown[];
  /** Variable types by field, where the user has chosen them. */
  types?: Readonly<Record<string, string>>;
}

type Variables = ReadonlyMap<string, WorkflowVariable>;

const byName = (variables: readonly WorkflowVariable[]): Variables =>
  new Map(variables.map((variable) => [variable.name, variable]));

const mapValues = (record: JsonRecord, map: (name: string, value: unknown) => unknown): JsonRecord =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, map(name, value)]));

/** The variables of a task's instance, as a form reads and writes them. */
export class FormVariables {
  readonly #family: ServiceFamily;
  readonly #instanceId: string;
  /** As they were when the task was opened. */
  readonly #opened: Variables;
  /** Entries of earlier submissions that were stored, so that the next one writes only what is still missing. */
  readonly #saved: JsonRecord = {};

  constructor(family: ServiceFamily, instanceId: string, variables: readonly WorkflowVariable[]) {
    this.#family = family;
    this.#instanceId = instanceId;
    this.#opened = byName(variables);
  }

  /**
   * Writes what was entered into the variable `payload`, or without one into a variable for each field. What others have
   * stored meanwhile stays. The reason for a failure is "" if the user knows it already.
   */
  async submit(result: FormResult, payload: string): Promise<Result<true>> {
    const { formData, initialData = {}, problems = [], types = {} } = result;
    if (!formData) return failure("Form service did not return payload.");
    if (problems.length > 0) return failure("There are problems in the form validation, please fix them");
    if (this.#opened.get(payload)?.encryption) {
      if (hasSameMembers(formData, initialData)) return success(true);
      if (!(await confirmLoss(payload))) return failure("");
    }
    const toVariables = (data: JsonRecord): JsonRecord => (payload === "" ? data : { [payload]: data });
    const [initial, entered] = [toVariables(initialData), toVariables(formData)];
    const valuesOf = (variables: Variables) =>
      mapValues(entered, (name) => {
        const variable = variables.get(name);
        const value = variable && visibleValue(variable);
        return variable && name === payload ? readRecord(value) : value;
      });
    let stored = this.#opened;
    const typeOf = (name: string): string => {
      const value = entered[name];
      const own = types[name] ?? typeOfValue(value);
      const type = (stored.get(name) ?? this.#opened.get(name))?.type ?? own;
      return fits(value, type) ? type : own;
    };

    const edited = mapValues(entered, (name, value) =>
      hasSameMembers(value, initial[name]) ? value : (convert(value, typeOf(name)) ?? value),
    );
    const refused: string[] = [];
    const isSaved = await saveChanges<JsonRecord>({
      name: "the task's data",
      original: { ...initial, ...this.#saved },
      edited,
      fields: {},
      isData: true,
      read: async () =>
        mapResult(await readInstanceVariables(this.#family, this.#instanceId), (variables) => {
          stored = byName(variables);
          // The form's default values are new to the instance, also where nobody has touched them.
          return readRecord(withDefaults(valuesOf(stored), initial, valuesOf(this.#opened)));
        }),
      write: async (values) => {
        const now = valuesOf(stored);
        // One after the other: a workflow engine refuses concurrent changes of one instance.
        for (const [name, value] of Object.entries(values)) {
          const isStored =
            hasSameMembers(value, now[name]) ||
            (await this.#write(name, typeOf(name), value, stored.get(name)));
          if (isStored) this.#saved[name] = edited[name];
          else refused.push(name);
        }
        return refused.length === 0;
      },
    });
    if (isSaved) return success(true);
    if (refused.length === 0) return failure("");
    return failure(
      payload === ""
        ? `Could not save ${refused.join(", ")}.`
        : `Could not save form payload to variable ${payload}`,
    );
  }

  async #write(name: string, type: string, value: unknown, existing?: WorkflowVariable): Promise<boolean> {
    const converted = convert(value, type);
    if (converted === undefined) return false;
    return writeVariable(this.#family, this.#instanceId, { name, type, value: converted }, existing);
  }
}

/** The form hasn't shown what an encrypted payload holds, so nothing of that can be kept. */
const confirmLoss = (payload: string): Promise<boolean> =>
  askToConfirm({
    title: `Replace ${payload}`,
    verb: "Replace",
    content: `The form can't show what ${payload} holds, because that is encrypted. What you have entered replaces all of it.`,
  });

/** The data that a form starts with, and the types that the variables give it. */
export function initialFormData(variables: readonly WorkflowVariable[], payload: string) {
  if (payload !== "") {
    const [stored] = variables.filter(({ name }) => name === payload).map(visibleValue);
    // Until somebody fills the form in, its variable lists its fields. A start form stores each under its own name.
    const fields = new Set(readList(stored).map((field) => readText(readRecord(field).name)));
    const given = variables.filter(({ name }) => fields.has(name));
    return {
      data: {
        ...Object.fromEntries(given.map((variable) => [variable.name, visibleValue(variable)])),
        ...readRecord(stored),
      },
      types: {},
    };
  }
  const shown = variables.filter(({ name }) => !isInternal(name));
  return {
    data: Object.fromEntries(shown.map((variable) => [variable.name, visibleValue(variable)])),
    types: Object.fromEntries(shown.map(({ name, type }) => [name, type])),
  };
}

const isInternal = (name: string): boolean =>
  name === taskConfigName || name === "call_array" || name.startsWith("_tmp_");

/** The type of a new variable. */
export function typeOfValue(value: unknown): string {
  if (value instanceof Date) return "date";
  if (value instanceof ExactNumber) return "long";
  if (typeof value === "number") return "double";
  return typeof value === "object" && value !== null ? "json" : "string";
}

/**
 * Whether a variable can keep its type. It can't if an amount was round so far, or if its field has become one of another
 * kind, such as a choice in place of a number or a day.
 */
function fits(value: unknown, type: string): boolean {
  if (value === null || value === undefined || value === "") return true;
  if (type === "date") return isoTime(value) !== "";
  if (type === "boolean") return typeof value === "boolean";
  const converted = convert(value, type);
  return ["integer", "long"].includes(type) ? Number.isInteger(Number(converted)) : converted !== undefined;
}

/** A value as a variable of a type takes it; undefined for a text that should be a number and isn't. */
function convert(value: unknown, type: string): unknown {
  if (value === null || value === undefined) return null;
  if (type === "date") return isoTime(value) || null;
  if (!["integer", "long", "double"].includes(type)) return value;
  if (value === "") return null;
  if (!Number.isFinite(Number(value))) return undefined;
  return type === "long" ? exactNumber(value) : Number(value);
}
