/** The form with which a process starts, and what its data asks for. */

import type { JsonRecord } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { callForms, type FormChoice, wholeList } from "#content/forms";
import { typeOfValue } from "#content/variables";
import type { InstanceStartRequest } from "#perspectives/process/services";
import { toVariableValue } from "#perspectives/process/variables";
import type { TypedValue } from "#shell/widgets";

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
  const variables = Object.entries(fields).map(([field, value]) => {
    const known = knownVariables.find((variable) => variable.name === field);
    const ownType = typeOfValue(value);
    // The service finds the type of a variable that has none.
    const typed = known
      ? toVariableValue(value, ownType, known.type)
      : { ...(ownType === "json" && { type: ownType }), value };
    return { name: field, ...typed, encryption: false, scope: "local" };
  });
  return {
    ...(Boolean(name) && { name: String(name) }),
    ...(Boolean(debugMode) && { debugMode: true }),
    ...(Boolean(async) && { async: true }),
    variables,
  };
}
