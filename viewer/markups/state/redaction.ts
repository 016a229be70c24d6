import { newId } from "#base/id";
import { identity, type Point } from "#base/matrix";
import { readPlainTextOfPage, readTextOfPage } from "#viewer/pages";
import {
  findExpression,
  findMissed,
  findTerm,
  hasPartsOf,
  hitsOf,
  isReadable,
  isRightToLeft,
  isSplit,
  readablePattern,
} from "#viewer/search";
import { describeFailure, type PageRef, type PageText, type Quad, rangeOfQuads } from "#viewer/services";
import {
  addNotification,
  clearNotification,
  defineAction,
  epic,
  type Notification,
  type SearchHit,
  selectPublication,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { between, boundingBox, boxAround, overlaps } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { areasOf } from "../render/text.ts";
import { flatten } from "../tools/groups.ts";
import { outlineOf } from "../tools/registry.ts";
import { drawing } from "./drawing.ts";
import { addMarkups, selectPageMarkups, selectStoredForms } from "./markups.ts";
import { newMarkup } from "./new-markup.ts";

/** The redactions among a page's markups, also those in groups. */
export const redactionsAmong = (pageMarkups: Markup[]): Markup[] =>
  flatten(pageMarkups).filter(({ type, draftStampId }) => type === "redaction" && !draftStampId);

const redactedLists = new WeakMap<Markup[], boolean>();

/** Whether a page has redactions, or had any when it was last saved. Pages ask at each change of the store. */
export function isRedacted(state: ViewerState, page: PageRef): boolean {
  const shown = selectPageMarkups(state, page);
  const isShownSo = redactedLists.get(shown) ?? redactionsAmong(shown).length > 0;
  redactedLists.set(shown, isShownSo);
  return isShownSo || redactionsAmong(selectStoredForms(state, page)).length > 0;
}

/** Whether a redaction covers a part of the area, which is in world units. */
export const coversPartOf = (state: ViewerState, page: PageRef, area: Point[]): boolean =>
  redactionsAmong(selectPageMarkups(state, page))
    .flatMap(areasOf)
    .some((covered) => overlaps(boxAround(covered), boxAround(area)));

const coveredTexts = new WeakMap<PageText, { pageMarkups: Markup[]; covered: string }>();

/** Computes once for each version of the page's markups. */
export function coverText(state: ViewerState, page: PageRef, text: PageText): string {
  const pageMarkups = selectPageMarkups(state, page);
  const known = coveredTexts.get(text);
  if (known?.pageMarkups === pageMarkups) return known.covered;
  const boxes = redactionsAmong(pageMarkups).flatMap(areasOf).map(boxAround);
  const isCovered = ({ ll, ur }: Quad) => boxes.some((box) => isInside(box, between(ll, ur)));
  const cover = (character: string, offset: number) => {
    const quad = text.quads[offset];
    return quad && isCovered(quad) ? "█".repeat(character.length) : character;
  };
  const covered = boxes.length > 0 ? text.text.replace(/./gsu, cover) : text.text;
  coveredTexts.set(text, { pageMarkups, covered });
  return covered;
}

const cancelSearch = defineAction<{ controller: AbortController }>("markups/CANCEL_REDACTION_SEARCH");

export const redactionEpics = [epic(cancelSearch, ({ controller }) => controller.abort())];

/** The searches that are still to redact what they find. */
const searches = new WeakMap<ViewerStore, { pid: string; end: Promise<void> }[]>();

/** Waits until all that is being searched for in a document is redacted. Rejects if a search fails. */
export const awaitRedactions = (store: ViewerStore, pid: string): Promise<unknown> =>
  Promise.all(searches.get(store)?.flatMap((search) => (search.pid === pid ? search.end : [])) ?? []);

/**
 * Redacts every hit of a term, and reads the pages again to see whether that has covered it everywhere. Tells the user how
 * that went.
 */
export async function redactSearchTerm(store: ViewerStore, term: string, pid: string): Promise<void> {
  const search = { pid, end: redactEverywhere(store, term, pid) };
  const others = () => searches.get(store)?.filter((other) => other !== search) ?? [];
  searches.set(store, [...others(), search]);
  await search.end.catch(() => undefined);
  searches.set(store, others());
}

/** Rejects if the search fails or is canceled, once the user was told. */
async function redactEverywhere(store: ViewerStore, term: string, pid: string): Promise<void> {
  const { dispatch, getState, intl } = store;
  const [id, controller, documentSignal] = [newId(), new AbortController(), store.documentSignal()];
  const signal = AbortSignal.any([controller.signal, documentSignal]);
  const cancelOpAction = cancelSearch({ controller });
  const message = `${intl.formatMessage("redaction.searching")} ${term}`;
  dispatch(addNotification("progress", message, { id, cancelOpAction }));
  // What was told of the term before, such as that it can still be read, may be mended.
  const told = { id: `redaction ${pid} ${term.toLowerCase()}` };
  dispatch(clearNotification(told));
  const tell = (status: Notification["status"], message: string, details?: string) => {
    dispatch(clearNotification(told));
    dispatch(addNotification(status, message, { ...told, details }));
  };
  try {
    const markups = await redactSearchHits(store, term, pid, signal);
    signal.throwIfAborted();
    if (!selectPublication(getState(), pid)) return;
    const added = markups.filter((markup) => !isRepeated(getState(), markup));
    if (added.length > 0) dispatch(addMarkups({ markups: added }));
    const { left, missed } = await findUncovered(store, term, pid, signal);
    signal.throwIfAborted();
    const count = markups.length + missed;
    const result = left.length > 0 ? "left" : count > 0 ? "done" : "noHits";
    tell(
      result === "done" ? "success" : "warning",
      intl.formatMessage(`redaction.${result}`, { term, count, pages: listPages(left) }),
    );
  } catch (error) {
    if (documentSignal.aborted) return;
    const [status, outcome, details] = signal.aborted
      ? (["warning", "canceled", undefined] as const)
      : (["error", "failed", describeFailure(error)] as const);
    const message = intl.formatMessage(`redaction.${outcome}`, { term });
    tell(status, message, details);
    throw new Error(message);
  } finally {
    dispatch(clearNotification({ id }));
  }
}

/** Whether its page has the same redaction already. A second one would stay when the user deletes the first. */
const isRepeated = (state: ViewerState, markup: Markup): boolean =>
  redactionsAmong(selectPageMarkups(state, { pid: markup.pid, index: markup.index ?? 0 })).some(
    (other) => lookOf(other) === lookOf(markup),
  );

const lookOf = ({ rectangles, adds, redactionColor, reasons }: Markup): string =>
  JSON.stringify([rectangles, adds, redactionColor, reasons]);

/** The first of many are enough to begin with. */
const listPages = (pages: number[]): string =>
  pages.length > longestList ? `${pages.slice(0, longestList).join(", ")}, …` : pages.join(", ");

const longestList = 20;
/** Reading so many takes about a second. */
const manyPages = 50;

/**
 * Reads the pages again. Redacts what the search missed and is surely the term, and gives the numbers of the pages that may
 * still show it, or can't be read.
 */
async function findUncovered(
  store: ViewerStore,
  term: string,
  pid: string,
  signal: AbortSignal,
): Promise<{ left: number[]; missed: number }> {
  const { isClientSide, pageCount = 0 } = selectPublication(store.getState(), pid) ?? {};
  let missed = 0;
  const texts: string[] = [];
  async function isUncovered(page: PageRef): Promise<boolean> {
    // The places of the characters take longer to read.
    if (isClientSide && !isRightToLeft(term)) {
      const text = await readPlainTextOfPage(store, page, signal);
      texts[page.index] = text;
      if (!isReadable({ text }, text, term) && !hasPartsOf(text, term)) return false;
    }
    const text = await readTextOfPage(store, page, signal);
    const boxes = redactionsAmong(selectPageMarkups(store.getState(), page)).flatMap(areasOf).map(boxAround);
    const hits = hitsOf(text, findMissed(text.text, term), page).filter(({ highlights }) =>
      highlights.some(
        ({ ll, ur }) => ![ll, ur].every((corner) => boxes.some((box) => isInside(box, corner))),
      ),
    );
    if (hits.length > 0 && !signal.aborted)
      store.dispatch(addMarkups({ markups: redactionsOf(store, hits) }));
    missed += hits.length;
    texts[page.index] = text.text;
    return isReadable(text, coverText(store.getState(), page, text), term);
  }
  const all = Array.from({ length: pageCount }, (_, index) => index);
  const pages = isClientSide ? all : await findPagesToRead(store, term, pid, all, signal);
  // A client-side document is read by one worker, which reads ahead.
  const readers = Array.from({ length: isClientSide ? 1 : 4 });
  const indexes = pages.values();
  const left: number[] = [];
  await Promise.all(
    readers.map(async () => {
      for (const index of indexes)
        if (!signal.aborted && (await isUncovered({ pid, index }).catch(() => true))) left.push(index + 1);
    }),
  );
  const readCovered = async (index: number) =>
    coverText(store.getState(), { pid, index }, await readTextOfPage(store, { pid, index }, signal));
  const isSplitUncovered = async (index: number) =>
    isSplit(await readCovered(index), await readCovered(index + 1), term);
  for (const [index, text = ""] of texts.entries())
    if (
      isSplit(text, texts[index + 1] ?? "", term) &&
      !left.includes(index + 1) &&
      (await isSplitUncovered(index).catch(() => true))
    )
      left.push(index + 1);
  for (const index of all)
    if (!left.includes(index + 1) && isWritten(store.getState(), { pid, index }, term)) left.push(index + 1);
  return { left: left.sort((one, other) => one - other), missed };
}

/** Whether a markup shows the term: exports keep its text, unless a redaction covers it. */
const isWritten = (state: ViewerState, page: PageRef, term: string): boolean => {
  const boxes = redactionsAmong(selectPageMarkups(state, page)).flatMap(areasOf).map(boxAround);
  const isCovered = (markup: Markup) =>
    boxes.some((box) => outlineOf(markup).every((point) => isInside(box, point)));
  return flatten(selectPageMarkups(state, page)).some(
    (markup) => isReadable({ text: markup.text ?? "" }, markup.text ?? "", term) && !isCovered(markup),
  );
};

/**
 * The texts of a publication's pages are large. So of a long one, its service tells where the term may show, and some of
 * the redacted pages are enough to see whether redactions lie over their text.
 */
async function findPagesToRead(
  store: ViewerStore,
  term: string,
  pid: string,
  all: number[],
  signal: AbortSignal,
): Promise<number[]> {
  if (all.length <= manyPages || isRightToLeft(term)) return all;
  const hits = await findExpression(store, pid, readablePattern(term), signal).catch(() => undefined);
  if (!hits) return all;
  const areasAt = (index: number) =>
    redactionsAmong(selectPageMarkups(store.getState(), { pid, index })).flatMap(areasOf).map(boxAround);
  const uncovered = hits.filter(({ pageIndex, highlights }) => {
    const boxes = areasAt(pageIndex);
    return !highlights.flatMap(pointsAlong).every((point) => boxes.some((box) => isInside(box, point)));
  });
  const redacted = all.filter((index) => areasAt(index).length > 0);
  // A term may go on on the next page.
  const found = uncovered.flatMap(({ pageIndex }) => [pageIndex, pageIndex + 1]);
  return [...new Set([...found, ...redacted.slice(0, manyPages)])].filter((index) => index < all.length);
}

/** Points in the middle of a line of text, closer than its letters. */
function pointsAlong({ ll, lr, ur, ul }: Quad): Point[] {
  const [start, end] = [between(ll, ul), between(lr, ur)];
  const count =
    4 * Math.ceil(Math.hypot(end.x - start.x, end.y - start.y) / Math.hypot(ul.x - ll.x, ul.y - ll.y) || 1);
  return Array.from({ length: count }, (_, position) => between(start, end, (position + 0.5) / count));
}

const isInside = ({ ll, ur }: ReturnType<typeof boxAround>, { x, y }: Point): boolean =>
  x >= ll.x && x <= ur.x && y >= ll.y && y <= ur.y;

/** What redactions by search cover, in any session. No page of an export should show it. */
export async function redactedTerms(store: ViewerStore, pid: string, signal: AbortSignal): Promise<string[]> {
  const terms = new Set<string>();
  const { pageCount = 0 } = selectPublication(store.getState(), pid) ?? {};
  for (const index of Array.from({ length: pageCount }).keys()) {
    const page = { pid, index };
    const found = redactionsAmong(selectPageMarkups(store.getState(), page)).filter(isFromSearch);
    const text = found.length > 0 ? await readTextOfPage(store, page, signal) : undefined;
    for (const { rectangles = [] } of text ? found : []) {
      const quads = rectangles.flatMap(([ll, lr, ur, ul]) =>
        ll && lr && ur && ul ? { ll, lr, ur, ul } : [],
      );
      terms.add(text?.text.slice(...rangeOfQuads(text, quads)).toLowerCase() ?? "");
    }
  }
  return [...terms].filter((term) => term.trim().length > 1);
}

/** Only these have each area in both lists. */
const isFromSearch = ({ rectangles = [], adds = [] }: Markup) =>
  rectangles.length > 0 && JSON.stringify(rectangles) === JSON.stringify(adds);

/** One redaction for each hit. Rejects when the search fails. */
async function redactSearchHits(
  store: ViewerStore,
  term: string,
  pid: string,
  signal: AbortSignal,
): Promise<Markup[]> {
  const unread: number[] = [];
  const hits = await findTerm(store, pid, term, signal, (index) => unread.push(index + 1));
  if (unread.length > 0 && !signal.aborted) {
    const message = store.intl.formatMessage("redaction.unsearched", { pages: listPages(unread) });
    const details = unread.length > longestList ? unread.join(", ") : undefined;
    store.dispatch(addNotification("warning", message, { details }));
  }
  return redactionsOf(store, hits);
}

/** With the properties of the drawing tool. */
function redactionsOf(store: ViewerStore, hits: SearchHit[]): Markup[] {
  const { toolProperties } = drawing.select(store.getState());
  return hits.map(({ pid, pageIndex: index, highlights }) => {
    const rectangles = highlights.map(({ ll, lr, ur, ul }) => [ll, lr, ur, ul]);
    return {
      ...newMarkup(store.getState(), "redaction", { pid, index }, toolProperties),
      matrix: identity,
      points: boundingBox(rectangles.flat()),
      rectangles,
      adds: [...rectangles],
    };
  });
}
