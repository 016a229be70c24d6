import { readTextOfPage } from "#viewer/pages";
import { describeFailure, type PageText, vLogger } from "#viewer/services";
import {
  closeDocument,
  defineAction,
  defineSlice,
  epic,
  selectPublication,
  updatePublication,
  type ViewerStore,
} from "#viewer/store";
import { awaitMarkups } from "#viewer/ui";
import type { ComparedPage, TextChange } from "./text-changes.ts";

interface Comparison {
  mode: "text" | "graphical";
  /** The earlier and the later document. Both are open, the shorter one as a companion. */
  pids: [first: string, second: string];
}

interface CompareState {
  comparison?: Comparison;
  /** Undefined while the texts are being compared. */
  changes?: TextChange[];
  failure?: string;
  selectedChange: number;
}

export const startCompare = defineAction<{ comparison: Comparison }>("compare/START");
const setOutcome = defineAction<{ changes?: TextChange[]; failure?: string }>("compare/SET_OUTCOME");
export const selectChange = defineAction<{ position: number }>("compare/SELECT_CHANGE");

const initial: CompareState = { selectedChange: -1 };

export const compare = defineSlice("compare", initial, (on) => {
  on(startCompare, (_, { comparison }) => ({ ...initial, comparison }));
  on(setOutcome, (state, { changes, failure }) => ({ ...state, changes, failure }));
  on(selectChange, (state, { position }) => ({ ...state, selectedChange: position }));
  on(closeDocument, () => initial);
});

export const compareEpics = [
  // The two passages of a change stand beside each other, also after pages that only one document has.
  epic(selectChange, ({ position }, { getState, dispatch }) => {
    const { comparison, changes } = compare.select(getState());
    const pages = changes?.[position]?.pages;
    if (!comparison || !pages) return;
    const companion = selectPublication(getState(), comparison.pids[0])?.isCompanion ? 0 : 1;
    const firstRow = pages[(1 - companion) as 0 | 1] - pages[companion];
    dispatch(updatePublication({ pid: comparison.pids[companion], changes: { firstRow } }));
  }),
  epic(startCompare, async ({ comparison: { mode, pids } }, store) => {
    if (mode !== "text") return;
    const signal = store.documentSignal();
    try {
      const [{ findTextChanges }, first, second] = await Promise.all([
        import("./text-changes.ts"),
        readAllText(store, pids[0], signal),
        readAllText(store, pids[1], signal),
      ]);
      signal.throwIfAborted();
      const changes = findTextChanges(first, second);
      store.dispatch(
        setOutcome(changes ? { changes } : { failure: store.intl.formatMessage("Compare.tooDifferent") }),
      );
    } catch (error) {
      if (signal.aborted) return;
      vLogger.error("compareFailure", error);
      store.dispatch(setOutcome({ failure: describeFailure(error) }));
    }
  }),
];

/** Pages of each document that are read at a time. Browsers send six requests at once. */
const batchSize = 3;

/** Without text there would be no changes, and that would read as "the same". */
async function readAllText(store: ViewerStore, pid: string, signal: AbortSignal): Promise<ComparedPage[]> {
  const { pageCount = 0, artifacts, source } = selectPublication(store.getState(), pid) ?? {};
  const pages: PageText[] = [];
  for (let start = 0; artifacts?.text && start < pageCount; start += batchSize) {
    const batch = Array.from({ length: Math.min(batchSize, pageCount - start) }, (_, n) =>
      readTextOfPage(store, { pid, index: start + n }, signal),
    );
    pages.push(...(await Promise.all(batch)));
  }
  if (pages.every(({ text }) => text === ""))
    throw new Error(store.intl.formatMessage("Compare.noText", { name: source?.filenameHint || pid }));
  const features = await awaitMarkups(store, pid);
  return pages.map((page, index) => ({
    ...page,
    shownText: features?.coverText(store.getState(), { pid, index }, page) ?? page.text,
  }));
}
