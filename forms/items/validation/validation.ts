/** Asks the client for a model's problems, and re-checks the values that depend on a changed one. */

import { readList } from "#base/json";
import { getMember } from "#forms/definition";
import { isWithin, joinPath, lastSegment, parentPath } from "#forms/protocol";
import { sendMessageToUIRuntime } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { Address, ModelProblem, ProblemRequest, PropertyError } from "../records.ts";
import { getSchemaIndex } from "../schemas/indexes.ts";
import { getPropertySchema } from "../schemas/schemas.ts";
import { isEmptyValue } from "../values/formats.ts";
import { rowIdOf } from "../values/paths.ts";
import { readValue } from "../values/values.ts";
import {
  getErrors,
  isSamePlace,
  processErrors,
  replaceErrors,
  type Scope,
  sendErrorsToUIRuntime,
} from "./errors.ts";

/** The client's answer: `data` is the list of problems. */
export interface Problems {
  data?: unknown;
}

type ValidationScope = Scope & { repeatIndex?: number };

interface ValidationOptions {
  /** Without them the client is asked. */
  problems?: Problems | null;
  /** "show" puts the errors on the controls, "keep" makes them all of the item manager's, "return" does neither. */
  errors?: "show" | "keep" | "return";
  /** Whether the other cells of a unique column get their errors too. */
  withUniqueColumn?: boolean;
  /** Whether the values whose constraints read the property are validated too. */
  withDependents?: boolean;
}

/** Validates one property in one row, in every row (`rowIndex` null), or the whole model (both null). */
export async function validate(
  state: FormState,
  scope: ValidationScope,
  options: ValidationOptions = {},
): Promise<PropertyError[]> {
  const { itemId, propertyPath, rowIndex } = scope;
  const { errors: use = "show", withUniqueColumn = true, withDependents = true } = options;
  const problems = options.problems ?? (await askForProblems(state, scope));
  const errors = await collectErrors(state, scope, problems);
  if (use === "show") await sendErrorsToUIRuntime(state, scope, errors);
  if (use === "keep") state.errors = errors;
  if (!propertyPath) return errors;
  if (rowIndex && withUniqueColumn)
    await uniqueRowPropertyValidation(state, { itemId, propertyPath, rowIndex }, problems);
  if (withDependents) await validateConstraintDependentProperties(state, propertyPath, itemId);
  return errors;
}

/** `validate` as hosts call it. */
export function validateModel(
  state: FormState,
  propertyPath: Scope["propertyPath"],
  rowIndex: Scope["rowIndex"],
  fromUniqueCheck: boolean,
  problems: Problems | null | undefined,
  sendToRuntime: boolean,
  itemId: string,
  skipDependents = false,
  repeatIndex?: number,
  keepErrors = false,
): Promise<PropertyError[]> {
  return validate(
    state,
    { itemId, propertyPath, rowIndex, repeatIndex },
    {
      problems,
      errors: sendToRuntime ? "show" : keepErrors ? "return" : "keep",
      withUniqueColumn: !fromUniqueCheck,
      withDependents: !skipDependents,
    },
  );
}

/** Words the present errors as the item's schemas do now, which may be in another language. No error comes or goes. */
export async function rewordErrors(state: FormState, itemId: string): Promise<void> {
  if (!state.errors.some((error) => error.itemId === itemId)) return;
  const worded = await validate(state, { itemId, propertyPath: null, rowIndex: null }, { errors: "return" });
  state.errors = state.errors.map(
    (error) => (error.itemId === itemId && worded.find((other) => isSamePlace(other, error))) || error,
  );
}

/** One data source validates its models itself. */
export const validatesChanges = (state: FormState): boolean => state.dataSource !== "designer-modeler";

/** After a row was deleted, its values no longer make duplicates of others. */
export async function validateAllUniqueColumns(state: FormState, row: Address): Promise<void> {
  for (const column of getUniqueColumns(state, row.propertyPath, row.itemId))
    await validate(state, { ...row, propertyPath: joinPath(row.propertyPath, column) });
}

/** After a row was added or deleted: an error about the number of rows may go, and its columns have changed. */
export async function validateAfterRowsChanged(state: FormState, grid: Address): Promise<void> {
  const { itemId, propertyPath } = grid;
  if (getErrors(state, grid).length > 0) await validate(state, grid);
  const readers = [...getSchemaIndex(state, itemId).dependents]
    .flatMap(([source, paths]) => (isWithin(source, propertyPath) ? paths : []))
    .filter((path) => !isWithin(path, propertyPath));
  await validateDependents(state, new Set(readers), itemId);
}

/** Asks again if a model changed meanwhile: the answer would be about other values, or other row positions. */
async function askForProblems(state: FormState, scope: ValidationScope): Promise<Problems> {
  const { itemId, propertyPath, rowIndex, repeatIndex } = scope;
  const revision = state.revision;
  const data: ProblemRequest = {
    model: state.models[itemId],
    propertyPath,
    itemId,
    propertyRowIndex: rowIndex,
    propertyRepeatIndex: repeatIndex,
  };
  const answer = await state.postMessageToClient({ type: "getProblemsInModelData", data });
  return revision === state.revision ? (answer ?? {}) : askForProblems(state, scope);
}

async function collectErrors(state: FormState, scope: Scope, problems: Problems): Promise<PropertyError[]> {
  const errors: PropertyError[] = [];
  for (const problem of readList(problems.data) as ModelProblem[]) {
    if (problem.propertyPath)
      await processErrors(state, scope.propertyPath, scope.rowIndex, problem, errors, scope.itemId);
  }
  return errors;
}

/** Refreshes the other filled cells of a unique column from the problems that were fetched for `cell`. */
async function uniqueRowPropertyValidation(
  state: FormState,
  cell: Address,
  problems: Problems,
): Promise<void> {
  const { itemId, propertyPath } = cell;
  const column = lastSegment(propertyPath);
  const grid = { itemId, propertyPath: parentPath(propertyPath), rowIndex: parentPath(cell.rowIndex) };
  if (!getUniqueColumns(state, grid.propertyPath, itemId).includes(column)) return;
  const otherRows = new Set(
    readList(readValue(state, grid))
      .filter((row) => !isEmptyValue(getMember(row, column)))
      .map((row) => joinPath(grid.rowIndex, rowIdOf(row)))
      .filter((rowIndex) => rowIndex !== cell.rowIndex),
  );
  const isOfOtherCell = (error: PropertyError) =>
    error.itemId === itemId && error.propertyPath === propertyPath && otherRows.has(error.rowIndex);
  const errors = await collectErrors(state, { itemId, propertyPath, rowIndex: null }, problems);
  await replaceErrors(state, isOfOtherCell, errors.filter(isOfOtherCell));
}

async function validateConstraintDependentProperties(
  state: FormState,
  changedPath: string,
  itemId: string,
): Promise<void> {
  await validateDependents(state, getSchemaIndex(state, itemId).dependents.get(changedPath) ?? [], itemId);
}

async function validateDependents(state: FormState, paths: Iterable<string>, itemId: string): Promise<void> {
  for (const path of paths) {
    const gridPath = parentPath(path);
    const scope = { itemId, propertyPath: path, rowIndex: gridPath ? null : undefined };
    await validate(state, scope, { withDependents: false });
    if (!gridPath) continue;
    const command = { propertyPath: gridPath, columnPropertyPath: path, itemId };
    await sendMessageToUIRuntime(state, { type: "validateColumn", ...command });
  }
}

function getUniqueColumns(state: FormState, gridPath: string, itemId: string): string[] {
  return getPropertySchema(state, gridPath, itemId)?.qvUniqueItemProperties ?? [];
}
