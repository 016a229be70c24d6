import { identity } from "#base/matrix";
import { findTerm } from "#viewer/search";
import { describeFailure } from "#viewer/services";
import { addNotification, selectPublication, type ViewerStore } from "#viewer/store";
import { boundingBox } from "../model/geometry.ts";
import type { Markup } from "../model/markup.ts";
import { drawing } from "./drawing.ts";
import { addMarkups } from "./markups.ts";
import { newMarkup } from "./new-markup.ts";

/** Redacts every hit of a term, and tells the user how that went. */
export async function redactSearchTerm(store: ViewerStore, term: string, pid: string): Promise<void> {
  const { dispatch, getState, intl } = store;
  const signal = store.documentSignal();
  try {
    const markups = await redactSearchHits(store, term, pid, signal);
    if (signal.aborted || !selectPublication(getState(), pid)) return;
    const count = markups.length;
    if (count > 0) dispatch(addMarkups({ markups }));
    const message = intl.formatMessage(count > 0 ? "redaction.done" : "redaction.noHits", { term, count });
    dispatch(addNotification(count > 0 ? "success" : "warning", message));
  } catch (error) {
    if (signal.aborted) return;
    dispatch(
      addNotification("error", intl.formatMessage("redaction.failed", { term }), describeFailure(error)),
    );
  }
}

/** One redaction for each hit, with the properties of the drawing tool. Rejects when the search fails. */
async function redactSearchHits(
  store: ViewerStore,
  term: string,
  pid: string,
  signal: AbortSignal,
): Promise<Markup[]> {
  const { toolProperties } = drawing.select(store.getState());
  const unsearched: number[] = [];
  const hits = await findTerm(store, pid, term, signal, (index) => unsearched.push(index + 1));
  if (unsearched.length > 0 && !signal.aborted) {
    const message = store.intl.formatMessage("redaction.unsearched", { count: unsearched.length });
    store.dispatch(addNotification("warning", message, unsearched.join(", ")));
  }
  return hits.map(({ pageIndex: index, highlights }) => {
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
