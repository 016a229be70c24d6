import { readList, readRecord, readText } from "#base/json";
import { dataOr } from "#base/result";
import { readFieldMarks } from "#content/forms";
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
 * only if that has the same label. Versions of one form may label it differently.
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
  const marksOf = async (other: string) => {
    const [namespace, name] = other.split("$");
    const started = other === "" ? dataOr(await findStartForm(modelKey), undefined) : undefined;
    const found = other === "" ? started?.form : { namespace, name };
    return found ? readFieldMarks(found) : new Map<string, Set<string>>();
  };
  const own = readFieldMarks(toFormChoice(form));
  const unrelated = ["", ...others].map(async (other) => {
    const [marks, ownMarks] = await Promise.all([marksOf(other), own]);
    const differs = (name: string) => {
      const known = marks.get(name);
      return known !== undefined && ![...known].some((mark) => ownMarks.get(name)?.has(mark));
    };
    return [other, new Set(numbered.filter(differs))] as const;
  });
  return new Map(await Promise.all(unrelated));
}
