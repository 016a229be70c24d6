export * from "./facets.ts";
export * from "./groups.ts";
export * from "./header-filters.ts";
export * from "./lines.ts";
export * from "./operators.ts";
export * from "./search-address.ts";
export * from "./search-config.ts";
export * from "./search-filter.ts";
