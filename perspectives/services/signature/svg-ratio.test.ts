/*
 * Checks that the ratio comes from the root tag's own lengths, then from its view box, and is
 * otherwise 2.
 */
import { expect, test } from "vitest";
import { svgRatio } from "./svg-ratio.ts";

const inText = (attributes: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg ${attributes}><path/></svg>`)}`;

// In the third row the percentages are skipped, so 50 by 100 gives 0.5.
test.each([
  [inText('viewBox="0 0 90 30"'), 3],
  [inText("width='40px' height='10' viewBox='0 0 1 1'"), 4],
  [inText('stroke-width="7" width="100%" height="100%" viewBox="0,0,50,100"'), 0.5],
  [`data:image/svg+xml;base64,${btoa('<?xml version="1.0"?>\n<svg\nwidth="6" height="1">')}`, 6],
  [inText('width="0" height="0"'), 2],
  ["data:image/svg+xml,%", 2],
  ["https://files.example/logo.svg", 2],
])("%s", (address, ratio) => {
  expect(svgRatio(address)).toBe(ratio);
});
