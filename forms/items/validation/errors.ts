/** Turns a validator's problems into errors of a property, row and entry, and keeps the controls' errors current. */

import { getMember, isValidObject, splitPointer } from "#forms/definition";
import { joinPath } from "#forms/protocol";
import { sendMessageToUIRuntime } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { Address, ModelProblem, PropertyError } from "../records.ts";
import { getSchemaDefinitonByPropertyPath, holdsRows } from "../schemas/schemas.ts";
import { isErrorForMaskedEntry, isMaskedPerEntry } from "../values/mask-state.ts";
import { rowIdOf } from "../values/paths.ts";

/** What a validation covers. Null stands for every property, and for every row. */
export interface Scope {
  itemId: string;
  propertyPath: string | null | undefined;
  rowIndex?: string | null;
}

export interface ErrorContext {
  errorPropertyPath: string;
  rowIndex: string;
  repeatIndex: number | "";
}

export function isMyRowIndex(validatedRowIndex: string | null | undefined, errorRowIndex = ""): boolean {
  return validatedRowIndex === null || (validatedRowIndex ?? "") === errorRowIndex;
}

function isInScope(error: Omit<Address, "repeatIndex">, scope: Scope): boolean {
  return (
    (scope.propertyPath === null || scope.propertyPath === error.propertyPath) &&
    scope.itemId === error.itemId &&
    isMyRowIndex(scope.rowIndex, error.rowIndex)
  );
}

export function getErrors(state: FormState, scope: Scope): PropertyError[] {
  return state.errors.filter((error) => isInScope(error, scope));
}

/** A value with errors stays shown, so that the user can correct it. */
export function hasErrorsBlockingMask(
  state: FormState,
  address: Address,
  errors = getErrors(state, address),
): boolean {
  if (!isMaskedPerEntry(state, address)) return errors.length > 0;
  return errors.some((error) => error.repeatIndex === address.repeatIndex);
}

/** Adds a problem to `errors` if it concerns the property and row, unless its value is hidden. */
export async function processErrors(
  state: FormState,
  propertyPath: Scope["propertyPath"],
  rowIndex: Scope["rowIndex"],
  problem: ModelProblem,
  errors: PropertyError[],
  itemId: string,
): Promise<void> {
  const { errorPropertyPath, ...place } = await resolveValidationErrorContext(state, problem, itemId, errors);
  const noErrors = { errorCollection: [], causes: [] };
  const error: PropertyError = { propertyPath: errorPropertyPath, ...place, ...noErrors, itemId };
  if (!isInScope(error, { itemId, propertyPath, rowIndex }) || isErrorForMaskedEntry(state, error)) return;
  const known = errors.findLast((other) => isSamePlace(other, error));
  if (!known) errors.push(error);
  const { errorCollection, causes } = known ?? error;
  const { message, keyword, params = {} } = problem;
  if (!message || errorCollection.includes(message)) return;
  errorCollection.push(message);
  if (keyword) causes?.push({ message, keyword, params });
}

/** The problems without those of hidden values, whose hidden form says nothing about their validity. */
export async function filterMaskedProblems<Problem extends ModelProblem>(
  state: FormState,
  problems: readonly Problem[],
  itemId: string,
): Promise<Problem[]> {
  const kept: Problem[] = [];
  for (const problem of problems) {
    const { errorPropertyPath, ...place } = await resolveValidationErrorContext(state, problem, itemId, []);
    if (!isErrorForMaskedEntry(state, { itemId, propertyPath: errorPropertyPath, ...place }))
      kept.push(problem);
  }
  return kept;
}

/** "/orders/2/code" is the property "orders.code" in the third row of "orders". */
export async function resolveValidationErrorContext(
  state: FormState,
  problem: ModelProblem,
  itemId: string,
  errors: PropertyError[],
): Promise<ErrorContext> {
  const context: ErrorContext = { errorPropertyPath: "", rowIndex: "", repeatIndex: "" };
  let value: unknown = state.models[itemId]?.data;
  for (const segment of splitPointer(problem.propertyPath ?? "")) {
    const { errorPropertyPath: path, rowIndex } = context;
    const isPosition = /^\d+$/.test(segment) && !isValidObject(value);
    value = getMember(value, segment);
    if (!isPosition) {
      context.errorPropertyPath = joinPath(path, segment);
      continue;
    }
    const definition = getSchemaDefinitonByPropertyPath(state, path, itemId);
    if (holdsRows(definition?.schemaRoot)) context.rowIndex = joinPath(rowIndex, rowIdOf(value));
    else if (
      definition?.schemaRoot?.qvFormat?.repeating ??
      (await state.isRepeatingCallback?.(path, rowIndex, problem, errors, itemId, definition))
    )
      context.repeatIndex = Number(segment);
  }
  return context;
}

/** Makes `errors` the errors of the scope, in the item manager and on the controls. */
export function sendErrorsToUIRuntime(
  state: FormState,
  scope: Scope,
  errors: PropertyError[],
): Promise<void> {
  const { itemId, propertyPath, rowIndex } = scope;
  // A control may show an error that came from elsewhere, so a single valid value is always cleared.
  const isOneValidValue = propertyPath && rowIndex !== null && errors.length === 0;
  const alsoClear = isOneValidValue ? [{ itemId, propertyPath, rowIndex }] : [];
  return replaceErrors(state, (error) => isInScope(error, scope), errors, alsoClear);
}

/** Puts `errors` in the place of the current errors that `isReplaced` selects, and tells the controls. */
export async function replaceErrors(
  state: FormState,
  isReplaced: (error: PropertyError) => boolean,
  errors: PropertyError[],
  alsoClear: Omit<Address, "repeatIndex">[] = [],
): Promise<void> {
  const places = new Set(errors.map(placeKey));
  const resolved = state.errors.filter((error) => isReplaced(error) && !places.has(placeKey(error)));
  state.errors = [...state.errors.filter((error) => !isReplaced(error)), ...errors];
  const current = state.errors;

  // Clearing reaches all entries of a repeating property, so it comes first.
  const cleared = new Map([...resolved, ...alsoClear].map((place) => [valueKey(place), place]));
  for (const { itemId, propertyPath, rowIndex = "" } of cleared.values()) {
    const place = { itemId, propertyPath, rowIndex };
    // While commands are under way, a newer validation may have shown errors here.
    if (state.errors !== current && getErrors(state, place).some((error) => !errors.includes(error)))
      continue;
    await sendMessageToUIRuntime(state, { type: "clearErrors", ...place, repeatIndex: "" });
  }
  for (const error of errors) {
    if (state.errors === current || state.errors.includes(error))
      await sendMessageToUIRuntime(state, { type: "validate", ...error });
  }
}

/** Identifies a value within one item. */
export const valueKey = (place: Pick<Address, "propertyPath" | "rowIndex">): string =>
  `${place.propertyPath}\n${place.rowIndex ?? ""}`;

const placeKey = (error: PropertyError): string => `${valueKey(error)}\n${error.repeatIndex}`;

/** Compares two errors of one item. */
export const isSamePlace = (a: PropertyError, b: PropertyError): boolean =>
  a.rowIndex === b.rowIndex && a.propertyPath === b.propertyPath && a.repeatIndex === b.repeatIndex;
