/*
 * Checks page layout, scroll following, the choice of the current page, the pointer gesture filter
 * and the recoloring of page text with plain values, so no component is rendered. The layout tests
 * share one viewport and two page slots whose sizes give round results. The gesture test runs on
 * fake timers, which are taken back after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createPointerGestureFilter } from "./gesture-filter.ts";
import { currentPageOf, eyePointAt, followPoint, layoutPages, pageGap } from "./page-layout.ts";
import { recolorPage } from "./svg-page.tsx";

afterEach(() => void vi.useRealTimers());

const viewport = { width: 632, height: 432 };
const upright = { width: 300, height: 400, rotation: 0 };
const turned = { width: 400, height: 300, rotation: 90 };

test("a fitting rule follows the chosen page of a document with mixed sizes", () => {
  const slots = [upright, { ...upright, width: 1200 }];
  const scales = [
    layoutPages(viewport, slots, "width", 0),
    layoutPages(viewport, slots, "width", 1),
    layoutPages(viewport, slots, "page", 0),
  ];
  // The gaps leave 600 by 400 of the viewport: 600 / 300 = 2, 600 / 1200 = 0.5, and for the whole
  // page 400 / 400 = 1.
  expect(scales.map(({ scale }) => scale)).toEqual([2, 0.5, 1]);
});

test("the eye point stays on its place of the page through a zoom and a rotation", () => {
  const before = layoutPages(viewport, [upright, upright], 1, 0);
  const after = layoutPages(viewport, [turned, turned], 2, 0);
  const point = { x: 166 + 30, y: 400 + 2 * pageGap + 50 };
  expect(eyePointAt(before, point)).toMatchObject({ index: 1, deviceEyePointOnPage: { x: 30, y: 50 } });
  const followed = followPoint(point, before, after);
  // At scale 2 the turned page measures 800 by 600. The place (30, 50) moves to (400 - 50, 30) by
  // the rotation, and doubled that is (700, 60).
  expect(followed).toEqual({ x: expect.closeTo(pageGap + 700), y: expect.closeTo(600 + 2 * pageGap + 60) });
  expect(eyePointAt(before, { x: 0, y: 5000 })?.deviceEyePointOnPage.y).toBe(400);
});

// A page and its gap take 116 pixels. Several pages show in full at once, and the first of them
// wins, except at the very end, where the last page does.
test.each([
  [0, 0],
  [100, 1],
  [200, 2],
  [10 * 116 + pageGap - 432, 9],
])("scrolled to %i, page %i of small pages is the current one", (scrollTop, page) => {
  expect(currentPageOf(layoutPages(viewport, Array(10).fill(upright), 0.25, 0), scrollTop, 432)).toBe(page);
});

test.each([
  ["one click", [0], false, ["click", "press", "release"]],
  ["two clicks 200 ms apart", [0, 200], false, ["click", "double"]],
  ["two clicks 400 ms apart", [0, 400], false, ["click", "press", "release", "click", "press", "release"]],
  ["a click with Ctrl", [0], true, ["press", "release"]],
])("the gesture filter and %s", (_, pauses, ctrlKey, expected) => {
  vi.useFakeTimers();
  const seen: string[] = [];
  const note = (name: string) => () => seen.push(name);
  const filter = createPointerGestureFilter({
    onClick: note("click"),
    onDoubleClick: note("double"),
    onPress: note("press"),
    onRelease: note("release"),
  });
  for (const pause of pauses) {
    vi.advanceTimersByTime(pause);
    for (const handle of [filter.onPress, filter.onRelease, filter.onClick])
      handle({ ctrlKey, preventDefault() {} });
  }
  vi.runAllTimers();
  expect(seen).toEqual(expected);
});

test("only a page with a background rule is recolored", () => {
  const dark = { backgroundColor: "#010101", contrast: true };
  expect(recolorPage(".bf1-default{fill: rgb(255,255,255);} rgb(0,0,0)", dark)).toBe(
    ".bf1-default{fill: #010101;} rgb(255,255,255)",
  );
  expect(recolorPage("rgb(0,0,0)", dark)).toBe("rgb(0,0,0)");
});
