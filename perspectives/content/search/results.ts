import { create } from "zustand";
import { readCount, readNumber, readRecord } from "#base/json";
import { success } from "#base/result";
import { type ContentObject, isSameFile, readCollection, readContentObject } from "#content/objects";
import { expectJson, request, serviceRequest } from "#shell/net";
import { createList, type List, type ListOptions } from "#shell/widgets";
import { recordUndoable } from "../actions/undo.ts";
import { readFolderNames } from "../browser/folder-names.ts";
import {
  emptySearch,
  filterRows,
  finishedSearch,
  folderColumn,
  type SearchConfig,
  searchAddress,
  sortName,
  takeHeaderFilters,
} from "./query/index.ts";
import {
  changeSearch,
  isUnsaved,
  keepSearch,
  type Search,
  shownSearch,
  showSearch,
  useSearch,
} from "./search-store.ts";

/** How often each value was found, by facet. */
type Facets = Record<string, Record<string, number>>;

export const useFacets = create<{ facets: Facets }>(() => ({ facets: {} }));

const readFacets = (value: unknown): Facets =>
  Object.fromEntries(
    Object.entries(readRecord(value)).map(([name, counts]) => [
      name,
      Object.fromEntries(
        Object.entries(readRecord(counts)).map(([text, count]) => [text, readNumber(count) ?? 0]),
      ),
    ]),
  );

type Load = ListOptions<ContentObject, SearchConfig>["load"];

const readResults: Load = async ({ scope, signal, ...page }) => {
  if (scope.category === "") return success({ rows: [], total: 0 });
  const call = serviceRequest("get", searchAddress(scope, page), { isAction: true, signal });
  const answer = await request(call, expectJson(readRecord), { quiet: true });
  if (!answer.ok) return answer;
  const { total, facets } = answer.data;
  if (!signal.aborted) useFacets.setState({ facets: readFacets(facets) });
  const rows = readCollection(answer.data, readContentObject);
  if (scope.headCells.some(({ id }) => id === folderColumn.id))
    void readFolderNames(rows.map((row) => row.parent_folder_id));
  return success({ rows, total: readCount(total) ?? 0 });
};

/** The last request for results, so that the control that started it can show how long it runs. */
let reading: Promise<unknown> = Promise.resolve();

const found = createList<ContentObject, SearchConfig>({
  scope: emptySearch,
  rowsPerPage: 25,
  isSuccessor: isSameFile,
  load(query) {
    const page = readResults(query);
    reading = page;
    return page;
  },
});

/** What was found. Filters that are set in its head become conditions of the search. */
export const results: List<ContentObject, SearchConfig> = {
  ...found,
  change({ filters, ...query }) {
    if (!filters) return found.change(query);
    changeSearch({ filterArray: takeHeaderFilters(shownSearch(), filters, found.state().scope.filterArray) });
    void runSearch();
  },
};

/** Runs the search of the builder. */
export function runSearch(): Promise<unknown> {
  keepSearch();
  const scope = finishedSearch(shownSearch());
  const { sort } = found.state();
  const isSortable = scope.headCells.some((column) => column.sorting && sortName(column) === sort);
  found.replace({ scope, filters: filterRows(scope.filterArray), sort: isSortable ? sort : "" });
  return reading;
}

/** Reports that a search has left the builder, and lets the user bring it back. */
function recordReplaced(before: Search, text: string, wasRun: boolean): void {
  recordUndoable(text, {
    name: "The search",
    async undo() {
      useSearch.setState(before);
      if (wasRun) void runSearch();
      return { ok: true };
    },
  });
}

/** Puts another search into the builder and runs it. */
export function replaceSearch(config: SearchConfig, file: ContentObject | null = null): Promise<unknown> {
  const before = useSearch.getState();
  showSearch(config, file);
  if (isUnsaved(before))
    recordReplaced(before, `${before.file?.name} was closed with unsaved changes.`, true);
  else if (!before.file && finishedSearch(before.config).filterArray.length > 0)
    recordReplaced(before, "Your conditions were replaced.", true);
  return runSearch();
}

/** Empties the builder and the results. */
export function clearSearch(): void {
  const before = useSearch.getState();
  const wasRun = found.state().scope.category !== "";
  showSearch(emptySearch);
  found.select(null);
  found.replace({ scope: emptySearch, filters: [], sort: "", order: "asc" });
  if (before.config.category !== "") recordReplaced(before, "The search is cleared.", wasRun);
}
