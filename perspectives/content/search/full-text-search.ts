import {
  buildFilter,
  facetField,
  functionOf,
  type SearchColumn,
  selectFacetValue,
  standardColumns,
} from "./query/index.ts";
import { runSearch } from "./results.ts";
import { findColumn, useSearchAttributes } from "./search-attributes.ts";
import { changeSearch, shownSearch } from "./search-store.ts";

/** The facets that suit objects of every type. */
const usualFacets = standardColumns.filter(({ id }) => id === "category" || id === "type").map(facetField);

/** Switches between the search index and the content service, and converts the conditions. */
export function switchLanguage(ftSearch: boolean): void {
  const search = shownSearch();
  const { columns } = useSearchAttributes.getState();
  const filterArray = search.filterArray.map((filter) => {
    const column = filter.fieldFunction ? findColumn(columns, search, filter) : undefined;
    if (!column) return filter;
    const { operator, value, joinOp, brackets } = filter;
    const fieldFunction = functionOf(column, ftSearch);
    return { ...buildFilter(column, { operator, value, fieldFunction }), joinOp, brackets };
  });
  const facetFields = ftSearch && search.facetFields.length === 0 ? usualFacets : search.facetFields;
  changeSearch({ ftSearch, filterArray, facetFields });
}

/** Narrows the search to a value that was found, or widens it again with "". */
export function chooseFacet(value: string, column?: SearchColumn): void {
  changeSearch({ filterArray: selectFacetValue(shownSearch(), value, column) });
  runSearch();
}
