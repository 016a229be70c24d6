/*
 * Selects, replaces and clears facet values and checks the query that the index would get.
 * selectFacetValue returns only the new conditions, so they go into a copy of the config, from
 * which facetValue and indexQuery read the result. The steps of the first test build on one
 * another.
 */
import { expect, test } from "vitest";
import { facetField, facetValue, selectFacetValue } from "./facets.ts";
import { indexQuery } from "./search-address.ts";
import { emptySearch, nameColumn, type SearchConfig } from "./search-config.ts";
import { buildFilter } from "./search-filter.ts";

const type = { ...nameColumn, id: "type", search_name: "cms_any.type_rel_sys" };

const named = (value: string) => buildFilter(nameColumn, { operator: "eq", value, fieldFunction: "" });

/**
 * With "or" at the top, narrow has to wrap both names before it adds the type with "and".
 */
const search: SearchConfig = {
  ...emptySearch,
  ftSearch: true,
  filterArray: [named("a"), { ...named("b"), joinOp: "or" }],
};

test("a chosen value narrows the search, gives way to another one, and can go again", () => {
  const one = { ...search, filterArray: selectFacetValue(search, "nw_letter", type) };
  expect(indexQuery(one)).toBe("(cms_any.name_s:a or cms_any.name_s:b) and cms_any.type_rel_sys:nw_letter");
  expect(facetValue(one, type)).toBe("nw_letter");
  // The old type is taken out before the new one is added; otherwise "and" would join both.
  const other = { ...one, filterArray: selectFacetValue(one, "nw_photo", type) };
  expect(facetValue(other, type)).toBe("nw_photo");
  const none = { ...other, filterArray: selectFacetValue(other, "", type) };
  expect(indexQuery(none)).toBe(indexQuery(search));
});

test("so does a counted query", () => {
  const narrowed = {
    ...emptySearch,
    ftSearch: true,
    filterArray: selectFacetValue(emptySearch, "x:1 or x:2"),
  };
  // The brackets stand only in filterFtStr; facetValue returns the bare value.
  expect(indexQuery(narrowed)).toBe("(x:1 or x:2)");
  expect(facetValue(narrowed)).toBe("x:1 or x:2");
});

test("the index knows a trait's attribute by its instance", () => {
  const search_name = "nw_review.<instance>.done_b";
  expect(facetField({ ...nameColumn, trait: "nw_review", traitInstance: "first look", search_name })).toBe(
    "nw_review.first_look.done_b",
  );
});
