import { numberProblem } from "#base/number";
import { cmsCondition } from "#content/cms";
import { dataTypeOf } from "#shell/widgets";
import { operatorsOf } from "./operators.ts";
import type { SearchColumn, SearchFilter } from "./search-config.ts";

/** What the user chooses about an attribute. */
export type Condition = Pick<SearchFilter, "operator" | "value" | "fieldFunction">;

/** The function that a condition on an attribute can apply; "" without one. */
export function functionOf({ type, repeating, search_name }: SearchColumn, ftSearch: boolean): string {
  if (ftSearch) return search_name.includes("_txt_") ? "lower" : "";
  return type === "string" && !repeating ? "all" : "";
}

/** The types whose values stand without quotes. */
const bareNumbers = ["integer", "double", "bigint"];

function serviceCondition(
  { id, trait, type, repeating }: SearchColumn,
  { operator, value, fieldFunction }: Condition,
): string {
  const attribute = trait ? `traits.${trait}.${id}` : id;
  // Unlike a list filter, a search looks for the text anywhere even if it contains "%".
  const sought = operator.endsWith("like") ? `%${value}%` : value;
  return cmsCondition(fieldFunction ? `${fieldFunction}(${attribute})` : attribute, operator, sought, {
    numeric: bareNumbers.includes(type),
    boolean: type === "boolean",
    date: type === "date",
    repeating,
  });
}

const patterns: Record<string, (value: string) => string> = {
  like: (value) => `*${value}*`,
  "not like": (value) => `*${value}*`,
  gt: (value) => `{${value} TO *]`,
  ge: (value) => `[${value} TO *]`,
  lt: (value) => `[* TO ${value}}`,
  le: (value) => `[* TO ${value}]`,
};

/** One term of an index query. Characters that would end the value become the wildcard "?". */
function indexTerm(
  { search_name, trait, traitInstance }: SearchColumn,
  { operator, value, fieldFunction }: Condition,
): string {
  const names = search_name.split(",");
  const words = fieldFunction ? names.findLast((name) => name.includes("_txt_")) : undefined;
  const field = words ?? names[0] ?? "";
  const name = trait ? field.replaceAll("<instance>", traitInstance.replaceAll(" ", "_")) : field;
  const sought = value.replace(/[\s()"]/g, "?");
  const not = operator === "ne" || operator === "not like" ? "!" : "";
  return `${not}${name}:${patterns[operator]?.(sought) ?? sought}`;
}

/** Why a value can't be compared with the attribute; undefined if it can. */
export function valueProblem({ type }: Pick<SearchColumn, "type">, value: string): string | undefined {
  const dataType = dataTypeOf(type);
  return dataType.control === "number" && value !== "" ? numberProblem(value, dataType) : undefined;
}

/** A condition on an attribute in both languages. Without a value that fits, it isn't sent yet. */
export function buildFilter(column: SearchColumn, condition: Condition): SearchFilter {
  const isSet = condition.value !== "" && !valueProblem(column, condition.value);
  return {
    attributeName: column.id,
    isSystem: column.system,
    isTrait: column.trait !== "",
    selTrait: column.trait,
    traitName: column.traitInstance,
    ...condition,
    filterStr: isSet ? serviceCondition(column, condition) : "",
    filterFtStr: isSet ? indexTerm(column, condition) : "",
    joinOp: "and",
    brackets: "",
  };
}

/** The condition that a row starts with: the usual operator, and texts without regard to their case. */
export const newFilter = (column: SearchColumn, ftSearch: boolean): SearchFilter =>
  buildFilter(column, {
    operator: operatorsOf(column)[0] ?? "eq",
    value: dataTypeOf(column.type).control === "boolean" ? "true" : "",
    fieldFunction: functionOf(column, ftSearch),
  });

/** Whether a condition asks for the attribute of a column. */
export const isAbout = (filter: SearchFilter, column: SearchColumn): boolean =>
  filter.attributeName === column.id &&
  filter.selTrait === column.trait &&
  (filter.traitName === column.traitInstance || column.traitInstance === "");
