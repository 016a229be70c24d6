/*
 * Gathers what other modules use of the facets and lists their elements for registration.
 */
import type { ControlRegistration } from "../core/index.ts";
import { FacetFilteringCheckbox, FacetMulti } from "./facet-multi.ts";
import { FacetedFilter } from "./faceted-filter.ts";

export { buildFacet, type Facet, isFacetApplied, matchesFacets } from "./facet.ts";
export { FACETS_CHANGED_EVENT } from "./faceted-filter.ts";
export { FacetedFilter, FacetFilteringCheckbox, FacetMulti };

/**
 * The filter and its lists render their children by these tags, so a tag has to change there as
 * well.
 */
export const facetControls: ControlRegistration[] = [
  { tag: "qz5mc-facet-filtering-check-box", element: FacetFilteringCheckbox },
  { tag: "qz5mc-facet-multi", element: FacetMulti },
  { tag: "qz5mc-faceted-filter", element: FacetedFilter },
];
