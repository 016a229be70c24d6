import {
  type AppConfig,
  type PerspectiveConfig,
  type PerspectiveTab,
  perspectiveKeys,
} from "./app-config.ts";

const tabs = (...entries: [name: string, display: string][]): PerspectiveTab[] =>
  entries.map(([name, display], id) => ({ name, display, id, enabled: true, visible: true }));

const library: PerspectiveConfig = {
  enabled: true,
  tabs: tabs(
    ["library_browse", "Browse"],
    ["library_search", "Search"],
    ["library_types", "Types"],
    ["library_traits", "Traits"],
    ["library_namespaces", "Namespaces"],
    ["library_acls", "ACLs"],
    ["library_taxonomy", "Taxonomy"],
    ["library_deleted", "Recycle Bin"],
    ["library_migration", "Migration"],
  ),
};

export const defaultConfig: AppConfig = {
  ...(Object.fromEntries(
    perspectiveKeys.map((key) => [key, { enabled: true, tabs: [] }]),
  ) as unknown as AppConfig),
  library,
};
