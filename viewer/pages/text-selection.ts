import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { newId } from "#base/id";
import { isSameJson } from "#base/json";
import type { Point } from "#base/matrix";
import { describeFailure, type PageRef, type PageText } from "#viewer/services";
import {
  addNotification,
  clearNotification,
  selectPage,
  selectPublication,
  type ViewerStore,
} from "#viewer/store";
import {
  awaitMarkups,
  loadedMarkupFeatures,
  markupStatusOf,
  useShadowRoot,
  useViewerShortcuts,
  useViewerStore,
} from "#viewer/ui";
import { readPlainTextOfPage, readTextOfPage } from "./page-loading.ts";

const fields = "input, textarea, select, [contenteditable]";
const words = ".qv-ny-text-layer span";
/** What is pressed beside the words. */
export const paper = ".qv-SvgPage, .qv-ny-text-layer";
/** Pages that are read at a time. */
const batchSize = 6;
/** Milliseconds after which a copy that still reads pages says so. */
const noticeDelay = 300;

interface Boundary {
  node: Node;
  offset: number;
}

/** An end is undefined if it lies beside the pages. */
interface Selected {
  start?: Boundary;
  end?: Boundary;
}

/** Pages in reading order, and the letters before the selected text in the first, and up to its end in the last. */
interface SelectedText {
  pages: PageRef[];
  start: number;
  end: number;
}

/**
 * Copies and drags the selected text of the pages, most of which aren't in the document. The browser would copy the
 * transparent words with their places, and only those that are there.
 * @param element holds a row's element for each row near the viewport, and nothing else stands beside it
 * @param getRows gives the pages of each row
 * @returns the positions of the rows in which the selection starts and ends. It would be lost with them.
 */
export function useTextSelection(
  element: RefObject<HTMLElement | null>,
  getRows: () => PageRef[][],
): number[] {
  const store = useViewerStore();
  const { shadowRoot } = useShadowRoot();
  const [held, setHeld] = useState<number[]>([]);

  useViewerShortcuts({
    selectAll() {
      const frame = element.current?.parentElement;
      if (!frame || shadowRoot?.activeElement?.matches(fields)) return false;
      // From before to after the pages, so that those that come later are selected, too.
      getSelection()?.selectAllChildren(frame);
    },
  });

  const follow = useEffectEvent(() => {
    const { start, end } = selectedIn(element.current) ?? {};
    const next = [start, end].flatMap((boundary) => {
      const parent = boundary?.node instanceof Element ? boundary.node : boundary?.node.parentElement;
      const row = parent?.closest<HTMLElement>(".qv-ny-page-row");
      return row ? Number(row.dataset.position) : [];
    });
    setHeld((known) => (isSameJson(known, next) ? known : next));
  });

  const copy = useEffectEvent((event: ClipboardEvent) => {
    const [source] = event.composedPath();
    const selected =
      source instanceof Element && source.matches(fields) ? undefined : locate(element.current, getRows);
    if (!selected) return;
    event.preventDefault();
    const text = heldText(store, selected);
    if (text === undefined) copyUnheld(store, selected);
    else event.clipboardData?.setData("text/plain", text);
  });

  const drag = useEffectEvent((event: DragEvent) => {
    const [source] = event.composedPath();
    const selected = element.current?.contains(source as Node) ? locate(element.current, getRows) : undefined;
    if (!selected) return;
    const text = heldText(store, selected);
    event.dataTransfer?.clearData();
    // What is dragged must be there at once.
    if (text === undefined) event.preventDefault();
    else event.dataTransfer?.setData("text/plain", text);
  });

  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    // The selection may start beside the pages, or before their text is there.
    document.addEventListener("selectionchange", () => follow(), { signal });
    document.addEventListener("copy", (event) => copy(event), { signal });
    document.addEventListener("dragstart", (event) => drag(event), { signal });
    return () => listeners.abort();
  }, []);
  useEffect(() => followBesideText(element.current), [element]);
  return held;
}

/**
 * Lets a selection start and end beside the text. The browser starts none on the paper, and keeps the end at the letter
 * that the pointer was over last, which is some letters away from the end of the line after a quick move.
 */
function followBesideText(pages: HTMLElement | null): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  let isSelecting = false;
  /** Where a selection starts that the browser doesn't follow. */
  let start: Boundary | undefined;
  /** The word that the pointer was over last. */
  let last: Element | undefined;
  const onMove = ({ buttons, target, clientX, clientY }: MouseEvent) => {
    if (buttons !== 1 || !(isSelecting || start) || !(target instanceof Element)) return;
    const pointer = { x: clientX, y: clientY };
    const isOverWord = target.matches(words);
    if (isOverWord) last = target;
    const layer = isOverWord ? null : layerAt(target);
    const end = layer ? last && endBeside(layer, last, pointer) : start && letterAt(target, pointer);
    if (!end) return;
    if (start) getSelection()?.setBaseAndExtent(start.node, start.offset, end.node, end.offset);
    else getSelection()?.extend(end.node, end.offset);
  };
  const onPress = ({ button, shiftKey, target, clientX, clientY }: MouseEvent) => {
    isSelecting = false;
    start = undefined;
    if (!(target instanceof Element)) return;
    const pointer = { x: clientX, y: clientY };
    const startsBeside = button === 0 && !shiftKey && target.matches(paper);
    last = target.matches(words) ? target : startsBeside ? wordNear(layerAt(target), pointer) : undefined;
    if (startsBeside && last) start = letterAt(last, pointer);
  };
  pages?.addEventListener("mousedown", onPress, { signal });
  pages?.addEventListener("selectstart", () => (isSelecting = true), { signal });
  pages?.addEventListener("mousemove", onMove, { signal });
  return () => listeners.abort();
}

const layerAt = (target: Element): Element | null | undefined =>
  target.closest(".qv-ny-page")?.querySelector(".qv-ny-text-layer");

/** The word nearest to a point. One of the same line counts as nearer than one above or below. */
function wordNear(layer: Element | null | undefined, { x, y }: Point): Element | undefined {
  let [nearest, least]: [Element | undefined, number] = [undefined, Infinity];
  for (const word of layer?.querySelectorAll("span:not([hidden])") ?? []) {
    const { left, right, top, bottom } = word.getBoundingClientRect();
    const away = Math.max(left - x, x - right, 0) + 4 * Math.max(top - y, y - bottom, 0);
    if (away < least) [nearest, least] = [word, away];
  }
  return nearest;
}

/** The place between the letters of a word that is nearest to a point. */
function letterAt(word: Element, { x, y }: Point): Boundary {
  const { left, right, top, bottom } = word.getBoundingClientRect();
  const inside = (value: number, from: number, to: number) => Math.min(Math.max(value, from + 1), to - 1);
  const shadowRoots = [word.getRootNode() as ShadowRoot];
  const caret = document.caretPositionFromPoint?.(inside(x, left, right), inside(y, top, bottom), {
    shadowRoots,
  });
  const isFound = caret && word.contains(caret.offsetNode);
  return isFound ? { node: caret.offsetNode, offset: caret.offset } : { node: word, offset: 0 };
}

/**
 * The end of the line beside the pointer that is nearer to it, in the column of the given word. Below the column that is
 * the end of its last line.
 */
function endBeside(layer: Element, word: Element, { x, y }: Point): Boundary | undefined {
  const { a, b } = new DOMMatrix(getComputedStyle(layer).transform);
  // The lines of a turned page don't run across.
  if (a <= 0 || Math.abs(b) > 0.001) return undefined;
  const column = lineOf(word);
  let [nearest, least]: [Boundary | undefined, number] = [undefined, Infinity];
  let [lastEnd, lowest]: [Boundary | undefined, number] = [undefined, -Infinity];
  for (const end of layer.querySelectorAll("span:last-child, span:has(+ br)")) {
    const { top, bottom } = end.getBoundingClientRect();
    const { first, last, left, right } = lineOf(end);
    if (left >= column.right || right <= column.left) continue;
    const lineEnd = { node: last, offset: last.childNodes.length };
    if (bottom > lowest) [lastEnd, lowest] = [lineEnd, bottom];
    const away = Math.max(left - x, x - right);
    if (y < top || y > bottom || away >= least) continue;
    const isBefore = end.matches("[dir=rtl]") ? x > right : x < left;
    [nearest, least] = [away > 0 ? (isBefore ? { node: first, offset: 0 } : lineEnd) : undefined, away];
  }
  return y > lowest ? lastEnd : nearest;
}

/** The words at both ends of a word's line, and the line's place in the window. */
function lineOf(word: Element) {
  let [first, last] = [word, word];
  while (first.previousElementSibling?.matches("span")) first = first.previousElementSibling;
  while (last.nextElementSibling?.matches("span")) last = last.nextElementSibling;
  const ends = [first.getBoundingClientRect(), last.getBoundingClientRect()];
  const [left, right] = [Math.min(...ends.map((end) => end.left)), Math.max(...ends.map((end) => end.right))];
  return { first, last, left, right };
}

/** The part of the selection that lies in an element of a shadow root. */
function selectedIn(element: Element | null): Selected | undefined {
  const root = element?.getRootNode();
  const [range] =
    (root instanceof ShadowRoot && getSelection()?.getComposedRanges?.({ shadowRoots: [root] })) || [];
  if (!element || !root || !range || range.collapsed) return undefined;
  const start = { node: range.startContainer, offset: range.startOffset };
  const end = { node: range.endContainer, offset: range.endOffset };
  const [hasStart, hasEnd] = [root.contains(start.node), root.contains(end.node)];
  const startSide = hasStart ? sideOf(element, start) : -1;
  const endSide = hasEnd ? sideOf(element, end) : 1;
  if ((!hasStart && !hasEnd) || startSide > 0 || endSide < 0) return undefined;
  return { start: startSide === 0 ? start : undefined, end: endSide === 0 ? end : undefined };
}

function contentsOf(element: Element): Range {
  const range = new Range();
  range.selectNodeContents(element);
  return range;
}

/** -1 before an element's content, 0 in it, 1 after it. */
const sideOf = (element: Element, { node, offset }: Boundary): number =>
  contentsOf(element).comparePoint(node, offset);

function locate(element: Element | null, getRows: () => PageRef[][]): SelectedText | undefined {
  const selected = selectedIn(element);
  if (!element || !selected) return undefined;
  const [{ start, end }, rows] = [selected, getRows()];
  const shown = [...element.querySelectorAll(".qv-ny-page")];
  const first = start && shown.find((page) => sideOf(page, start) <= 0);
  const last = end && shown.findLast((page) => sideOf(page, end) >= 0);
  if ((start && !first) || (end && !last)) return undefined;
  const positionOf = (page: Element) => {
    const row = page.parentElement as HTMLElement;
    return rows.slice(0, Number(row.dataset.position)).flat().length + [...row.children].indexOf(page);
  };
  return {
    pages: rows.flat().slice(first ? positionOf(first) : 0, last ? positionOf(last) + 1 : undefined),
    start: (start && lettersBefore(first, start)) ?? 0,
    end: (end && lettersBefore(last, end)) ?? Infinity,
  };
}

/** Blanks don't count: the layer has others than the page's text. Undefined while the page has no text. */
function lettersBefore(page: Element | undefined, boundary: Boundary): number | undefined {
  const layer = page?.querySelector(".qv-ny-text-layer");
  if (!layer) return undefined;
  const range = contentsOf(layer);
  const side = sideOf(layer, boundary);
  if (side === 0) range.setEnd(boundary.node, boundary.offset);
  return side < 0 ? 0 : range.toString().replace(/\s/g, "").length;
}

/** The offset of the letter that has so many before it. */
function offsetOfLetter(text: string, before: number): number {
  let count = 0;
  for (const { index } of text.matchAll(/\S/g)) if (count++ === before) return index;
  return text.length;
}

function joinTexts(texts: string[], { start, end }: SelectedText): string {
  const cut = (text: string, position: number) =>
    text.slice(
      position === 0 ? offsetOfLetter(text, start) : 0,
      position < texts.length - 1 ? undefined : end && offsetOfLetter(text, end - 1) + 1,
    );
  return texts.map(cut).join("\n");
}

/** Undefined unless all of it is there, and what redactions cover is known. */
function heldText(store: ViewerStore, selected: SelectedText): string | undefined {
  const texts: string[] = [];
  for (const page of selected.pages) {
    const text = selectPage(store.getState(), page)?.text;
    if (!text || markupStatusOf(store, page.pid) !== "loaded") return undefined;
    texts.push(shownText(store, page, text));
  }
  return joinTexts(texts, selected);
}

const shownText = (store: ViewerStore, page: PageRef, text: PageText): string =>
  loadedMarkupFeatures.get(store)?.coverText(store.getState(), page, text) ?? text.text;

/** What a redaction covers is known only once the markups are there. */
async function readShownText(store: ViewerStore, page: PageRef, signal: AbortSignal): Promise<string> {
  const features = await awaitMarkups(store, page.pid);
  const state = store.getState();
  return selectPublication(state, page.pid)?.isClientSide && !features?.isRedacted(state, page)
    ? readPlainTextOfPage(store, page, signal)
    : shownText(store, page, await readTextOfPage(store, page, signal));
}

async function readSelected(
  store: ViewerStore,
  selected: SelectedText,
  signal: AbortSignal,
): Promise<string> {
  const texts: string[] = [];
  for (let start = 0; start < selected.pages.length; start += batchSize) {
    const batch = selected.pages.slice(start, start + batchSize);
    texts.push(...(await Promise.all(batch.map((page) => readShownText(store, page, signal)))));
    signal.throwIfAborted();
  }
  return joinTexts(texts, selected);
}

async function copyUnheld(store: ViewerStore, selected: SelectedText): Promise<void> {
  const { dispatch, intl } = store;
  const [id, signal] = [newId(), store.documentSignal()];
  const notice = addNotification("progress", intl.formatMessage("copying"), { id });
  const timer = setTimeout(() => dispatch(notice), noticeDelay);
  const text = readSelected(store, selected, signal);
  const content = text.then((text) => new Blob([text], { type: "text/plain" }));
  try {
    // The browser wants to be asked within the event.
    const written = navigator.clipboard.write([new ClipboardItem({ "text/plain": content })]);
    await Promise.all([content, written]);
  } catch (error) {
    const details = describeFailure(error);
    if (!signal.aborted) dispatch(addNotification("error", intl.formatMessage("copyFailure"), { details }));
  }
  clearTimeout(timer);
  dispatch(clearNotification({ id }));
}
