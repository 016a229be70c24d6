import { readList, readNumber, readRecord, readText } from "#base/json";
import { readClientPageText, readClientPlainText, renderClientPage } from "#viewer/csr";
import {
  artifactUrl,
  boxOfSize,
  type PageRef,
  type PageText,
  pageKey,
  parsePageKey,
  readPageText,
  rotatedSize,
  type Size,
  vLogger,
  type WorldBox,
} from "#viewer/services";
import {
  addPageRequest,
  closeDocument,
  content,
  type DrawnPicture,
  defineAction,
  type Epic,
  epic,
  type PageHotspots,
  removePageRequest,
  reset,
  selectPage,
  selectPageBox,
  selectPublication,
  selectTokenHeaders,
  setCustomHeaders,
  setPageBox,
  setPageHotspots,
  setPageText,
  storePage,
  svg,
  touchPage,
  unloadPages,
  updatePublication,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { extractPicture, pictureWorker } from "./page-picture.tsx";

/** The pages in and near the viewport of one view, the most urgent first, and the device pixels per world unit. */
export const showPages = defineAction<{ view: string; pages: PageRef[]; scale: number }>("svg/SHOW_PAGES");

const [defaultDpi, resolutions] = [150, [48, 150, 300, 600]];
const maxPixels = 20_000_000;
/** Loads in flight, of pictures and of texts. A text may need OCR, and must not hold up the pictures. */
const maxLoads = { fullcolor: 4, text: 1 };
/** Pages that are held beside those that show. */
const sparePages = 12;
/** Milliseconds for which the views must rest. A page that only passes by needs no text, which is costly to read. */
const textDelay = 300;

type Format = keyof typeof maxLoads;

/** Loads what the shown pages lack, cancels the loads of others, and unloads the least recently used pages. */
export function pageLoadingEpics(): Epic[] {
  const views = new Map<string, { page: PageRef; scale: number }[]>();
  const loads: Record<Format, Map<string, AbortController>> = { fullcolor: new Map(), text: new Map() };
  /** The pages whose text couldn't be read since the views last moved. */
  const failedTexts = new Set<string>();
  /** Runs while the views move. */
  let restTimer: ReturnType<typeof setTimeout> | undefined;

  function update(store: ViewerStore) {
    const state = store.getState();
    const shown = [...views.values()].flat();
    const keys = new Set(shown.map(({ page }) => pageKey(page)));
    for (const [key, load] of [...loads.fullcolor, ...loads.text]) if (!keys.has(key)) load.abort();
    for (const { page, scale } of shown) {
      const { fullcolor, failure, text } = selectPage(state, page) ?? {};
      const dpi = resolutionFor(selectPageBox(state, page), scale);
      const isSharp = fullcolor && ((fullcolor.dpi ?? dpi) >= dpi || !fullcolor.picture);
      if (!isSharp && failure === undefined)
        start(store, page, "fullcolor", (signal) => loadPicture(store, page, { dpi, scale }, signal));
      else if (fullcolor && !text && restTimer === undefined && !failedTexts.has(pageKey(page)))
        start(store, page, "text", async (signal) => {
          if (!(await loadText(store, page, signal))) failedTexts.add(pageKey(page));
        });
    }
    const unused = svg.select(state).pagesLoaded.filter((key, position) => position > 0 && !keys.has(key));
    // A page that has failed is asked for again when it comes back into view.
    const pageKeys = [...unused.slice(0, -sparePages), ...failedPages(state).filter((key) => !keys.has(key))];
    if (pageKeys.length > 0) store.dispatch(unloadPages({ pageKeys }));
  }

  async function start(
    store: ViewerStore,
    page: PageRef,
    format: Format,
    load: (signal: AbortSignal) => Promise<void>,
  ) {
    const [running, key] = [loads[format], pageKey(page)];
    if (running.has(key) || running.size >= maxLoads[format] || !isAvailable(store, page)) return;
    const controller = new AbortController();
    running.set(key, controller);
    store.dispatch(addPageRequest({ ...page, format }));
    await load(controller.signal);
    running.delete(key);
    store.dispatch(removePageRequest({ ...page, format }));
  }

  return [
    epic(showPages, ({ view, pages, scale }, store) => {
      if (pages.length === 0) views.delete(view);
      else
        views.set(
          view,
          pages.map((page) => ({ page, scale })),
        );
      for (const page of pages) if (selectPage(store.getState(), page)) store.dispatch(touchPage(page));
      failedTexts.clear();
      clearTimeout(restTimer);
      restTimer = setTimeout(() => {
        restTimer = undefined;
        update(store);
      }, textDelay);
    }),
    epic([closeDocument, reset], () => {
      views.clear();
      for (const load of [...loads.fullcolor.values(), ...loads.text.values()]) load.abort();
    }),
    // An expired token may have been the reason.
    epic(setCustomHeaders, (_, { dispatch, getState }) => {
      failedTexts.clear();
      dispatch(unloadPages({ pageKeys: failedPages(getState()) }));
    }),
    epic([showPages, removePageRequest, unloadPages, updatePublication], (_, store) => update(store)),
  ];
}

const failedPages = (state: ViewerState): string[] =>
  svg.select(state).pagesLoaded.filter((key) => selectPage(state, parsePageKey(key))?.failure !== undefined);

/** A page's text, whether the page is held or not. Rejects when it can't be read. */
export async function readTextOfPage(
  store: ViewerStore,
  page: PageRef,
  signal: AbortSignal,
): Promise<PageText> {
  return selectPage(store.getState(), page)?.text ?? (await fetchText(store, page, signal)).text;
}

/** `readTextOfPage(…).text` of a client-side document, but faster where the page isn't held. */
export const readPlainTextOfPage = async (store: ViewerStore, page: PageRef, signal: AbortSignal) =>
  selectPage(store.getState(), page)?.text?.text ?? (await readClientPlainText(store, page, signal));

/** The lowest step of resolution that is about as fine as the screen, unless the picture would be too large. */
function resolutionFor(box: WorldBox, scale: number): number {
  const { width, height } = rotatedSize(box);
  const wanted = resolutions.find((dpi) => dpi * 1.1 >= scale * 72) ?? Math.max(...resolutions);
  return Math.min(wanted, Math.max(36, Math.floor(72 * Math.sqrt(maxPixels / (width * height)))));
}

function isAvailable({ getState }: ViewerStore, { pid, index }: PageRef): boolean {
  const publication = selectPublication(getState(), pid);
  if (!publication) return false;
  return (
    publication.isClientSide ||
    publication.status === "Failed" ||
    publication.status === "Complete" ||
    artifactUrl(publication, "pages", index) !== undefined
  );
}

/** The resolution for a picture that a service has, and the device pixels per world unit for one that is drawn here. */
interface Sharpness {
  dpi: number;
  scale: number;
}

async function loadPicture(store: ViewerStore, page: PageRef, sharpness: Sharpness, signal: AbortSignal) {
  const { dispatch, getState } = store;
  const firstBinderPid = content.select(getState()).pids[0];
  pictureWorker();
  try {
    const { svg: text, picture, hotspots } = await fetchPicture(store, page, sharpness, signal);
    signal.throwIfAborted();
    const { width, height } = sizeOfSvg(text);
    dispatch(setPageBox({ ...page, box: boxOfSize({ width, height }) }));
    dispatch(
      storePage({
        ...page,
        format: "fullcolor",
        ...(picture
          ? { svg: text, picture }
          : { ...extractPicture(text, { width, height }), dpi: sharpness.dpi }),
        firstBinderPid,
      }),
    );
    if (hotspots) dispatch(setPageHotspots({ ...page, hotspots }));
  } catch (error) {
    if (signal.aborted) return;
    vLogger.error("pageLoadFailure", { ...page, error });
    dispatch(storePage({ ...page, format: "failure", svg: error, firstBinderPid }));
  }
}

function sizeOfSvg(text: string): Size {
  const [, , width = 0, height = 0] =
    /<svg\b[^>]*\sviewBox="([^"]*)"/
      .exec(text)?.[1]
      ?.trim()
      .split(/[\s,]+/)
      .map(Number) ?? [];
  if (!(width > 0 && height > 0)) throw new Error("The page is no SVG with a view box");
  return { width, height };
}

/** A page's own size. If neither its publication nor an earlier load has told it, the page is loaded for it. */
export async function readPageBox(store: ViewerStore, page: PageRef, signal: AbortSignal): Promise<WorldBox> {
  const known = selectPublication(store.getState(), page.pid)?.pageBoxes[page.index];
  if (known) return known;
  const dpi = Math.min(...resolutions);
  return boxOfSize(sizeOfSvg((await fetchPicture(store, page, { dpi, scale: dpi / 72 }, signal)).svg));
}

async function fetchPicture(
  store: ViewerStore,
  page: PageRef,
  { dpi, scale }: Sharpness,
  signal: AbortSignal,
): Promise<{ svg: string; picture?: DrawnPicture; hotspots?: PageHotspots }> {
  const publication = selectPublication(store.getState(), page.pid);
  if (publication?.isClientSide) return renderClientPage(store, page, scale, signal);
  const address = publication && artifactUrl(publication, "pages", page.index);
  if (!address) throw new Error("The publication has no such page");
  const url = dpi === defaultDpi ? address : `${address}${address.includes("?") ? "&" : "?"}dpi=${dpi}`;
  const headers = selectTokenHeaders(store.getState(), url);
  return { svg: await store.axios$({ method: "GET", url, headers, responseType: "text", signal }) };
}

/** Resolves to false if the text can't be read. The page still shows. */
async function loadText(store: ViewerStore, page: PageRef, signal: AbortSignal): Promise<boolean> {
  try {
    const { text, hotspots } = await fetchText(store, page, signal);
    signal.throwIfAborted();
    store.dispatch(setPageText({ ...page, text }));
    if (hotspots?.hotspots.length) store.dispatch(setPageHotspots({ ...page, hotspots }));
  } catch (error) {
    if (signal.aborted) return true;
    vLogger.error("pageTextLoadFailure", { ...page, error });
    return false;
  }
  return true;
}

async function fetchText(
  store: ViewerStore,
  page: PageRef,
  signal: AbortSignal,
): Promise<{ text: PageText; hotspots?: PageHotspots }> {
  const publication = selectPublication(store.getState(), page.pid);
  if (publication?.isClientSide) return { text: await readClientPageText(store, page, signal) };
  const url = publication && artifactUrl(publication, "text", page.index);
  const answer =
    url &&
    (await store.axios$({ method: "GET", url, headers: selectTokenHeaders(store.getState(), url), signal }));
  if (url && !Array.isArray(readRecord(answer).lines))
    throw new Error(store.intl.formatMessage("unreadableAnswer"));
  return { text: readPageText(answer), hotspots: readHotspots(answer) };
}

function readHotspots(answer: unknown): PageHotspots {
  const { hotspots, links, redlineMetadata, attributeLists } = readRecord(answer);
  const readAll = <Entry>(records: unknown, read: (record: unknown) => Entry) =>
    Object.fromEntries(Object.entries(readRecord(records)).map(([id, record]) => [id, read(record)]));
  return {
    hotspots: readList(hotspots)
      .map(readRecord)
      .map(({ id, referenceId }) => ({ id: readText(id), referenceId: readText(referenceId) })),
    links: readAll(links, (link) => {
      const { label, type, uri } = readRecord(link);
      return { label: readText(label), type: Number(type), uri: readText(uri) };
    }),
    redlineMetadata: readAll(redlineMetadata, (metadata) => {
      const { author, packedTime } = readRecord(metadata);
      return { author: readText(author), packedTime: readNumber(packedTime) ?? 0 };
    }),
    attributeLists: readAll(attributeLists, (list) => readList(list).map(readText)),
  };
}
