/** The form with which a process starts, and what its data asks for. */

import { isoTime } from "#base/date";
import type { JsonRecord } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { callForms, type FormChoice, wholeList } from "#content/forms";
import { toWorkflowVariables } from "#content/variables";
import type { InstanceStartRequest } from "#perspectives/process/services";
import { newTypedValue, type TypedValue } from "#shell/widgets";

/** A model can't name a start form, so it is the published form that has the model's key for its name. */
export async function findStartForm(key: string): Promise<Result<{ form?: FormChoice }>> {
  // The service's filter may match more than the exact name.
  const query = { name: key, status: "PUBLISHED", size: wholeList };
  const listed = await callForms("listRemoteForms", query, { quiet: true });
  return mapResult(listed, ({ forms }) => {
    const form = forms.find(({ name }) => name === key);
    return { form: form && { definitionId: form.id, versionId: form.version.id } };
  });
}

/** A variable without a default leaves the field to the form's own. */
export const defaultValuesOf = (knownVariables: readonly TypedValue[]): JsonRecord =>
  Object.fromEntries(
    knownVariables.filter(({ value }) => (value ?? "") !== "").map(({ name, value }) => [name, value]),
  );

/** The fields "name", "async" and "debugMode" set up the instance; all others are its variables. */
export function readStartForm(
  { name, async, debugMode, ...fields }: JsonRecord,
  knownVariables: readonly TypedValue[],
): Partial<InstanceStartRequest> {
  const rows = Object.entries(fields).map(([field, value]) => {
    const known = knownVariables.find((variable) => variable.name === field);
    const type = known?.type ?? (typeof value === "object" && value !== null ? "json" : "");
    // A form gives the day of a date field as "2025-07-31".
    const isDate = ["date", "datetime"].includes(type) && typeof value === "string";
    return { ...newTypedValue("string"), name: field, type, value: isDate ? isoTime(value) || value : value };
  });
  return {
    ...(Boolean(name) && { name: String(name) }),
    ...(Boolean(debugMode) && { debugMode: true }),
    ...(Boolean(async) && { async: true }),
    // The service finds the type of a variable that has none.
    variables: toWorkflowVariables(rows).map(({ type, ...variable }) => ({
      ...variable,
      ...(type && { type }),
    })),
  };
}
