/*
 * Draws small gray pictures on paper of 250, runs `eraseRuling` on them at 200 dpi, and compares
 * the bytes, which it changes in place. Solid, dashed and dotted ruling should go or stay as
 * named, and print that resembles ruling should stay whole.
 */
import { expect, test } from "vitest";
import { eraseRuling } from "./ruling.ts";

// The dashes are 7 pixels long with gaps of 5: a gap of 0.025 inches and a period of 0.06, both
// within the limits. In the dotted line, pixels two apart differ by up to 116, too uneven for a
// solid line.
test.each([
  ["a solid line is taken off", () => 120, false],
  ["a dashed line is taken off", (x: number) => (x % 12 < 7 ? 30 : 250), false],
  // A small scan shows every few dots as one gray piece.
  [
    "a dotted line is left whole",
    (x: number) => 170 + 58 * Math.cos((x * Math.PI) / 2) * Math.cos(x / 40),
    true,
  ],
])("%s", (_, inkAt, stays) => {
  const [width, height] = [600, 40];
  const data = new Uint8Array(width * height).fill(250);
  for (let x = 0; x < width; x++) data[20 * width + x] = inkAt(x);
  // A typed array's `slice` copies, so this keeps the row as drawn.
  const line = data.slice(20 * width, 21 * width);
  eraseRuling({ data, width, height }, 200);
  const ink = line.filter((light) => light < 230).length;
  const left = line.filter((light, x) => light < 230 && data[20 * width + x] === light).length;
  expect(left > ink / 2).toBe(stays);
});

// The column repeats the 7 and 5 of the dashed line above, but downward, where dashes count only
// if they meet other ruling.
test.each([
  ["a column of equal digits", (x: number, y: number) => x === 20 && y % 12 < 7],
  [
    "a row of zeros",
    (x: number, y: number) =>
      [20, 29].includes(y) ? x % 12 < 4 : y > 20 && y < 29 && [4, 11].includes(x % 12),
  ],
  [
    "a row of small print",
    (x: number, y: number) =>
      y > 19 && y < 26 && ![4, 5, 6, 16, 17, 18, 23, 24, 25, 40, 41, 42].includes(x % 46),
  ],
])("%s isn't taken for a dashed line", (_, isInk) => {
  const size = 400;
  const data = Uint8Array.from({ length: size * size }, (_, pixel) =>
    isInk(pixel % size, Math.floor(pixel / size)) ? 30 : 250,
  );
  const page = Buffer.from(data);
  eraseRuling({ data, width: size, height: size }, 200);
  expect(page.equals(data)).toBe(true);
});

test("the uneven dots of a table of contents are taken off, and not the feet of the letters before them", () => {
  // Letters end at column 41 and dots begin at 45, both 9 pixels apart. Feet are 6 pixels wide and
  // dots 3, which tells them apart in the rows they share.
  const [width, height] = [600, 60];
  const isLetter = (x: number, y: number) => x < 42 && x % 9 < (y > 29 ? 6 : 3) && y > 10 && y < 34;
  const isDot = (x: number, y: number) => x > 42 && x % 9 < 3 && y > 29 && y < (x % 27 < 9 ? 32 : 34);
  const draw = (isInk: (x: number, y: number) => boolean) =>
    Uint8Array.from({ length: width * height }, (_, pixel) =>
      // Thin strokes are scanned lighter than feet.
      isInk(pixel % width, Math.floor(pixel / width)) ? (pixel < 30 * width ? 80 : 30) : 250,
    );
  const data = draw((x, y) => isLetter(x, y) || isDot(x, y));
  eraseRuling({ data, width, height }, 200);
  expect(Buffer.from(data).equals(draw(isLetter))).toBe(true);
});
