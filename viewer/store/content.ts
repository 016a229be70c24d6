import type { JsonRecord } from "#base/json";
import { type PageRef, type Publication, standardPage, type WorldBox } from "#viewer/services";
import { closeDocument, defineAction, defineSlice, omit, type ViewerState } from "./actions.ts";

/** An open document. */
export interface OpenPublication extends Publication {
  /** The record as the service gave it. */
  record: JsonRecord;
  /** The host's name for the document's markups. */
  markupId?: string;
  /** Rendered in the page, without the publication service. */
  isClientSide?: boolean;
  /** Its pages aren't in the page list: a comparison shows them with those of another document. */
  isCompanion?: boolean;
  /** Of a companion: the position in the page list beside which its first page shows. 0 by default. */
  firstRow?: number;
  retried?: boolean;
  /** Where the document is downloaded from, when that isn't its source. */
  altSource?: string;
}

export type IssueType = "documentLoading" | "documentError" | "noPreview" | "noContent";

/** Why no pages show. */
export interface ContentStatus {
  issueType: IssueType;
  /** May hold markup. */
  message?: string;
  docInfo?: {
    pid?: string;
    title?: string;
    version?: string | number;
    downloadUrl?: string;
    alternate?: { url: string; text: string };
  };
}

interface ContentState {
  pids: string[];
  byPid: Record<string, OpenPublication>;
  /** The pages of all documents, in display order. */
  pageList: PageRef[];
  /** What the host reports in place of a document. */
  status?: ContentStatus;
}

/** Opens a document after those that are open, or replaces the record of an open one. */
export const addPublication = defineAction<{ publication: OpenPublication }>("content/ADD_PUBLICATION");
export const updatePublication = defineAction<{ pid: string; changes: Partial<OpenPublication> }>(
  "content/UPDATE_PUBLICATION",
);
export const removePublication = defineAction<{ pid: string }>("content/REMOVE_PUBLICATION");
export const setPageBox = defineAction<PageRef & { box: WorldBox }>("content/SET_PAGE_BOX");
export const setContentStatus = defineAction<{ status?: ContentStatus }>("content/SET_STATUS");
/** Publishes the active publication's source again, or reads a publication that couldn't be read again. */
export const retryPublication = defineAction("content/RETRY");
/** Without a `url`, downloads the active publication. */
export const download = defineAction<{ url?: string; fileName?: string }>("content/DOWNLOAD");

const initialContent: ContentState = { pids: [], byPid: {}, pageList: [] };

export const content = defineSlice("content", initialContent, (on) => {
  on(addPublication, ({ pids, byPid }, { publication }) =>
    withPageList(publication.isCompanion ? pids : [...new Set([...pids, publication.id])], {
      ...byPid,
      [publication.id]: publication,
    }),
  );
  on(updatePublication, (state, { pid, changes }) => {
    const publication = state.byPid[pid];
    return publication
      ? withPageList(state.pids, { ...state.byPid, [pid]: { ...publication, ...changes } })
      : state;
  });
  on(removePublication, ({ pids, byPid }, { pid }) =>
    withPageList(
      pids.filter((other) => other !== pid),
      omit(byPid, pid),
    ),
  );
  on(setPageBox, (state, { pid, index, box }) => {
    const publication = state.byPid[pid];
    if (!publication || publication.pageBoxes[index]) return state;
    const pageBoxes = Object.assign([...publication.pageBoxes], { [index]: box });
    return { ...state, byPid: { ...state.byPid, [pid]: { ...publication, pageBoxes } } };
  });
  on(setContentStatus, (state, { status }) => ({ ...state, status }));
  on(closeDocument, () => initialContent);
});

function withPageList(pids: string[], byPid: ContentState["byPid"]): ContentState {
  const pagesOf = (pid: string) =>
    Array.from({ length: byPid[pid]?.pageCount ?? 0 }, (_, index) => ({ pid, index }));
  return { pids, byPid, pageList: pids.flatMap(pagesOf) };
}

export const selectPublication = (state: ViewerState, pid: string | undefined): OpenPublication | undefined =>
  content.select(state).byPid[pid ?? ""];

export const selectPageList = (state: ViewerState): PageRef[] => content.select(state).pageList;

/** The page's position in the page list, or -1. A companion's page has that of the page beside it. */
export function selectPagePosition(state: ViewerState, { pid, index }: PageRef): number {
  const { pids, byPid } = content.select(state);
  if (!Number.isInteger(index) || index < 0 || index >= (byPid[pid]?.pageCount ?? 0)) return -1;
  if (byPid[pid]?.isCompanion) return Math.max(-1, index + (byPid[pid].firstRow ?? 0));
  return pids.slice(0, pids.indexOf(pid)).reduce((sum, other) => sum + (byPid[other]?.pageCount ?? 0), index);
}

/** Until a page's own size is known, it has that of the document's first page. */
export const pageBoxOf = (publication: Publication | undefined, index: number): WorldBox =>
  publication?.pageBoxes[index] ?? publication?.pageBoxes[0] ?? standardPage;

export const selectPageBox = (state: ViewerState, { pid, index }: PageRef): WorldBox =>
  pageBoxOf(selectPublication(state, pid), index);

/** The `source` under which the markup service keeps a publication's markups. */
export const selectMarkupSource = (state: ViewerState, pid: string): string =>
  selectPublication(state, pid)?.markupId || pid;

/** Whether documents have layers. The publication service offers none to switch. */
export const layers = defineSlice<{ enabled: boolean; byPid: Record<string, { docHasLayers: boolean }> }>(
  "layers",
  { enabled: true, byPid: {} },
  (on) => on(closeDocument, (state) => ({ ...state, byPid: {} })),
);

export const bookmarks = defineSlice<{ byPid: Record<string, unknown[]> }>("bookmarks", { byPid: {} }, (on) =>
  on(closeDocument, () => ({ byPid: {} })),
);
