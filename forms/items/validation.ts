/** Asks the client for a model's problems, and re-checks the values that depend on a changed one. */

import { readList } from "#base/json";
import { getMember } from "#forms/definition";
import { isWithin, joinPath, lastSegment, parentPath } from "#forms/protocol";
import { sendMessageToUIRuntime } from "./commands.ts";
import { getErrors, processErrors, replaceErrors, type Scope, sendErrorsToUIRuntime } from "./errors.ts";
import { isEmptyValue } from "./formats.ts";
import { getSchemaIndex } from "./indexes.ts";
import type { ItemManager } from "./item-manager.ts";
import { rowIdOf } from "./paths.ts";
import type { Address, ModelProblem, ProblemRequest, PropertyError } from "./records.ts";
import { getPropertySchema } from "./schemas.ts";
import { readValue } from "./values.ts";

/** The client's answer: `data` is the list of problems. */
interface Problems {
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
  manager: ItemManager,
  scope: ValidationScope,
  options: ValidationOptions = {},
): Promise<PropertyError[]> {
  const { itemId, propertyPath, rowIndex } = scope;
  const { errors: use = "show", withUniqueColumn = true, withDependents = true } = options;
  const problems = options.problems ?? (await askForProblems(manager, scope));
  const errors = await collectErrors(manager, scope, problems);
  if (use === "show") await sendErrorsToUIRuntime(manager, scope, errors);
  if (use === "keep") manager.errors = errors;
  if (!propertyPath) return errors;
  if (rowIndex && withUniqueColumn)
    await uniqueRowPropertyValidation(manager, { itemId, propertyPath, rowIndex }, problems);
  if (withDependents) await validateConstraintDependentProperties(manager, propertyPath, itemId);
  return errors;
}

/** `validate` as hosts call it. */
export function validateModel(
  manager: ItemManager,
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
    manager,
    { itemId, propertyPath, rowIndex, repeatIndex },
    {
      problems,
      errors: sendToRuntime ? "show" : keepErrors ? "return" : "keep",
      withUniqueColumn: !fromUniqueCheck,
      withDependents: !skipDependents,
    },
  );
}

/** One data source validates its models itself. */
export const validatesChanges = (manager: ItemManager): boolean => manager.dataSource !== "designer-modeler";

/** After a row was deleted, its values no longer make duplicates of others. */
export async function validateAllUniqueColumns(manager: ItemManager, row: Address): Promise<void> {
  for (const column of getUniqueColumns(manager, row.propertyPath, row.itemId))
    await validate(manager, { ...row, propertyPath: joinPath(row.propertyPath, column) });
}

/** After a row was added or deleted: an error about the number of rows may go, and its columns have changed. */
export async function validateAfterRowsChanged(manager: ItemManager, grid: Address): Promise<void> {
  const { itemId, propertyPath } = grid;
  if (getErrors(manager, grid).length > 0) await validate(manager, grid);
  const readers = [...getSchemaIndex(manager, itemId).dependents]
    .flatMap(([source, paths]) => (isWithin(source, propertyPath) ? paths : []))
    .filter((path) => !isWithin(path, propertyPath));
  await validateDependents(manager, new Set(readers), itemId);
}

/** Asks again if a model changed meanwhile: the answer would be about other values, or other row positions. */
async function askForProblems(manager: ItemManager, scope: ValidationScope): Promise<Problems> {
  const { itemId, propertyPath, rowIndex, repeatIndex } = scope;
  const revision = manager.revision;
  const data: ProblemRequest = {
    model: manager.models[itemId],
    propertyPath,
    itemId,
    propertyRowIndex: rowIndex,
    propertyRepeatIndex: repeatIndex,
  };
  const answer = await manager.postMessageToClient({ type: "getProblemsInModelData", data });
  return revision === manager.revision ? (answer ?? {}) : askForProblems(manager, scope);
}

async function collectErrors(
  manager: ItemManager,
  scope: Scope,
  problems: Problems,
): Promise<PropertyError[]> {
  const errors: PropertyError[] = [];
  for (const problem of readList(problems.data) as ModelProblem[]) {
    if (problem.propertyPath)
      await processErrors(manager, scope.propertyPath, scope.rowIndex, problem, errors, scope.itemId);
  }
  return errors;
}

/** Refreshes the other filled cells of a unique column from the problems that were fetched for `cell`. */
async function uniqueRowPropertyValidation(
  manager: ItemManager,
  cell: Address,
  problems: Problems,
): Promise<void> {
  const { itemId, propertyPath } = cell;
  const column = lastSegment(propertyPath);
  const grid = { itemId, propertyPath: parentPath(propertyPath), rowIndex: parentPath(cell.rowIndex) };
  if (!getUniqueColumns(manager, grid.propertyPath, itemId).includes(column)) return;
  const otherRows = new Set(
    readList(readValue(manager, grid))
      .filter((row) => !isEmptyValue(getMember(row, column)))
      .map((row) => joinPath(grid.rowIndex, rowIdOf(row)))
      .filter((rowIndex) => rowIndex !== cell.rowIndex),
  );
  const isOfOtherCell = (error: PropertyError) =>
    error.itemId === itemId && error.propertyPath === propertyPath && otherRows.has(error.rowIndex);
  const errors = await collectErrors(manager, { itemId, propertyPath, rowIndex: null }, problems);
  await replaceErrors(manager, isOfOtherCell, errors.filter(isOfOtherCell));
}

async function validateConstraintDependentProperties(
  manager: ItemManager,
  changedPath: string,
  itemId: string,
): Promise<void> {
  await validateDependents(
    manager,
    getSchemaIndex(manager, itemId).dependents.get(changedPath) ?? [],
    itemId,
  );
}

async function validateDependents(
  manager: ItemManager,
  paths: Iterable<string>,
  itemId: string,
): Promise<void> {
  for (const path of paths) {
    const gridPath = parentPath(path);
    const scope = { itemId, propertyPath: path, rowIndex: gridPath ? null : undefined };
    await validate(manager, scope, { withDependents: false });
    if (!gridPath) continue;
    const command = { propertyPath: gridPath, columnPropertyPath: path, itemId };
    await sendMessageToUIRuntime(manager, { type: "validateColumn", ...command });
  }
}

function getUniqueColumns(manager: ItemManager, gridPath: string, itemId: string): string[] {
  return getPropertySchema(manager, gridPath, itemId)?.qvUniqueItemProperties ?? [];
}
