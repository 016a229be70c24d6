/*
 * Maps the key of each screen to a function that imports its module when called, so that listing
 * the screens here doesn't load them.
 */
import type { Screens } from "#shell/perspective";

export const screens: Screens = {
  library_acls: () => import("./acls/acls.tsx"),
  library_browse: () => import("./library/library.tsx"),
  library_deleted: () => import("./deleted/deleted.tsx"),
  library_migration: () => import("./migration/migration.tsx"),
  library_namespaces: () => import("./definitions/namespaces.tsx"),
  library_taxonomy: () => import("./taxonomy/taxonomy.tsx"),
  library_traits: () => import("./definitions/traits.tsx"),
  library_types: () => import("./definitions/types.tsx"),
  library_search: () => import("./search/search.tsx"),
};
