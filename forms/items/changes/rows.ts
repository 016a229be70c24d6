/** Adding, deleting, moving and reading the rows of grids and to-many relations. */
import { readList } from "#base/json";
import { isValidObject } from "#forms/definition";
import {
  isWithin,
  joinPath,
  lastSegment,
  parentPath,
  type ResponseData,
  ROW_ID,
  type RuntimeRequest,
} from "#forms/protocol";
import { rebind } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { NewRow } from "../hooks.ts";
import type { RowContext } from "../records.ts";
import { getSchemaDefinitonByPropertyPath, getSchemaWithId, holdsRows } from "../schemas/schemas.ts";
import { validateAfterRowsChanged, validateAllUniqueColumns } from "../validation/validation.ts";
import { rowIdOf, withoutDeleteAction } from "../values/paths.ts";
import { addressOf, changeHandler, getValue, locateValue, readValue } from "../values/values.ts";
import { buildReadOnlyData } from "./read-only-rows.ts";
import { findToManyRelation, getRelatedRows } from "./relations.ts";
import { executeRules } from "./rules.ts";
import { removeDataFromUndoCache } from "./undo-entries.ts";

/** All rows of a grid, or the one row that the request's row path ends with. */
export async function getRows(state: FormState, request: RuntimeRequest): Promise<ResponseData> {
  const { data, itemId } = request;
  const grid = addressOf(data.propertyPath, data, itemId);
  const relation = findToManyRelation(state, grid.propertyPath, itemId);
  if (relation) {
    const rows = await getRelatedRows(state, grid);
    const rowSchema = getSchemaWithId(state, relation.target?.schemaId);
    const value = await buildReadOnlyData(state, rows, { ...grid, rowIndex: "" }, request, rowSchema);
    return { action: "setRows", value, isRelationship: true };
  }
  const found = getValue(state, grid.propertyPath, data, itemId);
  // For orders.items the row path p1 finds the list under p1, while p2.c7 finds one row object.
  const isOneRow = Boolean(grid.rowIndex) && isValidObject(found);
  // p2.c7 becomes p2, the grid's own address, which a read of the whole list passes too.
  if (isOneRow) grid.rowIndex = parentPath(grid.rowIndex);
  const rows = isOneRow ? [found] : readList(found);
  return { action: "setRows", value: await buildReadOnlyData(state, rows, grid, request) };
}

/** An answer with the empty action tells the grid to add nothing. */
export async function addRow(state: FormState, request: RuntimeRequest): Promise<ResponseData> {
  const { data, itemId } = request;
  const grid = addressOf(data.propertyPath, data, itemId);
  const notify = (rowIndex: string) =>
    void state.afterAddRowCallback(request.propertyPath, request.id, rowIndex, itemId);
  const relation = findToManyRelation(state, grid.propertyPath, itemId);
  if (relation) {
    // What the interceptor returns is ignored here: no row is stored, and the host is notified
    // with an empty row path.
    await state.addRowInterceptor?.(relation.target?.schemaId, grid.propertyPath);
    notify("");
    return { action: "" };
  }
  const row = await addRows(state, grid.propertyPath, data, itemId);
  if (!row) return { action: "" };
  const value = await buildReadOnlyData(state, [row.data], grid, request);
  changeHandler(state);
  await validateAfterRowsChanged(state, grid);
  notify(joinPath(grid.rowIndex, row.id));
  return { action: "setRows", value };
}

/** Appends the row that the host's `addRowInterceptor` supplies. */
export async function addRows(
  state: FormState,
  gridPath: string,
  context: RowContext,
  itemId: string,
): Promise<NewRow | undefined> {
  const definition = getSchemaDefinitonByPropertyPath(state, gridPath, itemId);
  const row = definition && (await state.addRowInterceptor?.(definition.schema.$id, gridPath));
  // Looked up after the host has answered, so the row goes into the data as it stands then, not as
  // it was before the wait.
  const { config, lastProp } = locateValue(state, addressOf(gridPath, context, itemId));
  if (!row || !config) return undefined;
  // A grid without a stored list gets an empty one; any other value that is not an array is left
  // alone and no row is added.
  if (holdsRows(definition.schemaRoot)) config[lastProp] ??= [];
  const rows = config[lastProp];
  if (!Array.isArray(rows)) return undefined;
  // The object that the interceptor gave is stored itself, marked with its id, which findPosition
  // later searches for.
  row.data[ROW_ID] = row.id;
  rows.push(row.data);
  state.revision++;
  return row;
}

/** Handles a control's request to delete a row. Gives nothing when the host refuses. */
export async function deleteAction(
  state: FormState,
  request: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const { data, itemId, id } = request;
  const { rowIndex = "" } = data;
  const hostGridPath = parentPath(request.propertyPath);
  // Only an exact false refuses; a missing hook or one that returns nothing lets the deletion go
  // on.
  if ((await state.beforeDeleteRowCallback?.(hostGridPath, id, rowIndex)) === false) return undefined;
  const propertyPath = withoutDeleteAction(data.propertyPath);
  deleteRow(state, propertyPath, data, itemId);
  // Entries that outlived the row would use up undo steps without restoring anything.
  removeDataFromUndoCache(state, propertyPath, rowIndex, itemId);
  changeHandler(state);
  // Runs after the removal, so that a row whose duplicate has gone loses its error: with code A in
  // p1 and p3, deleting p3 clears p1.
  await validateAllUniqueColumns(state, { itemId, propertyPath, rowIndex });
  // The grid is addressed by the row that holds it: p1.c7 gives p1, and a top-level p1 gives an
  // empty path.
  await validateAfterRowsChanged(state, { itemId, propertyPath, rowIndex: parentPath(rowIndex) });
  // The request still carries the path of the delete control, so a rule on that path with the
  // value delete fires.
  await executeRules(state, request, "delete", itemId);
  void state.afterDeleteRowCallback(hostGridPath, id, rowIndex);
  return { action: "deleteRow", value: rowIndex };
}

/** Removes the row that ends the context's row path, with its errors and masking state. Gives the remaining rows. */
export function deleteRow(state: FormState, path: string, context: RowContext, itemId: string): unknown[] {
  const { rowIndex = "" } = context;
  const gridPath = withoutDeleteAction(path);
  // The splice below must reach the form's data, so this has to be the stored array and not a
  // copy.
  const rows = readList(readValue(state, addressOf(gridPath, context, itemId)));
  const position = findPosition(rows, rowIndex);
  if (position < 0) return rows;
  rows.splice(position, 1);
  state.revision++;
  state.metadataManager.clearMetadataForRow(gridPath, context, itemId);
  // Both paths must match: deleting p1 drops an error of orders.items.code at p1.c1 but keeps one
  // at p2.c7.
  state.errors = state.errors.filter(
    (error) =>
      !(
        error.itemId === itemId &&
        isWithin(error.propertyPath, gridPath) &&
        isWithin(error.rowIndex, rowIndex)
      ),
  );
  return rows;
}

/** Exchanges two rows. The grid is rebound even if one is gone, so that it shows the stored order. */
export async function swapRows(state: FormState, { data, itemId }: RuntimeRequest): Promise<undefined> {
  const { propertyPath } = data;
  // An empty rowIndex is replaced too: an oldRowIndex of p1.c1 leads to the list under p1.
  const rowIndex = data.rowIndex || parentPath(data.oldRowIndex);
  const rows = readList(readValue(state, { itemId, propertyPath, rowIndex }));
  const from = findPosition(rows, data.oldRowIndex);
  const to = findPosition(rows, data.newRowIndex);
  // With one position at -1 the exchange would put undefined into the list.
  if (from >= 0 && to >= 0) {
    [rows[from], rows[to]] = [rows[to], rows[from]];
    state.revision++;
    changeHandler(state);
  }
  await rebind(state, { itemId, propertyPath, rowIndex: "*" });
}

/** The list of a to-many relation holds ids instead of rows. */
function findPosition(rows: unknown[], rowPath: string | undefined): number {
  // From p1.c7 the id c7 is sought, and the last match wins if it occurs twice. Without an id the
  // result is -1, which callers read as not found.
  const id = lastSegment(rowPath);
  return id ? rows.findLastIndex((row) => row === id || rowIdOf(row) === id) : -1;
}
