/** The form with which a process starts, and what its data asks for. */

import type { JsonRecord } from "#base/json";
import { typeOfValue } from "#content/variables";
import type { InstanceStartRequest } from "#perspectives/process/services";
import { toVariableValue } from "#perspectives/process/variables";
import type { TypedValue } from "#shell/widgets";
import type { KnownVariable } from "./known-variables.ts";

/** A variable without a default leaves the field to the form's own. */
export const defaultValuesOf = (knownVariables: readonly KnownVariable[]): JsonRecord =>
  Object.fromEntries(
    knownVariables.filter(({ hasDefault }) => hasDefault).map(({ name, value }) => [name, value]),
  );

/**
 * The fields "async" and "debugMode" set up the instance; all others are its variables. "name" is also the instance's name:
 * most forms that ask for a name mean a person's, which later steps need.
 */
export function readStartForm(
  { async, debugMode, ...fields }: JsonRecord,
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
    ...(Boolean(fields.name) && { name: String(fields.name) }),
    ...(Boolean(debugMode) && { debugMode: true }),
    ...(Boolean(async) && { async: true }),
    variables,
  };
}
