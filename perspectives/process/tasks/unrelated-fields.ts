import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readLabels } from "#content/forms";
import type { WorkflowVariable } from "#content/variables";
import { findStartForm } from "#perspectives/process/services";
import { type FormBinding, toFormChoice } from "./task-config.ts";

/** Variables such as "hr$leave" hold what a task's form asks for. */
export const isPayload = (name: string): boolean => name.includes("$");

export const listedFields = (payload: unknown): string[] =>
  readList(payload).map((field) => readText(readRecord(field).name));

/** The names of fields by the variable of another form, which is "" for the start form. */
export type UnrelatedFields = ReadonlyMap<string, ReadonlySet<string>>;

/**
 * The designer names the first text field of every form `text_1`. In another form, such a name stands for the same field
 * only if that has the same label. All versions are one form, since a running instance keeps an older one.
 *
 * @param modelKey the name of the start form
 */
export async function findUnrelatedFields(
  variables: readonly WorkflowVariable[],
  { form, payload }: FormBinding,
  modelKey: string,
): Promise<UnrelatedFields> {
  const values = new Map(variables.map(({ name, value }) => [name, value]));
  const numbered = listedFields(values.get(payload)).filter((name) => /_\d+$/.test(name) && values.has(name));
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
