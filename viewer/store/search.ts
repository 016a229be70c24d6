/*
 * Keeps the text search of the viewer: where to send it, what the user has set, which query runs
 * and the hits so far. A start stores the query under an id and drops the earlier results; answers
 * carry that id and are ignored once another query has taken over. Hits are grouped by publication
 * and then by page, whether they come for a whole publication or page by page. The host, the
 * prefix and the user's settings outlive a cleared search and a closed document.
 */
import type { Quad } from "#viewer/services";
import { closeDocument, defineAction, defineSlice } from "./actions.ts";
import { setOptions } from "./app.ts";

export interface SearchOptions {
  matchCase?: boolean;
  wholeWord?: boolean;
  regularExpression?: boolean;
  /** Asks for the text around each hit. Default true. */
  context?: boolean;
  direction?: SearchDirection;
}

export interface SearchHit {
  uuid: string;
  pid: string;
  pageIndex: number;
  highlights: Quad[];
  context: { before: string; termHit: string; after: string };
}

type SearchDirection = "forward" | "backward";
type SearchStatus = "no-search" | "searching" | "have-hits" | "no-hits" | "search-failure";

interface SearchState {
  host?: string;
  prefix: string;
  /**
   * The query whose answers are accepted. It is undefined before the first start and after a
   * clear, and then no id matches.
   */
  query?: { id: string; query: string; options: SearchOptions };
  searchStatus: SearchStatus;
  current: {
    searchTerm: string;
    matchCase: boolean;
    wholeWord: boolean;
    regularExpression: boolean;
    direction: SearchDirection;
  };
  /**
   * An entry without byPage stands for a publication whose answer held no hits.
   */
  byPid: Record<string, { byPage?: Record<number, SearchHit[]> }>;
  selectedHit?: SearchHit;
  /** The `uuid` of the hit whose row is under the pointer. */
  emphasizedHit?: string;
}

export const startSearch = defineAction<{ id: string; query: string; options: SearchOptions }>(
  "search/START",
);
export const setPublicationHits = defineAction<{ id: string; pid: string; hits: SearchHit[] }>(
  "search/SET_PUBLICATION_HITS",
);
export const setPageHits = defineAction<{ id: string; pid: string; index: number; hits: SearchHit[] }>(
  "search/SET_PAGE_HITS",
);
export const selectHit = defineAction<{ selectedHit?: SearchHit }>("search/SELECT_HIT");
export const emphasizeHit = defineAction<{ uuid?: string }>("search/EMPHASIZE_HIT");
export const clearSearch = defineAction("search/CLEAR");
export const setSearchTerm = defineAction<{ searchTerm: string }>("search/SET_TERM");
export const setMatchCase = defineAction<{ matchCase: boolean }>("search/SET_MATCH_CASE");
export const setWholeWord = defineAction<{ wholeWord: boolean }>("search/SET_WHOLE_WORD");
export const setRegularExpression = defineAction<{ regularExpression: boolean }>(
  "search/SET_REGULAR_EXPRESSION",
);
export const setSearchDirection = defineAction<{ direction: SearchDirection }>("search/SET_DIRECTION");
export const setSearchStatus = defineAction<{ status: SearchStatus }>("search/SET_STATUS");

const initial: SearchState = {
  prefix: "search",
  searchStatus: "no-search",
  current: {
    searchTerm: "",
    matchCase: false,
    wholeWord: false,
    regularExpression: false,
    direction: "forward",
  },
  byPid: {},
};

/**
 * Starting from the initial state also drops the query, the selected hit and the emphasized hit,
 * so answers that are still on their way no longer match an id.
 */
const withoutResults = ({ host, prefix, current }: SearchState) => ({ ...initial, host, prefix, current });

const withCurrent = (state: SearchState, changes: Partial<SearchState["current"]>) => ({
  ...state,
  current: { ...state.current, ...changes },
});

/**
 * Replaces the publication's whole entry. A caller that adds one page has to pass the earlier
 * pages along with it.
 */
function withHits(state: SearchState, pid: string, byPage?: Record<number, SearchHit[]>): SearchState {
  return { ...state, searchStatus: "have-hits", byPid: { ...state.byPid, [pid]: byPage ? { byPage } : {} } };
}

export const search = defineSlice("search", initial, (on) => {
  // Options that are left out keep the present values, so later calls can set other options
  // without losing the host.
  on(setOptions, (state, { options }) => ({
    ...state,
    host: options.searchHost ?? state.host,
    prefix: options.searchApiPrefix ?? state.prefix,
  }));
  // With ||, a start can turn matchCase and wholeWord on but not off: if matchCase is true, a
  // start with false leaves it true. The direction uses ??, so a given one replaces the present
  // one.
  on(startSearch, (state, { id, query, options }) => ({
    ...withCurrent(withoutResults(state), {
      searchTerm: query,
      matchCase: options.matchCase || state.current.matchCase,
      wholeWord: options.wholeWord || state.current.wholeWord,
      direction: options.direction ?? state.current.direction,
    }),
    query: { id, query, options },
    searchStatus: "searching",
  }));
  on(setPublicationHits, (state, { id, pid, hits }) => {
    // Answers can arrive after the next query has started. Without this check they would mix the
    // hits of two queries.
    if (id !== state.query?.id) return state;
    const byPage: Record<number, SearchHit[]> = {};
    // Hits on the pages 2, 5 and 2 give the keys 2 and 5, and the two hits of page 2 keep their
    // order.
    for (const hit of hits) {
      byPage[hit.pageIndex] ??= [];
      byPage[hit.pageIndex]?.push(hit);
    }
    return withHits(state, pid, hits.length > 0 ? byPage : undefined);
  });
  // Adds one page to those already held. A second answer for the same page replaces the first
  // rather than being appended, and an empty answer changes nothing.
  on(setPageHits, (state, { id, pid, index, hits }) =>
    id === state.query?.id && hits.length > 0
      ? withHits(state, pid, { ...state.byPid[pid]?.byPage, [index]: hits })
      : state,
  );
  on(selectHit, (state, { selectedHit }) => ({ ...state, selectedHit }));
  on(emphasizeHit, (state, { uuid }) => ({ ...state, emphasizedHit: uuid }));
  on(clearSearch, withoutResults);
  on(closeDocument, withoutResults);
  // This and the setters below change only what the user has entered; the running query and its
  // hits stay until the next start.
  on(setSearchTerm, (state, { searchTerm }) => withCurrent(state, { searchTerm }));
  on(setMatchCase, (state, { matchCase }) => withCurrent(state, { matchCase }));
  on(setWholeWord, (state, { wholeWord }) => withCurrent(state, { wholeWord }));
  on(setRegularExpression, (state, { regularExpression }) => withCurrent(state, { regularExpression }));
  on(setSearchDirection, (state, { direction }) => withCurrent(state, { direction }));
  on(setSearchStatus, (state, { status }) => ({ ...state, searchStatus: status }));
});
