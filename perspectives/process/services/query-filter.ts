import type { FilterRow } from "#shell/widgets";

/** The query parameters of a list's filters: by column, then by operator. */
export type FilterRules = Readonly<Record<string, Readonly<Record<string, string>>>>;

/** A text of which a part is enough. "%" stands for any text. */
export const nameFilter = (column: string): Readonly<Record<string, string>> => ({
  eq: column,
  like: `${column}Like`,
});

/** What follows in a list's address for its filters. A column without rules can only be asked for a whole value. */
export function buildQueryFilter(filters: readonly FilterRow[], rules: FilterRules): string {
  return filters
    .filter(({ operator }) => operator !== "")
    .map(({ column, operator, filter }) => {
      const parameters = rules[column] ?? { eq: column };
      const parameter = parameters[operator];
      if (parameter === undefined) {
        const offered = sayList(Object.keys(parameters));
        console.warn(
          `Filter operator ${operator} on column ${column} is not supported. Only supports ${offered}.`,
        );
        return "";
      }
      const text = operator === "like" && !filter.includes("%") ? `%${filter}%` : filter;
      return `&${parameter}=${encodeURIComponent(text)}`;
    })
    .join("");
}

const sayList = (words: readonly string[]): string =>
  words.length < 4 ? words.join(", ").replace(/, (\w+)$/, " and $1") : words.join(", ");
