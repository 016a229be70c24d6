import { dataTypeOf, type FilterRow, type HeadCell, rowValues } from "#shell/widgets";
import { joinAfter, narrow, type Part, readGroups, replacePart, writeGroups } from "./groups.ts";
import { operatorsOf } from "./operators.ts";
import type { SearchColumn, SearchConfig, SearchFilter } from "./search-config.ts";
import { buildFilter, functionOf } from "./search-filter.ts";

const place = (isSystem: boolean, trait: string, instance: string): string => {
  if (isSystem) return "";
  return trait ? `traits.${trait}.${instance}` : "properties";
};

const columnPlace = ({ system, trait, traitInstance }: SearchColumn) => place(system, trait, traitInstance);

/** By what the service sorts a column. Several traits can have attributes of one name. */
export const sortName = ({ id, trait }: SearchColumn): string => (trait ? `traits.${trait}.${id}` : id);

/** A column of the result list, without what draws it. */
export function headCell(column: SearchColumn, ftSearch: boolean): Omit<HeadCell, "renderItem"> {
  const { id, label, type, decimals, repeating, sorting, filter } = column;
  const { control, hasDecimal, withTime } = dataTypeOf(type);
  return {
    id,
    label,
    jsonPrefix: columnPlace(column),
    numeric: control === "number",
    digits: decimals ?? (hasDecimal ? 2 : 0),
    date: control === "date",
    utcDays: withTime,
    boolean: control === "boolean",
    repeating,
    sorting,
    sortBy: sortName(column),
    filter,
    filterMulti: true,
    filterFunc: functionOf(column, ftSearch),
    filterOperators: operatorsOf(column),
  };
}

/** The conditions of a search as the head of the result list shows them. */
export const filterRows = (filters: readonly SearchFilter[]): FilterRow[] =>
  filters.map((filter, index) => ({
    index,
    column: filter.attributeName,
    jsonPrefix: place(filter.isSystem, filter.selTrait, filter.traitName),
    operator: filter.operator,
    filter: filter.value,
    fieldFunction: filter.fieldFunction,
    joinOp: filter.joinOp,
  }));

/** What a row says that was added in the head: one condition, or a group of alternatives. */
function newPart(column: SearchColumn, row: FilterRow): Part {
  const operators = row.operator.split("|");
  const values = rowValues(row);
  const functions = (row.fieldFunction ?? "").split("|");
  const filters = operators.map((text, position): SearchFilter => {
    const filter = buildFilter(column, {
      operator: text.replace(/^(and|or)_/, ""),
      value: values[position] ?? "",
      fieldFunction: functions[position] ?? "",
    });
    return { ...filter, joinOp: text.startsWith("or_") ? "or" : "and" };
  });
  const group = readGroups(filters);
  return group.parts.length === 1 && group.parts[0] ? group.parts[0] : group;
}

/** The condition as the row says it now. One that wasn't touched keeps its texts, whoever wrote them. */
function changed(filter: SearchFilter, column: SearchColumn, row: FilterRow): SearchFilter {
  const condition = { operator: row.operator, value: row.filter, fieldFunction: row.fieldFunction ?? "" };
  const isTouched =
    filter.operator !== condition.operator ||
    filter.value !== condition.value ||
    filter.fieldFunction !== condition.fieldFunction;
  return isTouched ? buildFilter(column, condition) : filter;
}

/** Whether two searches have a condition in common, wherever it stands in them. */
const isSame = (one: SearchFilter, other: SearchFilter | undefined): boolean =>
  one.filterStr === other?.filterStr && one.filterFtStr === other.filterFtStr;

/**
 * The conditions of a search after its filters were changed in the head of the result list. `shown` are those that the
 * head knows by their position; others, which came later, stay as they are.
 */
export function takeHeaderFilters(
  { filterArray, headCells: columns }: Pick<SearchConfig, "filterArray" | "headCells">,
  rows: readonly FilterRow[],
  shown: readonly SearchFilter[] = filterArray,
): SearchFilter[] {
  if (rows.length === 0) return [];
  let root = readGroups(filterArray);
  /** The condition before on the same column: the head shows them side by side, so that is how they are joined. */
  let before = null as { column: SearchColumn; part: Part } | null;
  for (const row of rows) {
    const column = columns.find((one) => one.id === row.column && columnPlace(one) === row.jsonPrefix);
    if (!column) continue;
    if (before?.column !== column) before = null;
    const { index = -1, operator, joinOp = "and" } = row;
    const old = filterArray.find((filter) => isSame(filter, shown[index]));
    if (operator === "") {
      if (old) root = replacePart(root, old, []);
      continue;
    }
    if (index >= 0 && !old) continue;
    const part: Part = old ? changed(old, column, row) : newPart(column, row);
    if (old && (!before || joinOp === old.joinOp)) root = replacePart(root, old, [part]);
    else {
      if (old) root = replacePart(root, old, []);
      root = before ? joinAfter(root, before.part, part, joinOp) : narrow(root, part);
    }
    before = { column, part };
  }
  return writeGroups(root);
}
