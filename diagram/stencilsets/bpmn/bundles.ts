import type { PropertyName } from "../properties.ts";

/** Lists of properties that many stencils share. */
const head: PropertyName[] = ["generalgroupheader", "overrideid", "name", "detailsgroupheader"];

/** What every element has first and last, around its own properties. */
export const general = (...own: PropertyName[]): PropertyName[] => [...head, ...own, "documentation"];

export const listeners: PropertyName[] = ["executiongroupheader", "executionlisteners"];

export const execution: PropertyName[] = [
  "executiongroupheader",
  "asynchronousdefinition",
  "exclusivedefinition",
  "executionlisteners",
];

export const multiInstance: PropertyName[] = [
  "multiintsancegroupheader",
  "multiinstance_type",
  "multiinstance_cardinality",
  "multiinstance_collection",
  "multiinstance_variable",
  "multiinstance_collection_class",
  "multiinstance_condition",
  "variableaggregations",
];
