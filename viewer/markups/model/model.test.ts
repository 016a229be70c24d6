/*
 * Checks the geometry, text layout, comment tree, page selection and preferences of the markup
 * model with small inputs whose results can be worked out by hand. Most cases call a function
 * directly and compare plain values. The preference tests that reach storage replace the global
 * localStorage first, and the replacement is removed after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { applyToPoint } from "#base/matrix";
import { boxOfSize, measureText, wrapText } from "#viewer/services";
import { buildTree } from "./comments.ts";
import { cornersOf, distance, rectToRectMatrix, resizeByHandle, threePointArc } from "./geometry.ts";
import { nearbyMarkups } from "./nearby-pages.ts";
import { addRecentRaster, readPreferences, reviewMarkDefaultSize } from "./preferences.ts";
import { textBlockSize } from "./text-layout.ts";

const box = { ll: { x: 0, y: 0 }, ur: { x: 100, y: 40 } };

/**
 * The returned object is the one that setItem writes into, so a test can look at what was stored.
 */
function stubStorage(entries: Record<string, string> = {}) {
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => entries[key] ?? null,
    setItem: (key: string, value: string) => Object.assign(entries, { [key]: value }),
  });
  return entries;
}
afterEach(() => vi.unstubAllGlobals());

test.each([
  ["right", 0, [0, 0, 150, 40]],
  ["right", 90, [0, 0, 100, 50]],
  ["right", 180, [50, 0, 100, 40]],
  ["right", -90, [0, 10, 100, 40]],
  ["bottomLeft", 0, [50, 10, 100, 40]],
] as const)("the handle %s on a page turned by %i degrees", (handle, degrees, expected) => {
  // The pointer ends 50 to the right and 10 up. A handle is named for its side on the turned page:
  // "right" moves the right edge to 150 at 0 degrees, but the upper edge to 50 at 90.
  const moved = resizeByHandle([box.ll, box.ur], handle, { x: 50, y: 10 }, box, degrees);
  expect(moved.flatMap(({ x, y }) => [x, y])).toEqual(expected);
});

test("a rectangle maps onto another by a quarter turn", () => {
  const target = cornersOf({ ll: { x: 10, y: 10 }, ur: { x: 30, y: 210 } });
  expect(applyToPoint(rectToRectMatrix(target, cornersOf(box), 90), box.ur)).toEqual({ x: 10, y: 210 });
});

// Height 5 needs more than half a circle, -1 bends downward, and 0 puts the three points on one
// line, where no circle exists.
test.each([1, -1, 5, 0])("an arc passes through its middle point at height %i", (y) => {
  const corners = [box.ll, { x: 1, y }, { x: 2, y: 0 }];
  const arc = threePointArc(corners);
  // A missing point becomes a far corner, so the distance check fails.
  const at = (position: number) => arc.at(position) ?? box.ur;
  const found = [at(0), at((arc.length - 1) / 2), at(-1)];
  expect(Math.max(...found.map((point, n) => distance(point, corners[n] ?? box.ur)))).toBeCloseTo(0);
});

test.each([
  ["", []],
  ["enormous a b", ["enormous", "a b"]],
  ["  a", [" a"]],
  ["ab cd e", ["ab cd", "e"]],
])("%j wraps at five characters", (text, lines) => {
  expect(wrapText(text, measureText("12345").width, {})).toEqual(lines);
});

test("a text block counts every kind of line break", () => {
  // The font size is a tenth of the height, 10. Four lines and half a line make 45, with "\r\n"
  // counted once.
  expect(textBlockSize(boxOfSize({ width: 100, height: 100 }), "a\nb\r\nc\rd", 1).height).toBe(45);
});

test("a tree drops what hangs on a missing parent", () => {
  // The child "c" stands before its parent, so the order of the items must not matter. "y" goes
  // because its parent "x" went.
  const items = [
    { id: "c", up: "a" },
    { id: "a" },
    { id: "x", up: "gone" },
    { id: "y", up: "x" },
    { id: "d", up: "a" },
  ];
  expect(buildTree(items, "up", "below")).toMatchObject([
    { id: "a", path: "0", below: [{ id: "c" }, { id: "d", path: "0.1", below: [] }] },
  ]);
});

test.each([
  [[2, 5, 6, 9], 2, [5, 6, 9]],
  [[2, 5, 6], 2, [5, 6]],
  [[0, 2, 5, 6, 9], 1, [0, 6]],
])("of the marked pages %j with a limit of %i, the nearest and the unsaved stay", (marked, limit, kept) => {
  // With pages 2, 5, 6 and 9 marked and a limit of 2, page 6 is wanted, and one step adds both 5
  // and 9. Page 0 is the unsaved one.
  const pageList = Array.from({ length: 10 }, (_, index) => ({ pid: "p", index }));
  const byId = Object.fromEntries(
    marked.map((index) => [index, { id: `${index}`, type: "line", pid: "p", index, isDirty: index === 0 }]),
  );
  expect(Object.keys(nearbyMarkups({ p: [6] }, byId, pageList, limit, 6)).map(Number)).toEqual(kept);
});

test("a fifth recent image drops the first, and a known one changes nothing", () => {
  const raster = (uri: string) => ({ uri, dataImage: "" });
  const recentRasters = [..."abcd"].map(raster);
  expect(addRecentRaster({ recentRasters }, { ...raster("e"), usedByFlag: { a: true } })).toEqual({
    newRecentRasters: [..."bcde"].map(raster),
    removedRecentRaster: raster("a"),
  });
  expect(addRecentRaster({ recentRasters }, raster("b"))).toEqual({ newRecentRasters: recentRasters });
});

test("damaged preferences read as empty", () => {
  const stored = stubStorage({
    recentRasters: '["old"]',
    reasonListCustom: "[",
    defaultIncludeMarkupsInSearch: "true",
  });
  expect(readPreferences()).toEqual({
    recentRasters: [],
    reasonListCustom: [],
    includeMarkupsInSearch: true,
  });
  // Reading also repairs the stored list.
  expect(stored.recentRasters).toBe("[]");
});

test("change marks keep the proportions of the first page", () => {
  stubStorage();
  // The first call stores 12 and 15.53 as divisors. The second page reuses them: 11000 / 12 is 916
  // and 8500 / 15.53 is 547.
  const sizeOn = (width: number, height: number) =>
    Object.values(reviewMarkDefaultSize(boxOfSize({ width, height }))).map(Math.floor);
  expect([sizeOn(8500, 11000), sizeOn(11000, 8500)]).toEqual([
    [708, 708],
    [916, 547],
  ]);
});
