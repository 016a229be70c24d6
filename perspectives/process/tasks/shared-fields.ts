import { hasSameMembers, isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { numberOf } from "#base/number";
import { dataOr } from "#base/result";
import { type FieldLook, readFieldLooks } from "#content/forms";
import { visibleValue, type WorkflowVariable } from "#content/variables";
import { findStartForm } from "#perspectives/process/services";
import { type FormBinding, taskConfigName, toFormChoice } from "./task-config.ts";

/** Of several variables with one name, the first counts. */
export function byName(variables: readonly WorkflowVariable[]): ReadonlyMap<string, WorkflowVariable> {
  const named = new Map<string, WorkflowVariable>();
  for (const variable of variables) if (!named.has(variable.name)) named.set(variable.name, variable);
  return named;
}

/** Variables such as "hr$leave" hold what a task's form asks for. */
const isPayload = (name: string): boolean => name.includes("$");

export const isInternal = (name: string): boolean =>
  name === taskConfigName || name === "call_array" || name.startsWith("_tmp_");

/**
 * What a task's form shows that was entered elsewhere. The instance keeps in variables of their own what it has started
 * with, and in the variable of another form what was corrected there. Once the form is filled in, only the fields that can't
 * be changed in it follow the others.
 *
 * @param modelKey the name of the start form
 */
export async function findSharedData(
  variables: readonly WorkflowVariable[],
  { form, payload }: FormBinding,
  modelKey: string,
): Promise<JsonRecord> {
  if (payload === "") return {};
  const values = new Map([...byName(variables)].map(([name, variable]) => [name, visibleValue(variable)]));
  const others = [...values].filter(([name]) => isPayload(name) && name !== payload).reverse();
  const correctionsOf = (field: string) =>
    others
      .map(([name, value]) => ({ name, data: readRecord(value) }))
      .filter(({ data }) => Object.hasOwn(data, field) && !hasSameMembers(data[field], values.get(field)));

  const looks = new Map<string, Promise<ReadonlyMap<string, FieldLook>>>();
  const readLooks = async (name: string) => {
    if (name === payload) return form ? readFieldLooks(toFormChoice(form)) : new Map<string, FieldLook>();
    const [namespace, formName] = name.split("$");
    if (name !== "") return readFieldLooks({ namespace, name: formName });
    const started = dataOr(await findStartForm(modelKey), undefined)?.form;
    // A running instance keeps an older version of it.
    const isSameForm = form && "id" in form && started?.definitionId === form.id;
    return started && !isSameForm ? readFieldLooks(started) : new Map<string, FieldLook>();
  };
  const lookOf = async (field: string, name = payload) => {
    const loading = looks.get(name) ?? readLooks(name);
    looks.set(name, loading);
    return (await loading).get(field);
  };
  /** The designer names the first text field of every form `text_1`. It is the same field only if it has the same label. */
  const isSameField = async (field: string, name: string) => {
    const look = /_\d+$/.test(field) && (await lookOf(field, name));
    return !look || look.label === (await lookOf(field))?.label;
  };

  const own = values.get(payload);
  const fields = possibleFields(values, payload).filter((field) => values.has(field));
  const shared = fields.map(async (field) => {
    const corrections = correctionsOf(field);
    if (isRecord(own)) {
      const found = [values.get(field), ...corrections.map(({ data }) => data[field])];
      if (found.every((value) => isSameValue(value, own[field]))) return [];
      if (!(await lookOf(field))?.isReadOnly) return [];
    }
    for (const { name, data } of corrections) {
      const isCorrected = !(await lookOf(field, name))?.isReadOnly;
      if (isCorrected && (await isSameField(field, name))) return [[field, data[field]]];
    }
    return (await isSameField(field, "")) ? [[field, values.get(field)]] : [];
  });
  return Object.fromEntries((await Promise.all(shared)).flat());
}

/** A form's amount is a text, such as "35.50", where a decision or a script gives the number 35.5. */
const isSameValue = (value: unknown, own: unknown): boolean =>
  hasSameMembers(value, own) || (typeof value === "number" && numberOf(readText(own)) === value);

/**
 * A process lists a form's fields in the form's variable until it is filled in. A case has no such variable yet, and a script
 * may have filled in only some fields, so each other variable may be a field.
 */
function possibleFields(values: ReadonlyMap<string, unknown>, payload: string): string[] {
  const own = values.get(payload);
  if (values.has(payload) && !isRecord(own))
    return readList(own).map((field) => readText(readRecord(field).name));
  return [...values.keys()].filter((name) => !isPayload(name) && !isInternal(name));
}
