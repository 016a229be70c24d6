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
import { rebind } from "./commands.ts";
import type { NewRow } from "./hooks.ts";
import type { ItemManager } from "./item-manager.ts";
import { rowIdOf, withoutDeleteAction } from "./paths.ts";
import { buildReadOnlyData } from "./read-only-rows.ts";
import type { RowContext } from "./records.ts";
import { findToManyRelation, getRelatedRows } from "./relations.ts";
import { executeRules } from "./rules.ts";
import { getSchemaDefinitonByPropertyPath, getSchemaWithId, holdsRows } from "./schemas.ts";
import { removeDataFromUndoCache } from "./undo-entries.ts";
import { validateAfterRowsChanged, validateAllUniqueColumns } from "./validation.ts";
import { addressOf, changeHandler, getValue, locateValue, readValue } from "./values.ts";

/** All rows of a grid, or the one row that the request's row path ends with. */
export async function getRows(manager: ItemManager, { data, itemId }: RuntimeRequest): Promise<ResponseData> {
  const grid = addressOf(data.propertyPath, data, itemId);
  const relation = findToManyRelation(manager, grid.propertyPath, itemId);
  // The rows are other models, so their columns come from the target's schema and their row path
  // starts empty, whatever row the request names.
  if (relation) {
    const rows = await getRelatedRows(manager, grid);
    const rowSchema = getSchemaWithId(manager, relation.target?.schemaId);
    const value = await buildReadOnlyData(manager, rows, { ...grid, rowIndex: "" }, data.event, rowSchema);
    return { action: "setRows", value, isRelationship: true };
  }
  const found = getValue(manager, grid.propertyPath, data, itemId);
  // The row path can lead to a list or to one row. If "a.b" gives an object, that row is answered
  // alone and the grid's own row path becomes "a".
  const isOneRow = Boolean(grid.rowIndex) && isValidObject(found);
  if (isOneRow) grid.rowIndex = parentPath(grid.rowIndex);
  const rows = isOneRow ? [found] : readList(found);
  return { action: "setRows", value: await buildReadOnlyData(manager, rows, grid, data.event) };
}

/** An answer with the empty action tells the grid to add nothing. */
export async function addRow(manager: ItemManager, request: RuntimeRequest): Promise<ResponseData> {
  const { data, itemId } = request;
  const grid = addressOf(data.propertyPath, data, itemId);
  // The host's callback isn't awaited, so it can't delay the answer to the grid.
  const notify = (rowIndex: string) =>
    void manager.afterAddRowCallback(request.propertyPath, request.id, rowIndex, itemId);
  const relation = findToManyRelation(manager, grid.propertyPath, itemId);
  if (relation) {
    // For a relation the host does the adding, and no row is stored here. The new id isn't known
    // either, so the callback gets an empty row path.
    await manager.addRowInterceptor?.(relation.target?.schemaId, grid.propertyPath);
    notify("");
    return { action: "" };
  }
  const row = await addRows(manager, grid.propertyPath, data, itemId);
  if (!row) return { action: "" };
  // Only the new row is sent, not the whole grid.
  const value = await buildReadOnlyData(manager, [row.data], grid, data.event);
  changeHandler(manager);
  await validateAfterRowsChanged(manager, grid);
  // The callback gets the full row path: a row "c" added inside the outer row "a" is reported as
  // "a.c".
  notify(joinPath(grid.rowIndex, row.id));
  return { action: "setRows", value };
}

/** Appends the row that the host's `addRowInterceptor` supplies. */
export async function addRows(
  manager: ItemManager,
  gridPath: string,
  context: RowContext,
  itemId: string,
): Promise<NewRow | undefined> {
  const definition = getSchemaDefinitonByPropertyPath(manager, gridPath, itemId);
  // For a path that the schemas don't know, the host isn't asked for a row.
  const row = definition && (await manager.addRowInterceptor?.(definition.schema.$id, gridPath));
  // The list is located after the wait for the host, since the model may have been replaced
  // meanwhile and the row would go into the old one.
  const { config, lastProp } = locateValue(manager, addressOf(gridPath, context, itemId));
  if (!row || !config) return undefined;
  // A missing list is created only where the schema says that the property holds rows. Elsewhere a
  // list must exist already, or nothing is added.
  if (holdsRows(definition.schemaRoot)) config[lastProp] ??= [];
  const rows = config[lastProp];
  if (!Array.isArray(rows)) return undefined;
  // The id is written into the row itself, because deleting and moving find a row by its id and
  // not by its position.
  row.data[ROW_ID] = row.id;
  rows.push(row.data);
  manager.revision++;
  return row;
}

/** Handles a control's request to delete a row. Gives nothing when the host refuses. */
export async function deleteAction(
  manager: ItemManager,
  request: RuntimeRequest,
): Promise<ResponseData | undefined> {
  const { data, itemId, id } = request;
  const { rowIndex = "" } = data;
  const hostGridPath = parentPath(request.propertyPath);
  // The host is asked before anything changes. Only an answer of exactly false refuses; no answer,
  // or no callback, lets the deletion go on.
  if ((await manager.beforeDeleteRowCallback?.(hostGridPath, id, rowIndex)) === false) return undefined;
  const propertyPath = withoutDeleteAction(data.propertyPath);
  deleteRow(manager, propertyPath, data, itemId);
  // Undo entries of the row go with it, so that undo doesn't try to write into a row that no
  // longer exists.
  removeDataFromUndoCache(manager, propertyPath, rowIndex, itemId);
  changeHandler(manager);
  await validateAllUniqueColumns(manager, { itemId, propertyPath, rowIndex });
  // The deleted row can't be addressed any more, so the grid is named by the outer path: for "a.b"
  // this is "a".
  await validateAfterRowsChanged(manager, { itemId, propertyPath, rowIndex: parentPath(rowIndex) });
  // The rules run after the removal and so see the model without the row.
  await executeRules(manager, request, "delete", itemId);
  void manager.afterDeleteRowCallback(hostGridPath, id, rowIndex);
  return { action: "deleteRow", value: rowIndex };
}

/** Removes the row that ends the context's row path, with its errors and masking state. Gives the remaining rows. */
export function deleteRow(
  manager: ItemManager,
  path: string,
  context: RowContext,
  itemId: string,
): unknown[] {
  const { rowIndex = "" } = context;
  // Callers may pass the path of the delete button or that of the grid.
  const gridPath = withoutDeleteAction(path);
  const rows = readList(readValue(manager, addressOf(gridPath, context, itemId)));
  const position = findPosition(rows, rowIndex);
  // An unknown row changes nothing: the revision, the errors and the masking state stay as they
  // are.
  if (position < 0) return rows;
  // This edits the list in place, so `rows` has to be the model's stored array and not a copy.
  rows.splice(position, 1);
  manager.revision++;
  manager.metadataManager.clearMetadataForRow(gridPath, context, itemId);
  // An error goes only if item, path and row all match. Deleting "a.b" drops errors in "a.b" and
  // in rows nested in it, and keeps those of "a.d".
  manager.errors = manager.errors.filter(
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
export async function swapRows(manager: ItemManager, { data, itemId }: RuntimeRequest): Promise<undefined> {
  const { propertyPath } = data;
  // If the request doesn't name the outer row, it is taken from the old position: "a.b" gives "a".
  const rowIndex = data.rowIndex || parentPath(data.oldRowIndex);
  const rows = readList(readValue(manager, { itemId, propertyPath, rowIndex }));
  const from = findPosition(rows, data.oldRowIndex);
  const to = findPosition(rows, data.newRowIndex);
  // Both rows must be found, since an exchange with the position -1 would put a stray member on
  // the array.
  if (from >= 0 && to >= 0) {
    [rows[from], rows[to]] = [rows[to], rows[from]];
    manager.revision++;
    changeHandler(manager);
  }
  await rebind(manager, { itemId, propertyPath, rowIndex: "*" });
}

/** The list of a to-many relation holds ids instead of rows. */
function findPosition(rows: unknown[], rowPath: string | undefined): number {
  const id = lastSegment(rowPath);
  // The id itself matches in a list of ids, the row's id in a list of rows. If an id occurs twice,
  // the last one counts. An empty path finds nothing.
  return id ? rows.findLastIndex((row) => row === id || rowIdOf(row) === id) : -1;
}
