/*
 * Checks the color notations in both directions, including short, surplus and missing digits and
 * channels beyond their range.
 */
import { expect, test } from "vitest";
import { formatHex, parseHex, toHexText } from "./colors.ts";

test.each([
  ["#abc", { r: 170, g: 187, b: 204, a: 1 }],
  ["#0f08", { r: 0, g: 255, b: 0, a: 0.53 }],
  ["#336699cc", { r: 51, g: 102, b: 153, a: 0.8 }],
  ["#12345", { r: 17, g: 34, b: 51, a: 1 }],
  ["#1234567", { r: 18, g: 52, b: 86, a: 1 }],
  ["#12", undefined],
  ["#xyz", undefined],
])("%s has the channels %o", (text, channels) => {
  expect(parseHex(text)).toEqual(channels);
});

test.each([
  ["RGB(1,2,3)", "#010203"],
  ["rgba(1, 2, 3, 0.5)", "#01020380"],
  ["rgb(300 0 100% / 20%)", "#ff00ff33"],
  ["rgb(1,2)", undefined],
  ["red", undefined],
])("%s is the hex text %s", (text, hex) => {
  expect(toHexText(text)).toBe(hex);
});

// Two hex digits are fine enough for whole percents: 0.5 becomes 127.5, is stored as 128 (`80`),
// and 128 / 255 rounds back to 0.5.
test("every opacity of the slider survives being stored", () => {
  const colors = Array.from({ length: 101 }, (_, percent) => ({ r: 0, g: 9, b: 255, a: percent / 100 }));
  expect(colors.map(formatHex).map(parseHex)).toEqual(colors);
});
