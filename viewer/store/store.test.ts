/*
 * Tests the store and its slices, mostly without a server or a page. Slice tests fold actions
 * through a reducer and look at the final state, while tests of epics, signals and polling build a
 * real store. Globals and timers are replaced where the code reads them and are restored after
 * each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { ViewerApiClient } from "#viewer/services";
import { resolveViewerLocale } from "#viewer/texts";
import * as s from "./index.ts";

// Without this, a stubbed navigator or a fake clock would carry over into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * An action with an empty type matches no handler, so the first call yields the slice's initial
 * state. No store is involved, and so no epics run.
 */
const reduce = <State>(slice: s.Slice<State>, ...actions: s.Action[]) =>
  actions.reduce(slice.reducer, slice.reducer(undefined, { type: "" }));

/**
 * The forms slice is left out so that a test can inject it later.
 */
const createStore = () =>
  s.createViewerStore([s.app, s.modals, s.notification], {
    axios$: ViewerApiClient,
    intl: resolveViewerLocale(false).intl,
  });

// Each row gives the forced locale, the one it resolves to, and two texts that prove the right
// file was loaded. The last row falls back to English.
test.each([
  ["zh-SG", "zh-CN", "关闭", "矩形"],
  ["zh-HK", "zh-TW", "關閉", "矩形"],
  ["ZH-CN", "zh", "关闭", "矩形"],
  ["pt-BR", "pt", "Fechar", "Retângulo"],
  ["nb-NO", "no", "Lukk", "Rektangel"],
  ["fil-PH", "en", "Close", "Rectangle"],
])("the locale %s resolves to %s and loads its texts", async (forced, locale, close, rectangle) => {
  vi.stubGlobal("___NY_VIEWER_LOCALE___", forced);
  vi.stubGlobal("vLogger", { warn() {} });
  const { intl } = resolveViewerLocale(false);
  await intl.loaded;
  expect(intl.locale).toBe(locale);
  expect([intl.formatMessage("close"), intl.formatMessage("tool.rectangle")]).toEqual([close, rectangle]);
});

test("epics see actions in order, also after one of them has failed, and RESET empties injected slices", () => {
  vi.stubGlobal("vLogger", { error() {} });
  const store = createStore();
  const seen: unknown[] = [];
  store.injectReducer("forms", s.forms.reducer);
  // The first epic throws on each action because its text isn't complete JSON. The epics after it
  // still have to run.
  store.epicStream.push(
    () => JSON.parse("{"),
    ...s.modalEpics,
    (action) => seen.push(action),
  );
  store.dispatch(s.toggleModalVisible({ modal: "editTakeoff" }));
  // A modal epic dispatches the second action while the first is still being handled. The recorder
  // comes last in the list, yet it sees the outer action first, because the nested one waits in
  // the queue.
  expect(seen).toMatchObject([{ modal: "editTakeoff" }, { name: "modalOpened", detail: "editTakeoff" }]);

  // Taken before the reset, since the store then aborts this signal and hands out a new one.
  const signal = store.documentSignal();
  store.dispatch(s.setFormTrackingValues({ form: "a", values: {} }));
  store.dispatch(s.reset());
  expect([store.getState().forms, store.getState().modals, signal.aborted]).toEqual([{}, {}, true]);
});

test("a reset closes all modals and notifications, and a countdown and a search direction can change", () => {
  const shown = s.addNotification("info", "Exporting", { id: "n", cancelOpCountdown: 5 });
  const count = s.updateCancelOpCountdown({ id: "n", cancelOpCountdown: 4 });
  expect(reduce(s.notification, shown, count).notifications).toMatchObject([{ cancelOpCountdown: 4 }]);
  expect(reduce(s.notification, shown, s.resetNotifications()).notifications).toEqual([]);
  expect(reduce(s.modals, s.toggleModalVisible({ modal: "print" }), s.resetModals())).toEqual({});
  expect(reduce(s.search, s.setSearchDirection({ direction: "backward" })).current.direction).toBe(
    "backward",
  );
});

test("following a publication that never finishes ends", async () => {
  vi.useFakeTimers();
  // The copy shares its state with the real store, so the host set below is seen by the polling.
  // Each read answers Active, which never counts as finished.
  const store = { ...createStore(), axios$: vi.fn().mockResolvedValue({ id: "p", status: "Active" }) };
  store.dispatch(s.setOptions({ options: { publishingHost: "https://b.test" } }));
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it happens. The fake timers also move Date.now, and the deadline of five minutes passes
  // at once.
  const outcome = expect(s.followPublication(store, "p", store.documentSignal())).rejects.toThrow("in time");
  await vi.runAllTimersAsync();
  await outcome;
});

// The first two keys are Cyrillic and Greek letters, matched through the physical key. In the
// third, Shift is held to type a sign and must not count as part of the shortcut.
test.each([
  ["Ctrl+f", { key: "а", code: "KeyF", ctrlKey: true }],
  ["Shift+r", { key: "Ρ", code: "KeyR", shiftKey: true }],
  ["+", { key: "+", code: "BracketRight", shiftKey: true }],
])("%s is pressed by %j", (keys, event) => {
  // A user agent that isn't a Mac makes the Ctrl key count as the command key.
  vi.stubGlobal("navigator", { userAgent: "Linux" });
  const modifiers = { ctrlKey: false, metaKey: false, shiftKey: false, altKey: false };
  expect(s.matchesShortcut([keys], { ...modifiers, ...event })).toBe(true);
});

test("a unique notification shows once", () => {
  const add = (unique: boolean) => s.addNotification("info", "Saved", { unique });
  // The second is dropped as a duplicate; the third lacks the flag and is added, which makes two.
  expect(reduce(s.notification, add(true), add(true), add(false)).notifications).toHaveLength(2);
});

test("hits of an earlier query are dropped, and a start doesn't turn an option off", () => {
  const hits = [
    { uuid: "h", pid: "p", pageIndex: 2, highlights: [], context: { before: "", termHit: "", after: "" } },
  ];
  const start = (id: string, matchCase: boolean) => s.startSearch({ id, query: "a", options: { matchCase } });
  // The answer for query 1 comes after query 2 has started, so the status must stay at searching.
  const actions = [start("1", true), start("2", false), s.setPublicationHits({ id: "1", pid: "p", hits })];
  expect(reduce(s.search, ...actions)).toMatchObject({
    searchStatus: "searching",
    current: { matchCase: true },
  });
  expect(reduce(s.search, ...actions, s.setPublicationHits({ id: "2", pid: "p", hits })).byPid).toEqual({
    p: { byPage: { 2: hits } },
  });
});

const stored = (index: number, svg = "<svg/>") =>
  s.storePage({ pid: "p", index, format: "fullcolor", svg, firstBinderPid: "p" });

// Pages 3 and 5 give p-3, p-5; page 0 goes in front; storing 3 again moves it to the end. Touching
// the front page changes nothing, and the key of a document that isn't held is ignored.
test("pages are kept in the order of use, behind the first page", () => {
  const actions = [stored(3), stored(5), stored(0), stored(3), s.touchPage({ pid: "p", index: 0 })];
  expect(reduce(s.svg, ...actions).pagesLoaded).toEqual(["p-0", "p-5", "p-3"]);
  const { pagesLoaded, byPid } = reduce(s.svg, ...actions, s.unloadPages({ pageKeys: ["p-3", "other-1"] }));
  expect([pagesLoaded, Object.keys(byPid.p?.byPage ?? {})]).toEqual([
    ["p-0", "p-5"],
    ["0", "5"],
  ]);
});

test("each zoom scales the stroke widths as they were received", () => {
  const selectors = [
    ".sww1-default",
    ".sww2-default",
    ".sww3-default",
    ".swd1-default",
    ".spw .swo1-default",
    ".swo2-default",
  ];
  const page = (...widths: number[]) =>
    `<svg><defs> <style>${selectors.map((selector, at) => `${selector}{stroke-width: ${widths[at]};}`).join("")}</style></defs></svg>`;
  const scaled = (...scales: number[]) =>
    reduce(
      s.svg,
      stored(0, page(0.25, 1, 3, 0.5, 4, 7)),
      ...scales.map((scale) => s.scaleStrokes({ pid: "p", index: 0, scale, minimumLineThickness: 1 })),
    ).byPid.p?.byPage[0]?.fullcolor?.svg;
  // At scale 2, 0.25 would be 0.5 pixels wide and is raised to 1 / 2, and a width of 1 also
  // becomes 1 / 2, while 3 stays. The device-space widths become max(0.5, 1) / 2 and 4 / 2. The
  // last selector is in neither group and keeps 7.
  expect(scaled(2)).toBe(page(0.5, 0.5, 3, 0.5, 2, 7));
  // Had the second zoom started from the result of the first, the 4 would end as 2 / 4 and not as
  // 4 / 4.
  expect(scaled(2, 4)).toBe(page(0.25, 0.25, 3, 0.25, 1, 7));
});
