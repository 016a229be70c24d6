/*
 * Sets out the default columns of a model table, which apply where a kind brings no `columns` of
 * its own; the ids are field names of `ModelVersion`.
 */
import type { HeadCell } from "#shell/widgets";
import type { ModelVersion } from "./model-kind.ts";

const spaces = ["TENANT", "SUBSCRIPTION"].map((space) => ({ val: space, label: space }));
/**
 * Offers equality alone, so a filter for version 1 doesn't ask for 10 too.
 */
const exact = { sorting: true, filter: true, filterOperators: ["eq"] };

/** The columns of a list of models. */
export const modelColumns: HeadCell<ModelVersion>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterOperators: ["like", "eq"] },
  { id: "key", label: "Key", code: true, sorting: true, filter: true, filterOperators: ["like", "eq"] },
  { id: "version", label: "Version", numeric: true, ...exact },
  { id: "category", label: "Category", ...exact },
  { id: "deploymentSpace", label: "Deployment space", code: true, ...exact, filterValues: spaces },
];
