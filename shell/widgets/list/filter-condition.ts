import { formatDay } from "#base/date";
import { numberProblem, writeDigits } from "#base/number";
import { type FilterRow, type HeadCell, isFilterOf } from "./head-cell.ts";

/** One line of a column's filter, as its dialog edits it. */
export interface FilterCondition {
  /** How it joins the one before it. */
  join: "and" | "or";
  /** "" for a removed condition, whose position a custom search still needs. */
  operator: string;
  value: string;
  fieldFunction: string;
  index: number;
}

type FilterCell = Omit<HeadCell, "renderItem">;

export function offeredOperators({
  filterOperators,
  date,
  numeric,
  boolean,
  repeating,
  filterValues,
}: FilterCell) {
  if (filterOperators) return filterOperators;
  if (repeating) return ["contains"];
  if (boolean || filterValues) return ["eq"];
  if (date) return ["gt", "ge", "lt", "le", "eq"];
  return numeric ? ["eq", "lt", "le", "ge", "gt"] : ["like", "not like", "eq", "ne"];
}

/** Stands for a "|" within a value, since a "|" separates the values of a row. */
const pipe = "\u001f";

const joinValues = (values: readonly string[]): string =>
  values.map((value) => value.replaceAll("|", pipe)).join("|");

/** The values of a filter row, one for each of its operators. The only value of a row stands as it is. */
export const rowValues = ({ operator, filter }: Pick<FilterRow, "operator" | "filter">): string[] =>
  operator.includes("|") ? filter.split("|").map((value) => value.replaceAll(pipe, "|")) : [filter];

const dateWords: Record<string, string> = { eq: "on", lt: "before", le: "until", ge: "from", gt: "after" };

/** Dates are compared in words. */
export const operatorLabel = ({ date }: Pick<HeadCell, "date">, operator: string): string =>
  (date && dateWords[operator]) || operator;

/** Begins with "like" where that is offered, since people type a part of a text. */
export function newCondition(cell: FilterCell): FilterCondition {
  const offered = offeredOperators(cell);
  return {
    join: "and",
    operator: offered.find((operator) => operator === "like") ?? offered[0] ?? "eq",
    value: "",
    fieldFunction: cell.filterFunc ?? "",
    index: -1,
  };
}

/** The conditions that are set on a column. */
export function conditionsOf(cell: FilterCell, filters: readonly FilterRow[]): FilterCondition[] {
  return filters
    .filter((row) => row.operator !== "" && isFilterOf(cell, row))
    .flatMap((row) => {
      const alternatives = row.operator.split("|");
      const values = rowValues(row);
      const functions = (row.fieldFunction ?? "").split("|");
      return alternatives.map((alternative, position) => ({
        join: alternative.startsWith("or_") || (position === 0 && row.joinOp === "or") ? "or" : "and",
        operator: alternative.replace(/^(and|or)_/, ""),
        value: values[position] ?? "",
        fieldFunction: functions[position] ?? "",
        index: row.index ?? -1,
      }));
    });
}

/** Why a value can't be compared with the column; undefined if it can. */
export const valueProblem = (
  { numeric, digits, filterValues }: FilterCell,
  value: string,
): string | undefined =>
  numeric && !filterValues && value !== "" ? numberProblem(value, { hasDecimal: digits !== 0 }) : undefined;

/**
 * What a condition compares with. A pasted text often has blanks around it, and would match nothing with them; neither
 * would capitals in a comparison with a lower-case attribute.
 */
export function comparedValue(
  { filterValues }: FilterCell,
  { value, fieldFunction }: FilterCondition,
): string {
  const text = filterValues ? value : value.trim();
  return fieldFunction === "lower" ? text.toLowerCase() : text;
}

const isSet = (cell: FilterCell, { value }: FilterCondition): boolean =>
  value !== "" || cell.boolean === true;

/** All filters of the list after a column got new conditions. */
export function withConditions(
  filters: readonly FilterRow[],
  cell: FilterCell,
  conditions: readonly FilterCondition[],
): FilterRow[] {
  const kept = conditions
    .map((condition) => (isSet(cell, condition) ? condition : { ...condition, operator: "" }))
    .filter(({ operator, index }) => operator !== "" || index >= 0);
  const others = filters.filter((row) => !isFilterOf(cell, row));
  return [...others, ...buildFilterRows(cell, kept)];
}

/**
 * The filter rows of a column's conditions. A list takes one row with all of them. A custom search, whose conditions
 * have positions, takes a row for each, so that it can put each back in its place.
 */
export function buildFilterRows(
  cell: Pick<HeadCell, "id" | "jsonPrefix" | "boolean">,
  conditions: readonly FilterCondition[],
): FilterRow[] {
  const own = { column: cell.id, jsonPrefix: cell.jsonPrefix ?? "" };
  if (conditions.length <= 1)
    return conditions.map(({ operator, value, fieldFunction, index }) => {
      const filter = value === "" && cell.boolean ? "false" : value;
      return { ...own, operator, filter, fieldFunction, index };
    });

  const isApplied = ({ operator, value }: FilterCondition) => operator !== "" && value !== "";
  if (conditions.every(({ index }) => index < 0)) {
    const applied = conditions.filter(isApplied);
    const operators = applied.map(({ join, operator }, place) =>
      place === 0 ? operator : `${join}_${operator}`,
    );
    return [
      {
        ...own,
        operator: operators.join("|"),
        filter: joinValues(applied.map(({ value }) => value)),
        fieldFunction: applied.map(({ fieldFunction }) => fieldFunction).join("|"),
        index: -1,
      },
    ];
  }

  const hasNew = conditions.some(({ index }) => index < 0);
  const first = conditions.findIndex(isApplied);
  return conditions.map(({ join, operator, value, fieldFunction, index }, place) => {
    const bracket = place === 0 ? "(" : place === conditions.length - 1 ? ")" : "";
    const origin = { index, brackets: hasNew ? bracket : null } as const;
    if (operator === "") return { ...own, operator, filter: "", fieldFunction: "", ...origin };
    const joinOp = first >= 0 && place > first ? join : "and";
    return { ...own, operator, filter: value, fieldFunction, ...origin, joinOp };
  });
}

/** A condition's value as the chip above the list says it. */
export function valueLabel(cell: FilterCell, value: string): string {
  const { filterValues, filterType, date, utcDays, numeric } = cell;
  const labelOf = (one: string) => filterValues?.find(({ val }) => val === one)?.label ?? one;
  if (filterType === "checkBox") return value.split("|").map(labelOf).join(", ");
  if (numeric && !filterValues) return writeDigits(value);
  return date ? formatDay(value) + (utcDays ? " UTC" : "") : labelOf(value);
}
