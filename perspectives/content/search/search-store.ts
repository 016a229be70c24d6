import { create } from "zustand";
import { isSameJson } from "#base/json";
import type { ContentObject } from "#content/objects";
import { keepPlace, leaveLink, readPlace } from "#shell/perspective";
import { guardSession } from "#shell/widgets";
import {
  emptySearch,
  finishedSearch,
  type Group,
  nameColumn,
  newFilter,
  readSearchConfig,
  type SearchConfig,
  usualColumns,
  writeGroups,
} from "./query/index.ts";

export interface Search {
  /** The search as it is being built. */
  config: SearchConfig;
  /** The file that it was saved in or came from. */
  file: ContentObject | null;
  /** What that file holds. */
  saved: SearchConfig | null;
}

const nothing: Search = { config: emptySearch, file: null, saved: null };

export const useSearch = create<Search>(() => ({
  ...nothing,
  config: readSearchConfig(readPlace().search) ?? emptySearch,
}));

let keeping: ReturnType<typeof setTimeout> | undefined;

/** A reload keeps the search, though not its file and results, also in place of the one that a link had opened. */
export function keepSearch(): void {
  clearTimeout(keeping);
  const { config } = useSearch.getState();
  const { search = config } = readPlace();
  if (!isSameJson(search, config)) leaveLink();
  keepPlace({ search: config });
}

// Browsers refuse to note every letter in the history.
useSearch.subscribe(() => {
  clearTimeout(keeping);
  keeping = setTimeout(keepSearch, 300);
});

/** Where every search begins: all objects, by their name. */
const quickSearch: SearchConfig = {
  ...emptySearch,
  category: "any",
  type: "cms_any",
  headCells: usualColumns,
  filterArray: [newFilter(nameColumn, false)],
};

const shown = ({ config }: Search): SearchConfig => (config.category === "" ? quickSearch : config);

/** The search that the builder shows: as long as nothing is set, the one to begin with. */
export const shownSearch = (): SearchConfig => shown(useSearch.getState());

export function useShownSearch(): SearchConfig;
export function useShownSearch<Part>(select: (search: SearchConfig) => Part): Part;
export function useShownSearch(select = (search: SearchConfig): unknown => search): unknown {
  return useSearch((state) => select(shown(state)));
}

export const changeSearch = (changes: Partial<SearchConfig>): void =>
  useSearch.setState((search) => ({ config: { ...shown(search), ...changes } }));

export const changeConditions = (root: Group): void => changeSearch({ filterArray: writeGroups(root) });

/** Puts another search into the builder, with the file that holds it. */
export const showSearch = (config: SearchConfig, file: ContentObject | null = null): void =>
  useSearch.setState({ config, file, saved: file && config });

/** The search's file has another name, or is gone. */
export const changeFile = (file: ContentObject | null): void =>
  useSearch.setState(file ? { file } : { file, saved: null });

/** Whether the saved search was changed since. */
export const isUnsaved = ({ config, saved }: Search): boolean =>
  saved !== null && config !== saved && !isSameJson(finishedSearch(config), saved);

export const useUnsaved = (): boolean => useSearch(isUnsaved);

let releaseWindow: (() => void) | undefined;

// The changes outlast the screen, but not the session.
useSearch.subscribe((search) => {
  releaseWindow?.();
  releaseWindow = isUnsaved(search) ? guardSession("Changes to the search") : undefined;
});
