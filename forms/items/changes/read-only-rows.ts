/** Grid rows as controls get them: each cell with its display text, options, errors and rule results. */
import type { JsonRecord } from "#base/json";
import {
  deepCopy,
  getMember,
  getSchemaProperty,
  isValidObject,
  isValidPropertyName,
  type JsonSchema,
} from "#forms/definition";
import {
  type CellData,
  joinPath,
  type Option,
  type PropertyErrors,
  parentPath,
  type ReadOnlyRow,
  ROW_ID,
  type RuntimeRequest,
} from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import { restoreHiddenForms } from "../masking/masking.ts";
import type { Address } from "../records.ts";
import { getRuleIndex } from "../schemas/indexes.ts";
import { getSchemaDefinitonByPropertyPath } from "../schemas/schemas.ts";
import { valueKey } from "../validation/errors.ts";
import { isMaskedProperty } from "../values/mask-state.ts";
import { rowIdOf } from "../values/paths.ts";
import { createOptionTextLookup, getColumnOptions } from "./options.ts";
import { applyRuleToColData, executeUIRules } from "./rules.ts";

/** What is the same for all cells of a column, looked up once a build. */
interface Column {
  name: string;
  propertyPath: string;
  property: JsonSchema | undefined;
  isMasked: boolean;
  rows: readonly JsonRecord[];
  /** Fetched for the first cell that the host doesn't take over. */
  choices?: { options?: Option[]; textOf: (value: unknown) => unknown };
}

/** A grid and one of its rows. */
type RowPlace = Address & { rowIndex: string };

/**
 * @param grid Its `rowIndex` names the rows that enclose the grid.
 * @param request Its event lets the host decide whether cached options will do.
 */
export async function buildReadOnlyData(
  state: FormState,
  rows: readonly unknown[],
  grid: Address,
  request: RuntimeRequest,
  rowSchema = getSchemaDefinitonByPropertyPath(state, grid.propertyPath, grid.itemId)?.schema,
): Promise<ReadOnlyRow[]> {
  const { itemId } = grid;
  const modelRows = rows.filter(isValidObject);
  const columns = getColumns(state, modelRows, grid, rowSchema);
  for (const { propertyPath } of columns.filter(({ isMasked }) => isMasked)) {
    for (const row of modelRows)
      restoreHiddenForms(state, { itemId, propertyPath, rowIndex: joinPath(grid.rowIndex, rowIdOf(row)) });
  }
  const errors = indexErrors(state, itemId);
  const { byTarget } = getRuleIndex(state, itemId);
  const ruleTargets = [grid, ...columns]
    .map((target) => target.propertyPath)
    .filter((path) => byTarget.has(path));

  const result: ReadOnlyRow[] = [];
  for (const modelRow of modelRows) {
    const place = { ...grid, rowIndex: joinPath(grid.rowIndex, rowIdOf(modelRow)) };
    const row = createRow(modelRow, place, columns, errors);
    updateRuleResults(state, row, place, ruleTargets);
    await addTexts(state, row, place, modelRow, columns, request);
    result.push(row);
  }
  return result;
}

function createRow(
  modelRow: JsonRecord,
  { rowIndex }: RowPlace,
  columns: Column[],
  errors: Map<string, PropertyErrors>,
): ReadOnlyRow {
  const row: ReadOnlyRow = { [ROW_ID]: rowIdOf(modelRow) };
  for (const { name, propertyPath } of columns)
    row[name] = createCell(getMember(modelRow, name), errors.get(valueKey({ propertyPath, rowIndex })));
  return row;
}

/** Applies what the rules say of the row's cells. */
function updateRuleResults(
  state: FormState,
  row: ReadOnlyRow,
  { itemId, propertyPath: gridPath, rowIndex }: RowPlace,
  targets: string[],
): void {
  for (const propertyPath of targets) {
    for (const command of executeUIRules(state, { data: { propertyPath, rowIndex } }, itemId)) {
      const cellPath = command.innerPropertyPath ?? command.propertyPath;
      if (parentPath(cellPath) === gridPath) applyRuleToColData(command, row);
    }
  }
}

/** Adds the options and display texts of the cells, and the rows of nested grids. */
async function addTexts(
  state: FormState,
  row: ReadOnlyRow,
  { itemId, rowIndex }: RowPlace,
  modelRow: JsonRecord,
  columns: Column[],
  request: RuntimeRequest,
): Promise<void> {
  for (const column of columns) {
    const { name, propertyPath, property } = column;
    const cell = row[name] as CellData;
    const address = { itemId, propertyPath, rowIndex };
    const nestedRows = getMember(modelRow, name);
    if (property?.items?.$ref && Array.isArray(nestedRows)) {
      cell.value = await buildReadOnlyData(state, nestedRows, address, request);
      cell.text = "";
      continue;
    }
    const context = { data: { row: modelRow, propertyPath }, colData: row, currentRowIndex: rowIndex };
    if ((await state.readOnlyDataInterceptor(context, itemId)) !== undefined) continue;
    column.choices ??= await getChoices(state, address, column, request);
    updateColDataOptions(cell, column);
  }
}

/** The keys of the rows, then the properties that no row has: an empty cell can have options and errors too. */
function getColumns(state: FormState, rows: JsonRecord[], grid: Address, rowSchema?: JsonSchema): Column[] {
  const names = new Set([...rows.flatMap(Object.keys), ...Object.keys(rowSchema?.properties ?? {})]);
  names.delete(ROW_ID);
  return [...names].filter(isValidPropertyName).map((name) => {
    const propertyPath = joinPath(grid.propertyPath, name);
    const isMasked = isMaskedProperty(state, propertyPath, grid.itemId);
    return { name, propertyPath, property: getSchemaProperty(rowSchema, name), isMasked, rows };
  });
}

/** The errors of each cell; those of all entries of a repeating cell are joined. */
function indexErrors(state: FormState, itemId: string): Map<string, PropertyErrors> {
  const errors = new Map<string, PropertyErrors>();
  for (const error of state.errors) {
    if (error.itemId !== itemId || !error.rowIndex) continue;
    const key = valueKey(error);
    const { errorCollection = [], causes = [] } = errors.get(key) ?? {};
    errors.set(key, {
      errorCollection: [...new Set([...errorCollection, ...error.errorCollection])],
      causes: [...causes, ...(error.causes ?? [])],
    });
  }
  return errors;
}

function createCell(stored: unknown = "", errors?: PropertyErrors): CellData {
  const value = typeof stored === "object" ? deepCopy(stored) : stored;
  return { value, text: value, class: "", ...(errors && { errors }) };
}

async function getChoices(
  state: FormState,
  address: Address,
  { name, property, rows }: Column,
  request: RuntimeRequest,
): Promise<Column["choices"]> {
  const values = rows.flatMap((row) => getMember(row, name) ?? []);
  const options = await getColumnOptions(state, address, property, values, request);
  return { options, textOf: createOptionTextLookup(options ?? []) };
}

function updateColDataOptions(cell: CellData, { choices, property }: Column): void {
  if (choices?.options) {
    cell.options = choices.options;
    cell.text = Array.isArray(cell.value) ? cell.value.map(choices.textOf) : choices.textOf(cell.value);
  }
  if (property?.qvFormat?.dataType === "currency") cell.currencyCode = property.qvFormat.currencyCode ?? "";
}
