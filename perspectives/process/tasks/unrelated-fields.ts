import { hasSameMembers, readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readLabels, readShownFields } from "#content/forms";
import type { WorkflowVariable } from "#content/variables";
import { findStartForm } from "#perspectives/process/services";
import { type FormBinding, taskConfigName, toFormChoice } from "./task-config.ts";

/** Variables such as "hr$leave" hold what a task's form asks for. */
export const isPayload = (name: string): boolean => name.includes("$");

export const isInternal = (name: string): boolean =>
  name === taskConfigName || name === "call_array" || name.startsWith("_tmp_");

/**
 * The names of a form's fields until a task fills it in. A process lists them in the form's variable. A case has no such
 * variable yet, so each of its others may be a field.
 */
export function unfilledFields(variables: readonly WorkflowVariable[], payload: string): string[] {
  const own = variables.find(({ name }) => name === payload);
  if (own) return readList(own.value).map((field) => readText(readRecord(field).name));
  return variables.map(({ name }) => name).filter((name) => !isPayload(name) && !isInternal(name));
}

/** The names of fields by the variable of another form, which is "" for the start form. */
export type UnrelatedFields = ReadonlyMap<string, ReadonlySet<string>>;

/**
 * The designer names the first text field of every form `text_1`. In another form, such a name stands for the same field
 * only if that has the same label. All versions are one form, since a running instance keeps an older one.
 *
 * @param modelKey the name of the start form
 * @param fields those that show what was entered in other forms; by default, all until the form is filled in
 */
export async function findUnrelatedFields(
  variables: readonly WorkflowVariable[],
  { form, payload }: FormBinding,
  modelKey: string,
  fields?: Iterable<string>,
): Promise<UnrelatedFields> {
  const values = new Map(variables.map(({ name, value }) => [name, value]));
  const shown = [...(fields ?? unfilledFields(variables, payload))];
  const numbered = shown.filter((name) => /_\d+$/.test(name) && values.has(name));
  if (!form || numbered.length === 0) return new Map();
  const isFilled = ([name, value]: [string, unknown]) =>
    isPayload(name) && numbered.some((field) => Object.hasOwn(readRecord(value), field));
  const others = [...values].filter(isFilled).map(([name]) => name);
  const labelsOf = async (other: string) => {
    const [namespace, name] = other.split("$");
    const started = other === "" ? dataOr(await findStartForm(modelKey), undefined) : undefined;
    const found = other === "" ? started?.form : { namespace, name };
    const isSameForm = "id" in form && found?.definitionId === form.id;
    return found && !isSameForm ? readLabels(found) : new Map<string, string>();
  };
  const own = readLabels(toFormChoice(form));
  const unrelated = ["", ...others].map(async (other) => {
    const [labels, ownLabels] = await Promise.all([labelsOf(other), own]);
    const differs = (name: string) => labels.has(name) && labels.get(name) !== ownLabels.get(name);
    return [other, new Set(numbered.filter(differs))] as const;
  });
  return new Map(await Promise.all(unrelated));
}

/**
 * The fields that a form only shows, and that another form has a different value for. The form was filled in before, and a
 * task that was sent back may have corrected them since.
 */
export async function findCorrectedFields(
  variables: readonly WorkflowVariable[],
  { form, payload }: FormBinding,
): Promise<ReadonlySet<string>> {
  const filled = variables
    .filter(({ name }) => isPayload(name))
    .map(({ name, value }) => ({ name, data: readRecord(value) }));
  const own = filled.find(({ name }) => name === payload)?.data ?? {};
  const differs = (field: string) =>
    variables.some(({ name }) => name === field) &&
    filled.some(({ data }) => Object.hasOwn(data, field) && !hasSameMembers(data[field], own[field]));
  const different = Object.keys(own).filter(differs);
  if (!form || different.length === 0) return new Set();
  const shown = await readShownFields(toFormChoice(form));
  return new Set(different.filter((field) => shown.has(field)));
}
