import { isoTime } from "#base/date";
import type { FilterRow } from "./head-cell.ts";

/**
 * The query parameters of a list's filters: by column, then by operator. A function makes the parameters of a value,
 * each with "&" before it.
 */
export type FilterRules = Readonly<
  Record<string, Readonly<Record<string, string | ((value: string) => string)>>>
>;

/** A column with exact and partial matches. "%" matches any text. */
export const nameFilter = (column: string): Readonly<Record<string, string>> => ({
  eq: column,
  like: `${column}Like`,
});

/**
 * Compares a column with a day of the user's time, at a service that compares moments. A bound is the last millisecond
 * of a day, so that it doesn't matter whether the service counts the bound itself.
 *
 * @param withDays whether the column also holds days without a time, as midnight in UTC. West of Greenwich that is the
 * evening before, which then counts as well, so that no such day is left out.
 */
export function dayFilter(
  name: string,
  operators: readonly ("gt" | "ge" | "lt" | "le" | "eq")[],
  { withDays = false } = {},
) {
  const bound = (side: string, time: Date | number) => `&${name}${side}=${encodeURIComponent(isoTime(time))}`;
  const after = (time: Date | number) => {
    const minutesWest = Math.max(0, new Date(time).getTimezoneOffset());
    return bound("After", Number(time) - (withDays ? minutesWest * 60_000 : 0));
  };
  const endOf = (day: string) => new Date(`${day}T23:59:59.999`);
  const dayBefore = (day: string) => new Date(`${day}T00:00`).getTime() - 1;
  const rules = {
    gt: (day: string) => after(endOf(day)),
    ge: (day: string) => after(dayBefore(day)),
    lt: (day: string) => bound("Before", dayBefore(day)),
    le: (day: string) => bound("Before", endOf(day)),
    eq: (day: string) => rules.ge(day) + rules.le(day),
  };
  return Object.fromEntries(operators.map((operator) => [operator, rules[operator]]));
}

/**
 * The query parameters for a list's filters. A column without rules supports only "eq". `wildcard` goes around the
 * value of a "like"; it is "" for a service that matches parts by itself.
 */
export function buildListFilterQuery(
  filters: readonly FilterRow[],
  rules: FilterRules,
  wildcard = "%",
): string {
  return filters
    .filter(({ operator }) => operator !== "")
    .map(({ column, operator, filter }) => {
      const parameters = rules[column] ?? { eq: column };
      const parameter = parameters[operator];
      if (parameter === undefined) {
        const offered = formatList(Object.keys(parameters));
        console.warn(
          `Filter operator ${operator} on column ${column} is not supported. Only supports ${offered}.`,
        );
        return "";
      }
      if (typeof parameter === "function") return parameter(filter);
      const text = operator === "like" && !filter.includes(wildcard) ? wildcard + filter + wildcard : filter;
      return `&${parameter}=${encodeURIComponent(text)}`;
    })
    .join("");
}

const formatList = (words: readonly string[]): string =>
  words.length < 4 ? words.join(", ").replace(/, (\w+)$/, " and $1") : words.join(", ");
