/*
 * Checks the crop arithmetic on plain numbers and the pixel filters on small pictures drawn in
 * memory, so no canvas is needed. The filters change the drawn pixels in place, and findContent
 * then shows what ink is left.
 */
import { describe, expect, test } from "vitest";
import { findCropAction, getCropPosition, moveCropBox, resizeCropBox, sizeCropBox } from "./crop-box.ts";
import { despeckle, findContent, findSheet, findSkew, type Pixels, removeLines } from "./pixel-filters.ts";

describe("the crop box", () => {
  const image = { width: 500, height: 400 };
  const borders = { left: 10, top: 20, right: 290, bottom: 280 };

  // The crop spans 10 to 210 across and 20 to 120 down, as right and bottom count from the far
  // edges. A press 8 pixels in from the corner takes the corner, and one 9 pixels in pans.
  test.each([
    [18, 28, "southWest"],
    [19, 29, "pan"],
    [10, 20, "southWest"],
    [10, 60, "east"],
    [214, 124, "northEast"],
    [100, 118, "north"],
    [300, 60, "none"],
  ])("a drag from %i, %i is %s", (x, y, action) =>
    expect(findCropAction(borders, image, { x, y })).toBe(action),
  );

  test("stays inside the image and keeps a pixel", () => {
    // The left edge is dragged past the right one at 500 - 290 = 210, so it stops at 209.
    expect(resizeCropBox(borders, image, { x: 400, y: 0 }, "east")).toEqual({ ...borders, left: 209 });
    expect(moveCropBox(borders, { x: -50, y: 5 })).toEqual({ left: 0, top: 25, right: 300, bottom: 275 });
    expect(sizeCropBox(borders, image, { width: 300, height: 900 })).toEqual({
      left: 0,
      top: 0,
      right: 200,
      bottom: 0,
    });
    expect(getCropPosition(borders, image, { width: 1000, height: 800 })).toBe("20,40,420,240");
  });
});

describe("corrections", () => {
  function draw(isInk: (x: number, y: number) => boolean): Pixels {
    const [width, height] = [200, 100];
    const data = new Uint8ClampedArray(width * height * 4).map((_, at) =>
      at % 4 < 3 && isInk((at >> 2) % width, Math.floor((at >> 2) / width)) ? 0 : 255,
    );
    return { data, width, height };
  }
  const isLetter = (x: number, y: number) => x >= 50 && x < 60 && y >= 30 && y < 40;
  const letter = { left: 50, top: 30, width: 10, height: 10 };

  // Only runs over 200 / 10 = 20 pixels count as lines, and the letter is 10 pixels wide and high.
  test.each([
    ["specks", despeckle, (x: number, y: number) => x === 120 && y === 80],
    ["lines", removeLines, (x: number, y: number) => x === 120 || y === 80],
  ])("%s go, and the text stays", (_, filter, isNoise) => {
    const pixels = draw((x, y) => isLetter(x, y) || isNoise(x, y));
    filter(pixels);
    expect(findContent(pixels)).toEqual(letter);
  });

  test("the skew and the dark margins are found", () => {
    expect(findSkew(draw((x, y) => Math.round(y - x * Math.tan(Math.PI / 60)) % 20 === 10))).toBeCloseTo(
      3,
      0,
    );
    expect(findSheet(draw((x, y) => x < 8 || y >= 95 || isLetter(x, y)))).toEqual({
      left: 8,
      top: 0,
      width: 192,
      height: 95,
    });
  });
});
