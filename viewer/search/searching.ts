import { newId } from "#base/id";
import { readList, readNumber, readRecord, readText } from "#base/json";
import { expressionFor } from "#pdf";
import { searchClientDocument, showsMoreWords } from "#viewer/csr";
import { readPlainTextOfPage, readTextOfPage } from "#viewer/pages";
import {
  describeFailure,
  type PageRef,
  type PageText,
  quadsOfRange,
  rangeOfQuads,
  readQuad,
  vLogger,
} from "#viewer/services";
import {
  addNotification,
  clearNotification,
  clearSearch,
  closeDocument,
  content,
  type Epic,
  epic,
  goToPage,
  reset,
  type SearchHit,
  type SearchOptions,
  search,
  selectCurrentPosition,
  selectHit,
  selectPagePosition,
  selectPublication,
  selectTokenHeaders,
  setPageHits,
  setPublicationHits,
  setSearchStatus,
  startSearch,
  type ViewerState,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import { awaitMarkups, loadedMarkupFeatures } from "#viewer/ui";
import { Matcher } from "./matcher.ts";
import { findMatches, type Match } from "./matches.ts";

/** Milliseconds. Showing hits takes longer than finding them. */
const showInterval = 200;

const noText: PageText = { text: "", quads: [] };

/** Of the message that a search has failed, which the next one takes away. */
const failureId = "searchFailure";

type Query = { id: string; query: string; options: SearchOptions };

/** Characters before and after a hit. */
const contextLength = 40;

/** Starts a search with the current options. An empty term clears the results. */
export function searchFor({ dispatch, getState }: ViewerStore, query: string): void {
  const { matchCase, wholeWord, regularExpression } = search.select(getState()).current;
  const options = { matchCase, wholeWord, regularExpression };
  dispatch(query.trim() === "" ? clearSearch() : startSearch({ id: newId(), query, options }));
}

/** The hits in the order of the pages. */
export const selectHits = (state: ViewerState): SearchHit[] =>
  Object.values(search.select(state).byPid)
    .flatMap(({ byPage = {} }) => Object.values(byPage))
    .flatMap((hits) => (hits[0] ? { hits, position: positionOf(state, hits[0]) } : []))
    .sort((one, other) => one.position - other.position)
    .flatMap(({ hits }) => hits);

export const positionOf = (state: ViewerState, { pid, pageIndex }: SearchHit) =>
  selectPagePosition(state, { pid, index: pageIndex });

export function showHit({ dispatch, getState }: ViewerStore, hit: SearchHit): void {
  dispatch(selectHit({ selectedHit: hit }));
  dispatch(goToPage({ position: positionOf(getState(), hit), scroll: true, quad: hit.highlights[0] }));
}

/** Shows the hit after or before the selected one, or the nearest from the current page. The ends wrap around. */
export function stepHit(store: ViewerStore, step: 1 | -1): void {
  const state = store.getState();
  const hits = step > 0 ? selectHits(state) : selectHits(state).reverse();
  const selected = hits.findIndex(({ uuid }) => uuid === search.select(state).selectedHit?.uuid);
  const isAhead = (hit: SearchHit) => (positionOf(state, hit) - selectCurrentPosition(state)) * step >= 0;
  const next = (selected < 0 ? hits.find(isAhead) : hits[selected + 1]) ?? hits[0];
  if (next) showHit(store, next);
}

export function searchEpics(): Epic[] {
  let running = new AbortController();
  return [
    epic([startSearch, clearSearch, closeDocument, reset], (_, { dispatch }) => {
      running.abort();
      running = new AbortController();
      dispatch(clearNotification({ id: failureId }));
    }),
    epic(startSearch, (query, store) => runSearch(query, store, running.signal)),
    epic(viewerEvent, ({ name }, store) => name === "markupsLoaded" && coverHits(store, running.signal)),
  ];
}

async function runSearch(query: Query, store: ViewerStore, signal: AbortSignal) {
  const { dispatch, getState, intl } = store;
  const searches = Object.values(content.select(getState()).byPid).map(
    ({ id: pid, isClientSide, pageCount }) => {
      if (pageCount === 0) return undefined;
      return isClientSide
        ? searchInPage(query, pid, pageCount, store, signal)
        : searchPublication(query, pid, store, signal);
    },
  );
  const failed = (await Promise.allSettled(searches)).find((outcome) => outcome.status === "rejected");
  if (signal.aborted) return;
  if (failed) {
    vLogger.error("searchFailure", failed.reason);
    dispatch(
      addNotification("error", intl.formatMessage("searchFailure"), {
        id: failureId,
        details: describeFailure(failed.reason),
      }),
    );
  }
  const hasHits = selectHits(getState()).length > 0;
  dispatch(setSearchStatus({ status: hasHits ? "have-hits" : failed ? "search-failure" : "no-hits" }));
  const { selectedHit, current } = search.select(getState());
  if (!selectedHit) stepHit(store, current.direction === "forward" ? 1 : -1);
}

async function searchPublication(
  { id, query, options }: Query,
  pid: string,
  store: ViewerStore,
  signal: AbortSignal,
) {
  const { matchCase = false, wholeWord = false, regularExpression = false, context = true } = options;
  const flags = `matchCase=${matchCase}&wholeWord=${wholeWord}&regularExpression=${regularExpression}&context=${context}`;
  await awaitMarkups(store, pid);
  const hits = await withoutCovered(store, await requestHits(store, pid, query, flags, signal), signal);
  if (hits.length > 0) store.dispatch(setPublicationHits({ id, pid, hits }));
}

/** What a redaction covers is neither found nor quoted. */
async function withoutCovered(
  store: ViewerStore,
  hits: SearchHit[],
  signal: AbortSignal,
): Promise<SearchHit[]> {
  const features = loadedMarkupFeatures.get(store);
  const texts = new Map<number, PageText>();
  const shown: SearchHit[] = [];
  for (const hit of hits) {
    const page = { pid: hit.pid, index: hit.pageIndex };
    if (!features?.isRedacted(store.getState(), page)) {
      shown.push(hit);
      continue;
    }
    const text = texts.get(page.index) ?? (await readTextOfPage(store, page, signal));
    texts.set(page.index, text);
    const [start, end] = rangeOfQuads(text, hit.highlights);
    const covered = features.coverText(store.getState(), page, text);
    if (start < end && covered.slice(start, end) === text.text.slice(start, end))
      shown.push({ ...hit, context: contextOf(covered, start, end) });
  }
  return shown;
}

/** The hits that show were found before the latest markups came. */
async function coverHits(store: ViewerStore, signal: AbortSignal) {
  const { dispatch, getState } = store;
  const { query, byPid, selectedHit } = search.select(getState());
  if (!query || selectHits(getState()).length === 0) return;
  for (const [pid, { byPage = {} }] of Object.entries(byPid)) {
    const hits = await withoutCovered(store, Object.values(byPage).flat(), signal);
    if (!signal.aborted) dispatch(setPublicationHits({ id: query.id, pid, hits }));
  }
  if (signal.aborted) return;
  const left = selectHits(getState());
  if (left.length === 0) dispatch(setSearchStatus({ status: "no-hits" }));
  dispatch(selectHit({ selectedHit: left.find(({ uuid }) => uuid === selectedHit?.uuid) }));
}

/**
 * All hits of a plain term in one document, without showing them. Rejects when the search fails.
 * @param onUnreadPage is told of each page that shows words which only the service can read, such as a scan's
 */
export async function findTerm(
  store: ViewerStore,
  pid: string,
  term: string,
  signal: AbortSignal,
  onUnreadPage?: (index: number) => void,
): Promise<SearchHit[]> {
  const { isClientSide, pageCount = 0 } = selectPublication(store.getState(), pid) ?? {};
  if (!isClientSide) return requestHits(store, pid, term, "context=true", signal);
  const expression = expressionFor(term, { isSpelled: true });
  const hits: SearchHit[] = [];
  for (let index = 0; index < pageCount && !signal.aborted; index++) {
    const page = { pid, index };
    const text = await readPlainTextOfPage(store, page, signal).catch(() => "");
    if (onUnreadPage && (await showsMoreWords(store, page, signal).catch(() => true))) onUnreadPage(index);
    const matches = findMatches(expression, text);
    if (matches.length > 0) hits.push(...hitsOf(await readTextOfPage(store, page, signal), matches, page));
  }
  return hits;
}

/** The pages of a publication, and the places there, that match a regular expression. */
export const findExpression = (store: ViewerStore, pid: string, expression: string, signal: AbortSignal) =>
  requestHits(
    store,
    pid,
    expression,
    "matchCase=false&wholeWord=false&regularExpression=true&context=false",
    signal,
  );

async function requestHits(
  store: ViewerStore,
  pid: string,
  query: string,
  flags: string,
  signal: AbortSignal,
) {
  const { host, prefix } = search.select(store.getState());
  if (host === undefined) throw new Error(store.intl.formatMessage("noSearchHost"));
  const url = `${host}/${prefix}/api/v1/publications/${encodeURIComponent(pid)}/text?term=${encodeURIComponent(query)}&${flags}`;
  const answer = await store.axios$({
    method: "GET",
    url,
    headers: { Accept: "application/json", ...selectTokenHeaders(store.getState(), url) },
    responseType: "json",
    signal,
  });
  if (!Array.isArray(answer)) throw new Error(store.intl.formatMessage("unreadableAnswer"));
  // A random id for each of many thousands would take longer than all else.
  const id = newId();
  return answer.map(readRecord).map(({ pageIndex, highlights, context }, position): SearchHit => {
    const { before, termHit, after } = readRecord(context);
    return {
      uuid: `${id}-${position}`,
      pid,
      pageIndex: readNumber(pageIndex) ?? 0,
      highlights: readList(highlights).map(readQuad),
      context: { before: readText(before), termHit: readText(termHit) || query, after: readText(after) },
    };
  });
}

/**
 * Searches a client-side document page by page. Its hits show as they are found. Rejects after the last page if one
 * can't be read.
 */
async function searchInPage(
  { id, query, options }: Query,
  pid: string,
  pageCount: number,
  store: ViewerStore,
  signal: AbortSignal,
) {
  const expression = expressionFor(query, options);
  const features = await awaitMarkups(store, pid);
  // What users write may take forever, so it runs apart.
  const matcher = options.regularExpression ? new Matcher(expression) : undefined;
  const find = async (text: string) =>
    matcher ? matcher.find(text, store.intl.formatMessage("searchTooLong")) : findMatches(expression, text);
  const readFound = searchClientDocument(store, pid, expression, signal);
  /** What a redaction covers is neither found nor quoted. Only hits need the places of the letters, which take longer to read. */
  async function textToSearch(page: PageRef): Promise<PageText> {
    if (features?.isRedacted(store.getState(), page)) {
      const text = await readTextOfPage(store, page, signal);
      return { ...text, text: features.coverText(store.getState(), page, text) };
    }
    if (!matcher) return readFound(page.index);
    const text = await readPlainTextOfPage(store, page, signal);
    return (await find(text)).length > 0 ? readTextOfPage(store, page, signal) : noText;
  }
  const found: (PageRef & { hits: SearchHit[] })[] = [];
  let [failure, shownAt]: [unknown, number] = [undefined, 0];
  function show() {
    for (const page of signal.aborted ? [] : found.splice(0)) store.dispatch(setPageHits({ id, ...page }));
    shownAt = performance.now();
  }
  try {
    for (let index = 0; index < pageCount && !signal.aborted; index++) {
      const page = { pid, index };
      try {
        const text = await textToSearch(page);
        const matches = await find(text.text);
        if (matches.length > 0) found.push({ ...page, hits: hitsOf(text, matches, page) });
        if (found.length > 0 && performance.now() - shownAt > showInterval) show();
      } catch (error) {
        failure ??= error;
      }
    }
  } finally {
    matcher?.end();
    show();
  }
  if (failure) throw failure;
}

export function hitsOf(page: PageText, matches: Match[], { pid, index: pageIndex }: PageRef): SearchHit[] {
  const id = newId();
  return matches
    .map(({ start, length }, position) => ({
      uuid: `${id}-${position}`,
      pid,
      pageIndex,
      highlights: quadsOfRange(page, start, start + length),
      context: contextOf(page.text, start, start + length),
    }))
    .filter(({ highlights }) => highlights.length > 0);
}

function contextOf(text: string, start: number, end: number): SearchHit["context"] {
  const between = (from: number, to: number) => text.slice(Math.max(0, from), to).replace(/\s+/g, " ");
  return {
    before: between(start - contextLength, start),
    termHit: between(start, end),
    after: between(end, end + contextLength),
  };
}
