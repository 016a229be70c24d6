import { confirmLeave } from "#shell/widgets";
import { openLibraryTab } from "../library-tab.ts";
import type { SearchConfig } from "./query/index.ts";
import { replaceSearch } from "./results.ts";

export { emptySearch, type SearchColumn, type SearchConfig, systemColumn } from "./query/index.ts";
export { clearSearchAttributes } from "./search-attributes.ts";

/** Opens the search tab and runs a prepared search, such as all objects of a type. */
export function openSearch(config: SearchConfig): void {
  confirmLeave(() => {
    openLibraryTab("library_search");
    void replaceSearch(config);
  });
}
