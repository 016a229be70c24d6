import type { FilterRow } from "./head-cell.ts";

/** The query parameters of a list's filters: by column, then by operator. */
export type FilterRules = Readonly<Record<string, Readonly<Record<string, string>>>>;

/** A column with exact and partial matches. "%" matches any text. */
export const nameFilter = (column: string): Readonly<Record<string, string>> => ({
  eq: column,
  like: `${column}Like`,
});

/**
 * The query parameters for a list's filters. A column without rules supports only "eq". `wildcard` goes around the
 * value of a "like"; it is "" for a service that matches parts by itself.
 */
export function buildQueryFilter(filters: readonly FilterRow[], rules: FilterRules, wildcard = "%"): string {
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
      const text = operator === "like" && !filter.includes(wildcard) ? wildcard + filter + wildcard : filter;
      return `&${parameter}=${encodeURIComponent(text)}`;
    })
    .join("");
}

const formatList = (words: readonly string[]): string =>
  words.length < 4 ? words.join(", ").replace(/, (\w+)$/, " and $1") : words.join(", ");
