import { hasSameMembers, type JsonRecord, readList, readRecord } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { describeProblems, type FieldLook, withDefaults } from "#content/forms";
import { typeOfValue, visibleValue, type WorkflowVariable } from "#content/variables";
import { readInstanceVariables, type ServiceFamily, writeVariable } from "#perspectives/process/services";
import { toVariableValue } from "#perspectives/process/variables";
import { askToConfirm, confirmOverwrite, saveChanges } from "#shell/widgets";
import { byName, isInternal } from "./shared-fields.ts";

/** What a form hands over. */
export interface FormResult {
  formData?: JsonRecord;
  /** What `formData` was before anybody entered something. */
  initialData?: JsonRecord;
  problems?: readonly unknown[];
  /** Variable types by field, where the form knows them. */
  types?: Readonly<Record<string, string>>;
  readLooks?(): Promise<ReadonlyMap<string, FieldLook>>;
}

/** What a form hands over, if there is nothing to correct in it. */
export function checkForm(result: FormResult = {}): Result<FormResult> {
  if (!result.formData) return failure("Form service did not return payload.");
  return result.problems?.length ? failure(describeProblems(result.problems)) : success(result);
}

const recordName = "the task's data";

type Variables = ReadonlyMap<string, WorkflowVariable>;

const mapValues = (record: JsonRecord, map: (name: string, value: unknown) => unknown): JsonRecord =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, map(name, value)]));

/**
 * The variables of a task's instance, as a form writes them: what was entered with a type that can hold it. All else
 * stays as it is stored, whether the form shows it or not.
 */
export class FormVariables {
  readonly #family: ServiceFamily;
  readonly #instanceId: string;
  /** As they were when the task was opened. */
  readonly #opened: Variables;
  /** Entries of earlier submissions that were stored, so that the next one writes only what is still missing. */
  readonly #saved: JsonRecord = {};
  /** What failed calls may have stored all the same, with the entries in it. */
  readonly #uncertain = new Map<string, { value: unknown; entry: unknown }>();

  constructor(family: ServiceFamily, instanceId: string, variables: readonly WorkflowVariable[]) {
    this.#family = family;
    this.#instanceId = instanceId;
    this.#opened = byName(variables);
  }

  /**
   * Writes what was entered into the variable `payload`, or without one into a variable for each field. What others have
   * stored meanwhile stays. The reason for a failure is "" if the user knows it already.
   *
   * @param isShared whether others may save at the same moment, in another task of the instance
   */
  async submit(
    { formData = {}, initialData = {}, types = {}, readLooks }: FormResult,
    payload: string,
    isShared = false,
  ): Promise<Result<true>> {
    if (this.#opened.get(payload)?.encryption) {
      if (hasSameMembers(formData, initialData)) return success(true);
      if (!(await confirmLoss(payload))) return failure("");
    }
    const toVariables = (data: JsonRecord): JsonRecord => (payload === "" ? data : { [payload]: data });
    // A field that shows what another form has corrected differs from what is stored.
    const held = readRecord(this.#opened.get(payload)?.value);
    const initial = toVariables(
      mapValues(initialData, (name, value) => (Object.hasOwn(held, name) ? held[name] : value)),
    );
    // Forms leave out a field that was empty at first, also when it was saved and then emptied again.
    const saved = payload === "" ? this.#saved : readRecord(this.#saved[payload]);
    const data = { ...formData };
    for (const name of Object.keys(saved)) data[name] ??= null;
    const entered = toVariables(data);
    const valuesOf = (variables: Variables) =>
      mapValues(entered, (name) => {
        const variable = variables.get(name);
        const value = variable && visibleValue(variable);
        return variable && name === payload ? readRecord(value) : value;
      });
    const toTyped = (name: string, value: unknown, variables: Variables) => {
      const fieldType = payload === "" ? types[name] : "json";
      return toVariableValue(value, fieldType ?? typeOfValue(value), knownType(variables.get(name)));
    };
    const edited = mapValues(entered, (name, value) =>
      hasSameMembers(value, initial[name]) ? value : toTyped(name, value, this.#opened).value,
    );
    const original: JsonRecord = { ...initial, ...this.#saved };
    let stored = this.#opened;
    const refused: string[] = [];
    const changes: Parameters<typeof saveChanges<JsonRecord>>[0] = {
      name: recordName,
      original,
      edited,
      fields: {},
      isData: true,
      read: async () =>
        mapResult(await readInstanceVariables(this.#family, this.#instanceId), (variables) => {
          stored = byName(variables);
          const now = valuesOf(stored);
          // Else they would count as somebody else's, and rows that were edited since would be there twice.
          for (const [name, { value, entry }] of this.#uncertain)
            if (hasSameMembers(value, now[name])) original[name] = this.#saved[name] = entry;
          this.#uncertain.clear();
          // The form's default values are new to the instance, also where nobody has touched them.
          return readRecord(withDefaults(now, initial, valuesOf(this.#opened)));
        }),
      write: async (values, latest) => {
        const dataOf = (record: JsonRecord) => (payload === "" ? record : readRecord(record[payload]));
        const data = dataOf(values);
        const own = dataOf(edited);
        const overfull = await findOverfull(data, [own, dataOf(latest)], readLooks);
        const rows = overfull.map((label) => ({
          label,
          theirs: fileNames(dataOf(latest)[label]),
          own: fileNames(own[label]),
        }));
        if (rows.length > 0 && !(await confirmOverwrite(recordName, rows))) return false;
        for (const field of overfull) data[field] = own[field];
        const now = valuesOf(stored);
        // One after the other: a workflow engine refuses concurrent changes of one instance.
        for (const [name, value] of Object.entries(values)) {
          const isStored =
            hasSameMembers(value, now[name]) ||
            (await writeVariable(
              this.#family,
              this.#instanceId,
              { name, ...toTyped(name, value, stored) },
              stored.get(name),
            ));
          if (isStored) this.#saved[name] = edited[name];
          else {
            refused.push(name);
            this.#uncertain.set(name, { value, entry: edited[name] });
          }
        }
        return refused.length === 0;
      },
    };
    let isSaved = await saveChanges(changes);
    // Who had read the data just before has overwritten these changes. Where they are still there, nothing is written.
    if (isSaved && isShared && !hasSameMembers(edited, original)) isSaved = await saveChanges(changes);
    if (isSaved) return success(true);
    if (refused.length === 0) return failure("");
    return failure(
      payload === ""
        ? `Could not save ${refused.join(", ")}.`
        : `Could not save form payload to variable ${payload}`,
    );
  }
}

const fileNames = (files: unknown): unknown[] => readList(files).map((file) => readRecord(file).name);

/** The fields that take fewer files than two people have added together. */
async function findOverfull(
  joined: JsonRecord,
  parts: readonly JsonRecord[],
  readLooks: FormResult["readLooks"],
): Promise<string[]> {
  const count = (data: JsonRecord, field: string) => readList(data[field]).length;
  const grown = Object.keys(joined).filter((field) =>
    parts.every((part) => count(joined, field) > count(part, field)),
  );
  const looks = grown.length > 0 ? await readLooks?.() : undefined;
  return grown.filter((field) => count(joined, field) > (looks?.get(field)?.maxFiles ?? Infinity));
}

/** A field that was left empty has become a variable without a value, which the service takes for a text. */
const knownType = (variable: WorkflowVariable | undefined): string | undefined =>
  variable?.type === "string" && variable.value === null && !variable.encryption ? undefined : variable?.type;

/** The form hasn't shown what an encrypted payload holds, so nothing of that can be kept. */
const confirmLoss = (payload: string): Promise<boolean> =>
  askToConfirm({
    title: `Replace ${payload}`,
    verb: "Replace",
    content: `The form can't show what ${payload} holds, because that is encrypted. What you have entered replaces all of it.`,
  });

/**
 * The data that a form starts with, and the types that the variables give it.
 *
 * @param shared see `findSharedData`
 */
export function initialFormData(
  variables: readonly WorkflowVariable[],
  payload: string,
  shared: JsonRecord = {},
) {
  const named = byName(variables);
  const readValue = (name: string): unknown => {
    const variable = named.get(name);
    return variable && visibleValue(variable);
  };
  if (payload !== "") return { data: { ...readRecord(readValue(payload)), ...shared }, types: {} };
  const shown = [...named.values()].filter(({ name }) => !isInternal(name));
  return {
    data: Object.fromEntries(shown.map(({ name }) => [name, readValue(name)])),
    types: Object.fromEntries(shown.map(({ name, type }) => [name, type])),
  };
}
