/*
 * Checks the arithmetic that places things on the screen: which toolbar items overflow, where a
 * popover goes and how far a view scrolls. All measures are plain numbers, so no layout is needed.
 */
import { expect, test } from "vitest";
import { scrollToShow } from "../page/zoom.ts";
import { placePopover } from "./popover-position.ts";
import { findOverflow } from "./toolbar-overflow.ts";

test.each([
  ["a single item stays", { itemSizes: [40, 40, 40] }, []],
  ["a narrow item stays after wide ones", { itemSizes: [40, 90, 90, 20] }, [1, 2]],
  ["the first items always stay", { itemSizes: [90, 90, 90, 10, 10], minimumItems: 3 }, [3, 4]],
  [
    "a vertical toolbar hides also a single item",
    { itemSizes: [40, 40, 40], isVertical: true, available: 340 },
    [2],
  ],
])("toolbar overflow: %s", (_, measures, hidden) => {
  // Room is 200 - 70 = 130, of which the menu button takes 30. Three items of 40 add up to 70, 110
  // and 150, so only the last would go. The vertical case has the same room, 340 - 210.
  const defaults = {
    isVertical: false,
    isMobile: false,
    available: 200,
    moreButtonSize: 30,
    minimumItems: 0,
  };
  expect(findOverflow({ ...defaults, ...measures })).toEqual(hidden);
});

// Below the anchor the popover would end at 294 + 50 = 344, outside the window, so all three
// bottom places fail and the top one, 270 - 4 - 50 = 216, is taken.
test("a popover takes the first side where it fits, else the corner", () => {
  const anchor = { left: 100, top: 270, width: 20, height: 20 };
  const window = { width: 300, height: 300 };
  expect(placePopover(anchor, { width: 100, height: 50 }, window, {})).toEqual({
    left: 60,
    top: 216,
    side: "Top",
  });
  expect(placePopover(anchor, { width: 400, height: 50 }, window, {})).toEqual({ left: 0, top: 0 });
});

// The view shows 100 to 400 in both directions, so a rectangle from 380 to 420 is cut off.
test.each([
  ["in view", { left: 150, top: 150, width: 50, height: 50 }, { left: 100, top: 100 }],
  ["larger than the view", { left: 50, top: 60, width: 500, height: 500 }, { left: 50, top: 60 }],
  ["partly hidden", { left: 380, top: 380, width: 40, height: 40 }, { left: 250, top: 300 }],
  ["without a left edge", { left: -1, top: 0, width: 900, height: 10 }, { left: 100, top: 0 }],
])("scrolling to a rectangle that is %s", (_, rectangle, position) => {
  expect(
    scrollToShow(rectangle, { scrollLeft: 100, scrollTop: 100, clientWidth: 300, clientHeight: 300 }),
  ).toEqual(position);
});
