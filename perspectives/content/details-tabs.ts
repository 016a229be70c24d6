/*
 * Declares the tabs of the details panel as data. Each `load` imports its tab's module only when
 * called, and `show` ties a tab to the objects it makes sense for.
 */
import { isFile } from "#content/objects";
import type { DetailsTab } from "./details/index.ts";

/** The tabs of the details panel, in order. */
export const detailsTabs: readonly DetailsTab[] = [
  { id: "properties", label: "Properties", load: () => import("./details/properties/properties.tsx") },
  {
    id: "versions",
    label: "Versions",
    show: isFile,
    load: () => import("./details/versions/versions.tsx"),
  },
  {
    id: "renditions",
    label: "Renditions",
    show: isFile,
    load: () => import("./details/renditions/renditions.tsx"),
  },
  {
    id: "relations",
    label: "Relations",
    // An object of the category "relation" gets no tab for relations of its own.
    show: ({ category }) => category !== "relation",
    load: () => import("./details/relations/relations.tsx"),
  },
  { id: "policies", label: "Policies", load: () => import("./details/policies/policies.tsx") },
];
