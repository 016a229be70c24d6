import { confirmLeave } from "#shell/widgets";
import type { SearchConfig } from "./query/index.ts";
import { runSearch } from "./results.ts";
import { openSearchTab } from "./search-link.ts";
import { showSearch } from "./search-store.ts";

export { emptySearch, type SearchColumn, type SearchConfig, systemColumn } from "./query/index.ts";
export { clearSearchAttributes } from "./search-attributes.ts";

/** Opens the search tab and runs a prepared search, such as all objects of a type. */
export function openSearch(config: SearchConfig): void {
  confirmLeave(() => {
    showSearch(config);
    openSearchTab();
    runSearch();
  });
}
