import type { Point } from "#base/matrix";
import { type PageRef, type PageText, pageKey, parsePageKey } from "#viewer/services";
import { closeDocument, defineAction, defineSlice, omit, type ViewerState } from "./actions.ts";
import { attachPageStyles, type StyledSvg, scalePageStrokes } from "./stroke-widths.ts";

export { defaultStyleText } from "./stroke-widths.ts";

/** Elements of a page that stand for something, and the records of what they stand for, by reference id. */
export interface PageHotspots {
  hotspots: { id: string; referenceId: string }[];
  links: Record<string, { label: string; type: number; uri: string }>;
  redlineMetadata: Record<string, { author: string; packedTime: number }>;
  attributeLists: Record<string, string[]>;
}

export interface ShownHotspot {
  page: PageRef;
  id: string;
  position: Point;
  kind: "wytlink" | "wytRedlineElementMetadata" | "attributelist";
}

/** A picture that is drawn anew for each canvas and for each size. */
export interface DrawnPicture {
  /** At most about `pixels` across. */
  draw(pixels: number): Promise<ImageBitmap>;
}

interface PagePicture {
  /** Lies below the page's SVG. A text is an image file in base64. */
  picture?: string | DrawnPicture;
  /** The resolution that was asked for, of a text. */
  dpi?: number;
}

export interface PageRecord {
  fullcolor?: StyledSvg & PagePicture;
  /** Why the page couldn't be loaded. */
  failure?: unknown;
  text?: PageText;
  hotspots?: PageHotspots;
}

/** For the pages of one document that have a background rule. */
export interface PageStyles {
  backgroundColor?: string;
  /** Turns black white on "#010101", and white black on "#fefefe". */
  contrast?: boolean;
}

interface SvgState {
  byPid: Record<string, { byPage: Record<string, PageRecord> }>;
  /** The loads in progress. */
  requests: string[];
  /** The keys of the pages held, least recently used first. The binder's first page stays in front. */
  pagesLoaded: string[];
  stylesByPid: Record<string, PageStyles>;
  shownHotspot?: ShownHotspot;
}

type PageRequest = PageRef & { format: string };
type PagePayload = ({ format: "fullcolor"; svg: string } & PagePicture) | { format: "failure"; svg: unknown };

export const storePage = defineAction<PageRef & PagePayload & { firstBinderPid?: string }>("svg/STORE_PAGE");
export const addPageRequest = defineAction<PageRequest>("svg/ADD_REQUEST");
export const removePageRequest = defineAction<PageRequest>("svg/REMOVE_REQUEST");
export const touchPage = defineAction<PageRef>("svg/TOUCH_PAGE");
export const unloadPages = defineAction<{ pageKeys: string[] }>("svg/UNLOAD_PAGES");
export const setPageText = defineAction<PageRef & { text: PageText }>("svg/SET_PAGE_TEXT");
export const setPageHotspots = defineAction<PageRef & { hotspots: PageHotspots }>("svg/SET_PAGE_HOTSPOTS");
export const scaleStrokes = defineAction<PageRef & { scale: number; minimumLineThickness: number }>(
  "svg/SCALE_PAGE_STROKES",
);
export const setPageStyles = defineAction<{ pid: string; styles: PageStyles }>("svg/SET_STYLES");
export const showHotspot = defineAction<{ hotspot: ShownHotspot }>("app/SHOW_HOTSPOT");
export const hideHotspot = defineAction("app/HIDE_HOTSPOT");

const initial: SvgState = { byPid: {}, requests: [], pagesLoaded: [], stylesByPid: {} };

const requestKey = (request: PageRequest) => `${pageKey(request)}:${request.format}`;
const without = (keys: string[], key: string) => keys.filter((other) => other !== key);

function withPage(state: SvgState, { pid, index }: PageRef, changes: PageRecord): SvgState {
  const byPage = state.byPid[pid]?.byPage;
  const page = { ...byPage?.[index], ...changes };
  return { ...state, byPid: { ...state.byPid, [pid]: { byPage: { ...byPage, [index]: page } } } };
}

export const svg = defineSlice("svg", initial, (on) => {
  on(storePage, (state, action) => {
    const key = pageKey(action);
    const others = without(state.pagesLoaded, key);
    const data =
      action.format === "failure"
        ? action.svg
        : attachPageStyles({ svg: action.svg, picture: action.picture, dpi: action.dpi });
    return {
      ...withPage(state, action, { [action.format]: data }),
      pagesLoaded: key === `${action.firstBinderPid}-0` ? [key, ...others] : [...others, key],
    };
  });
  on(addPageRequest, (state, request) => ({
    ...state,
    requests: [...new Set([...state.requests, requestKey(request)])],
  }));
  on(removePageRequest, (state, request) => ({
    ...state,
    requests: without(state.requests, requestKey(request)),
  }));
  on(touchPage, (state, page) =>
    !page.pid || state.pagesLoaded[0] === pageKey(page)
      ? state
      : { ...state, pagesLoaded: [...without(state.pagesLoaded, pageKey(page)), pageKey(page)] },
  );
  on(unloadPages, (state, { pageKeys }) => ({
    ...state,
    byPid: withoutPages(state.byPid, pageKeys),
    pagesLoaded: state.pagesLoaded.filter((key) => !pageKeys.includes(key)),
  }));
  on(setPageText, (state, action) =>
    state.byPid[action.pid] ? withPage(state, action, { text: action.text }) : state,
  );
  on(setPageHotspots, (state, action) =>
    state.byPid[action.pid] ? withPage(state, action, { hotspots: action.hotspots }) : state,
  );
  on(scaleStrokes, (state, action) => {
    const data = state.byPid[action.pid]?.byPage[action.index]?.fullcolor;
    const fullcolor = data && scalePageStrokes(data, action.scale, action.minimumLineThickness);
    return fullcolor === data ? state : withPage(state, action, { fullcolor });
  });
  on(setPageStyles, (state, { pid, styles }) => ({
    ...state,
    stylesByPid: { ...state.stylesByPid, [pid]: { ...state.stylesByPid[pid], ...styles } },
  }));
  on(showHotspot, (state, { hotspot }) => ({ ...state, shownHotspot: hotspot }));
  on(hideHotspot, (state) => ({ ...state, shownHotspot: undefined }));
  on(closeDocument, () => initial);
});

/** Removes pages from a record of documents. Keys of other documents are ignored. */
export function withoutPages<Held extends { byPage: Record<string, unknown> }>(
  byPid: Record<string, Held>,
  pageKeys: string[],
): Record<string, Held> {
  const rest = { ...byPid };
  for (const { pid, index } of pageKeys.map(parsePageKey)) {
    const held = rest[pid];
    if (held) rest[pid] = { ...held, byPage: omit(held.byPage, index) };
  }
  return rest;
}

export const selectPage = (state: ViewerState, { pid, index }: PageRef): PageRecord | undefined =>
  svg.select(state).byPid[pid]?.byPage[index];

/** Loaded for the pages that show, once the view rests. */
export const selectPageText = (state: ViewerState, page: PageRef): PageText | undefined =>
  selectPage(state, page)?.text;
