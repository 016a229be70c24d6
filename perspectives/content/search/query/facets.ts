import { isGroup, narrow, readGroups, replacePart, writeGroups } from "./groups.ts";
import type { SearchColumn, SearchConfig, SearchFilter } from "./search-config.ts";
import { buildFilter, isAbout } from "./search-filter.ts";

/** The name under which the index counts the results of whole queries. */
const facetQueries = "facet_queries";

/** The name under which the index counts the values of an attribute. */
export const facetField = ({ search_name, traitInstance }: SearchColumn): string =>
  (search_name.split(",")[0] ?? "").replaceAll("<instance>", traitInstance.replaceAll(" ", "_"));

/** Some write the names of the index with "__" in place of a dot. */
const dotted = (name: string): string => name.replaceAll("__", ".");

export const isFacetOf = (field: string, column: SearchColumn): boolean =>
  dotted(facetField(column)) === dotted(field);

const valueFilter = (column: SearchColumn, value: string): SearchFilter =>
  buildFilter(column, { operator: column.repeating ? "contains" : "eq", value, fieldFunction: "" });

const queryFilter = (query: string): SearchFilter => ({
  attributeName: facetQueries,
  isSystem: false,
  isTrait: false,
  selTrait: "",
  traitName: "",
  operator: "eq",
  value: query,
  fieldFunction: "",
  filterStr: "",
  filterFtStr: query && `(${query})`,
  joinOp: "and",
  brackets: "",
});

/** The condition that all results meet and that a facet stands for. */
function facetCondition({ filterArray }: SearchConfig, column: SearchColumn | undefined) {
  const { join, parts } = readGroups(filterArray);
  if (join === "or") return undefined;
  return parts.find((part): part is SearchFilter => {
    if (isGroup(part)) return false;
    if (!column) return part.attributeName === facetQueries;
    return isAbout(part, column) && ["eq", "contains"].includes(part.operator);
  });
}

/** The selected value of a facet, "" without one. The facet of the counted queries has no column. */
export const facetValue = (config: SearchConfig, column?: SearchColumn): string =>
  facetCondition(config, column)?.value ?? "";

/** The conditions with another value of a facet; "" selects none. */
export function selectFacetValue(config: SearchConfig, value: string, column?: SearchColumn): SearchFilter[] {
  const present = facetCondition(config, column);
  const root = readGroups(config.filterArray);
  const rest = present ? replacePart(root, present, []) : root;
  if (value === "") return writeGroups(rest);
  return writeGroups(narrow(rest, column ? valueFilter(column, value) : queryFilter(value)));
}
